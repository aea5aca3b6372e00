/*
 * Draws the payment and GST filters of sale reports as two lists. It keeps no state: the values
 * come from `search`, and each choice goes out through `onChange`.
 */
import { SelectField } from '../fields/select';
import { PAYMENT_OPTIONS, REGISTRATION_OPTIONS, type SaleBillFilters } from './sale-bill-filters';

interface SaleBillFieldsProps {
  /** What the ids of the fields begin with. */
  prefix: string;
  search: SaleBillFilters;
  /**
   * Gets only the field that changed, such as `{ pay: 'cash' }`; the caller merges it into the
   * rest.
   */
  onChange: (change: Partial<SaleBillFilters>) => void;
  /** False hides the choice between cash and credit bills. */
  payment?: boolean;
}

/**
 * Hiding the payment list leaves `search.pay` as it is.
 */
export function SaleBillFields({ prefix, search, onChange, payment = true }: SaleBillFieldsProps) {
  return (
    <>
      {payment && (
        <SelectField
          id={`${prefix}-pay`}
          label="Payment"
          fieldWidth="8.5rem"
          options={PAYMENT_OPTIONS}
          value={search.pay}
          onValueChange={pay => onChange({ pay })}
        />
      )}
      <SelectField
        id={`${prefix}-gst`}
        label="GST"
        fieldWidth="10.5rem"
        options={REGISTRATION_OPTIONS}
        value={search.gst}
        onValueChange={gst => onChange({ gst })}
      />
    </>
  );
}
