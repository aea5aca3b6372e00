/*
 * Lets the user enter an account's opening balance as an amount and a separate choice of debit or
 * credit, with a few words on what that side means. The text of the amount lives in the field's
 * own state, while the number and the side belong to the parent. Each edit goes up through
 * onChange as a patch with just the changed property, and the new values come back in account.
 */
import { Link } from '@tanstack/react-router';
import type { AccountFields } from '@zarvo/native-contract/books/accounts/accounts';
import { useId, useState } from 'react';
import { Field } from '~/kit/fields/field';
import { Select } from '~/kit/fields/select';
import { TextInput } from '~/kit/fields/text-field';
import styles from './opening-balance-field.module.css';

const SIDES = [
  { value: 'debit', label: 'Debit (Dr)' },
  { value: 'credit', label: 'Credit (Cr)' },
] as const;

/** What the sides mean for accounts of these types; for a party, in the words of Day Status. */
const MEANINGS = [
  { types: /customer|supplier|farmer/i, debit: 'To receive', credit: 'To pay' },
  { types: /^(cash|bank)/i, debit: 'In hand', credit: 'Overdrawn' },
];

interface OpeningBalanceFieldProps {
  account: AccountFields;
  accountId: string;
  typeName: string;
  /** The year's first day as DD-MM-YYYY; empty while it isn't known. */
  yearStart: string;
  onChange: (patch: Partial<AccountFields>) => void;
}

export function OpeningBalanceField(props: OpeningBalanceFieldProps) {
  // The typed text is taken from the account on the first render and not again, so a different
  // account needs a remount, which the edit form gets through its key.
  const { account, accountId, typeName, yearStart, onChange } = props;
  /** The amount as it was typed: a number would lose the zeros of 0.05 on the way. */
  const [typed, setTyped] = useState(account.opening_balance ? String(account.opening_balance) : '');
  const meaningId = useId();
  // The first match wins. The second pattern is tied to the start of the name: "Bank OD" fits,
  // "Petty cash" does not, and then no meaning is shown.
  const meanings = MEANINGS.find(({ types }) => types.test(typeName));
  // Zero has no side worth explaining. For a customer, 500 in debit reads "To receive".
  const meaning = account.opening_balance ? meanings?.[account.opening_balance_type] : '';
  return (
    <Field
      label="Opening balance"
      name="opening_balance"
      help={
        <>
          <p>
            Balance at the start of the financial year{yearStart && ` (${yearStart})`}. Type zero for a new
            account. Choose the debit or credit side shown in the opening ledger.
          </p>
          {accountId && (
            <Link to="/reports/financial-reports/ledger" search={{ account: accountId }}>
              Open account ledger
            </Link>
          )}
        </>
      }
    >
      <div className={styles.balance}>
        <span id={meaningId} className={styles.meaning}>
          {meaning}
        </span>
        <TextInput
          type="number"
          min={0}
          step={0.01}
          placeholder="0.00"
          value={typed}
          onChange={({ target }) => {
            setTyped(target.value);
            // An empty or unfinished number gives NaN here, which goes up as 0.
            onChange({ opening_balance: target.valueAsNumber || 0 });
          }}
        />
        <Select
          id={undefined}
          name="opening_balance_type"
          aria-label="Balance side"
          aria-describedby={meaningId}
          options={SIDES}
          value={account.opening_balance_type}
          onValueChange={opening_balance_type => onChange({ opening_balance_type })}
        />
      </div>
    </Field>
  );
}
