import { type DeliveryPlace, PINCODE_PATTERN } from '@zarvo/bill-model/irp';
import { Field } from '~/kit/fields/field';
import { TextField } from '~/kit/fields/text-field';
import { PlaceLookup } from '~/masters/place-lookup';
import styles from './irp.module.css';

interface DeliveryFieldsProps {
  /** What the bill lacks of the place; the rest is left out. */
  delivery: Partial<DeliveryPlace>;
  onChange: (part: Partial<DeliveryPlace>) => void;
}

/** Where the goods go, as far as neither the bill nor an account says it. */
export function DeliveryFields({ delivery: { pincode, place }, onChange }: DeliveryFieldsProps) {
  if (pincode === undefined && place === undefined) return null;
  return (
    <div className={styles.line}>
      {pincode !== undefined && (
        <TextField
          label="Delivery PIN code"
          fieldWidth="14rem"
          required
          pattern={PINCODE_PATTERN.source}
          inputMode="numeric"
          value={pincode}
          onChange={({ target }) => onChange({ pincode: target.value.replace(/\D/g, '').slice(0, 6) })}
        />
      )}
      {place !== undefined && (
        <Field label="Delivery place" width="22rem">
          <PlaceLookup value={place} onChange={changed => onChange({ place: changed })} />
        </Field>
      )}
    </div>
  );
}
