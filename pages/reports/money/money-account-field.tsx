import { SelectField } from '~/kit/fields/select';
import type { AccountOption } from '~/masters/account-lookup';

interface MoneyAccountFieldProps {
  label: string;
  accounts: readonly AccountOption[];
  /** The id of the account; empty until the books have said whose book it is. */
  value: string;
  onChange: (account: string) => void;
  autoFocus?: boolean;
}

/** Chooses the cash or bank account that a book is about. */
export function MoneyAccountField(props: MoneyAccountFieldProps) {
  const { label, accounts, value, onChange, autoFocus = false } = props;
  const options = accounts.map(({ value: id, label: name }) => ({ value: id, label: name }));
  return (
    <SelectField
      label={label}
      fieldWidth="19rem"
      data-autofocus={autoFocus ? '' : undefined}
      value={value}
      options={value ? options : [{ value: '', label: '…' }, ...options]}
      onValueChange={onChange}
    />
  );
}
