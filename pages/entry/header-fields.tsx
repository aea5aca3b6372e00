import { DateInput } from '~/kit/fields/date-input/date-input';
import { Field } from '~/kit/fields/field';
import styles from './header-fields.module.css';

// What the headers of bills, notes and vouchers under entry have in common.

/** A column of header fields; on a phone they stand in a grid. */
export const PHONE_FIELD_GRID = styles.fields ?? '';

/** Starts a new row of fields, where there is room for rows at all. */
export function HeaderBreak() {
  return <span aria-hidden="true" className={styles.break} />;
}

interface ReceivedDateFieldProps {
  id: string;
  value: string;
  /** The date of the party's own paper, before which nothing can have come. */
  documentDate?: string | undefined;
  onChange: (date: string) => void;
  width?: string | undefined;
  labelClass?: string | undefined;
}

export function ReceivedDateField(props: ReceivedDateFieldProps) {
  const { id, value, documentDate, onChange, width = '9.5rem', labelClass } = props;
  const isEarly = value !== '' && documentDate !== undefined && documentDate > value;
  return (
    <Field label="Recd." htmlFor={id} name="book_date" width={width} labelClass={labelClass}>
      <DateInput
        required
        when="past"
        min={documentDate}
        aria-invalid={isEarly || undefined}
        value={value}
        onChange={({ target }) => onChange(target.value)}
      />
    </Field>
  );
}

interface DueDateFieldProps {
  id: string;
  value: string;
  /** The day from which credit days run. */
  earliest: string;
  onChange: (date: string) => void;
  width?: string | undefined;
}

export function DueDateField({ id, value, earliest, onChange, width = '9.5rem' }: DueDateFieldProps) {
  return (
    <Field label="Due" htmlFor={id} width={width}>
      <DateInput
        required
        min={earliest}
        aria-invalid={value < earliest || undefined}
        value={value}
        onChange={({ target }) => onChange(target.value)}
      />
    </Field>
  );
}
