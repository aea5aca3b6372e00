/*
 * Lets a date be typed freely while its parent holds it as YYYY-MM-DD. Each change is parsed and
 * passed up at once, but a mistake is reported only on leaving the field. Until then the typed
 * text is shown as it is, so that reformatting doesn't disturb the typing.
 */
import { formatBatchDate } from '@zarvo/values/batch-dates';
import { isoDate } from '@zarvo/values/format';
import { use, useState } from 'react';
import { FieldErrorsContext } from '~/kit/fields/field-control';
import { TextField } from '~/kit/fields/text-field';
import { parseRegistrationDate } from './registration-date';

interface RegistrationDateFieldProps {
  name: string;
  /** The date as YYYY-MM-DD or empty; as it was typed while that is no date. */
  value: string;
  onValueChange: (date: string) => void;
}

/** A field for the date on a certificate: often long past, and sometimes a month alone. */
export function RegistrationDateField({ name, value, onValueChange }: RegistrationDateFieldProps) {
  // Null means that nothing is being typed, and the field shows the formatted value; an empty
  // string is a field that was cleared.
  const [typed, setTyped] = useState<string | null>(null);
  const [error, setError] = useState('');
  const errors = use(FieldErrorsContext);

  const write = (text: string) => {
    setTyped(text);
    setError('');
    const date = parseRegistrationDate(text, isoDate(new Date()));
    // `5/3/2` goes up as typed, `5/3/2024` as 2024-03-05.
    const after = typeof date === 'string' ? date : text;
    if (after !== value) onValueChange(after);
  };
  const leave = () => {
    if (typed === null) return;
    const date = parseRegistrationDate(typed, isoDate(new Date()));
    // Text that is no date stays in the field to be corrected.
    if (typeof date === 'string') setTyped(null);
    else setError(date.error);
  };
  return (
    <FieldErrorsContext value={error ? { ...errors, [name]: error } : errors}>
      <TextField
        label="Reg. date"
        name={name}
        placeholder="DD/MM/YYYY"
        maxLength={10}
        inputMode="numeric"
        value={typed ?? formatBatchDate(value)}
        onChange={event => write(event.target.value)}
        onBlur={leave}
      />
    </FieldErrorsContext>
  );
}
