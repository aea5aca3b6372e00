import type { EwbDetails } from '@zarvo/native-contract/books/e-invoice/e-invoice';
import { useRef } from 'react';
import { ContextHelp } from '~/kit/fields/context-help';
import { DateInput } from '~/kit/fields/date-input/date-input';
import { Field } from '~/kit/fields/field';
import { SelectField } from '~/kit/fields/select';
import { TextField } from '~/kit/fields/text-field';
import { transporterName } from '~/runtime/bills/portal-actions';
import styles from './irp.module.css';

export const NO_TRANSPORT: EwbDetails = {
  Irn: null,
  TransId: null,
  TransName: null,
  TransMode: null,
  Distance: 0,
  TransDocNo: null,
  TransDocDt: null,
  VehNo: null,
  VehType: null,
};

const ROAD = '1';
const MODES = [
  { value: '', label: '' },
  { value: ROAD, label: 'Road' },
  { value: '2', label: 'Rail' },
  { value: '3', label: 'Air' },
  { value: '4', label: 'Ship or Ship Cum Road/Rail' },
];
const VEHICLES = [
  { value: '', label: '' },
  { value: 'R', label: 'Regular' },
  { value: 'O', label: 'Over Dimensional Cargo' },
];
const ID_LENGTH = 15;

interface TransportFieldsProps {
  details: EwbDetails;
  onChange: (change: (before: EwbDetails) => EwbDetails) => void;
}

/** The fields for how the goods travel. */
export function TransportFields({ details, onChange }: TransportFieldsProps) {
  const wantedId = useRef('');
  const change = (part: Partial<EwbDetails>) => onChange(before => ({ ...before, ...part }));
  const text = (name: 'TransName' | 'VehNo' | 'TransDocNo' | 'TransDocDt') => ({
    value: details[name] ?? '',
    onChange: ({ target }: { target: { value: string } }) => change({ [name]: target.value }),
  });
  const typeId = async (id: string) => {
    wantedId.current = id;
    change({ TransId: id, TransName: null });
    if (id.length !== ID_LENGTH) return;
    // A transporter who isn't found is typed by hand.
    const name = await transporterName(id).catch(() => null);
    if (name === null || wantedId.current !== id) return;
    // A late answer doesn't take the place of a name that was typed meanwhile.
    onChange(before => (before.TransName ? before : { ...before, TransName: name }));
  };
  return (
    <>
      <div className={styles.line}>
        <TextField
          label="Transporter ID"
          fieldWidth="16rem"
          value={details.TransId ?? ''}
          onChange={({ target }) => void typeId(target.value)}
        />
        <TextField label="Transporter Name" fieldWidth="20rem" {...text('TransName')} />
        <TextField
          label="Distance (in km)"
          fieldWidth="11rem"
          type="number"
          min={0}
          value={details.Distance || ''}
          onChange={({ target }) => change({ Distance: Number(target.value) || 0 })}
        />
        <ContextHelp label="Transport details help">
          Enter transporter or vehicle details to generate an e-way bill with this document. Transporter ID
          lookup fills the name after 15 characters. When the bill has no delivery PIN code or place, enter
          them here; the bill keeps them.
        </ContextHelp>
      </div>
      <div className={styles.line}>
        <SelectField
          label="Transport mode"
          fieldWidth="16rem"
          options={MODES}
          value={details.TransMode ?? ''}
          onValueChange={mode => change({ TransMode: mode || null, VehType: mode === ROAD ? 'R' : null })}
        />
        <SelectField
          label="Vehicle type"
          fieldWidth="16rem"
          options={VEHICLES}
          value={details.VehType ?? ''}
          onValueChange={type => change({ VehType: type || null })}
        />
        <TextField label="Vehicle Number" fieldWidth="15rem" {...text('VehNo')} />
        <TextField label="Transporter Doc No" fieldWidth="17rem" {...text('TransDocNo')} />
        <Field label="Transporter Doc Date" width="17rem">
          <DateInput when="near" {...text('TransDocDt')} />
        </Field>
      </div>
    </>
  );
}
