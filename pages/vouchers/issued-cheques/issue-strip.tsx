/*
 * Renders the form strip that issues a new cheque or edits a listed one; the presence of `cheque`
 * decides which. What is typed gathers in `form`, except the amount, which stays text in a state
 * of its own until it is saved. A new cheque is sent as the whole form. An edit goes through the
 * `withOwnChanges` function that ChequeStrip hands to `save`, which gets the cheque as the
 * register has it now, as typed and as it was opened.
 */
import { useMutation } from '@tanstack/react-query';
import { datedAheadDoubt } from '@zarvo/bill-model/bill-dates';
import { editCheque, issueCheque } from '@zarvo/native-contract/books/issued-cheques/cheque-changes';
import type { ListedCheque } from '@zarvo/native-contract/books/issued-cheques/issued-cheques';
import { useState } from 'react';
import { SearchableSelect } from '~/kit/choose/searchable-select';
import { DateInput } from '~/kit/fields/date-input/date-input';
import { daysAround } from '~/kit/fields/date-input/typed-date';
import { Field } from '~/kit/fields/field';
import { SelectField } from '~/kit/fields/select';
import { TextField } from '~/kit/fields/text-field';
import { doubtProps } from '~/kit/form/doubts';
import type { AccountOption } from '~/masters/account-lookup';
import { booksChange } from '~/runtime/books/call-books';
import type { WithOwnChanges } from '~/runtime/books/own-changes';
import { workingDate } from '~/runtime/working-date';
import { blankChequeForm, chequeForm } from './cheque-action';
import { ChequeStrip } from './cheque-strip';

interface IssueStripProps {
  /** The cheque to change; absent for a new one. */
  cheque?: ListedCheque | undefined;
  /** The cheque as the register has it by now: somebody else may have changed it. */
  newest?: ListedCheque | undefined;
  /** The bank account of a new cheque. */
  bank: string;
  banks: readonly AccountOption[];
  payees: readonly AccountOption[];
  /**
   * True while `payees` may still be incomplete; the payee field then shows that it is loading.
   */
  awaitsPayees: boolean;
  onClose: () => void;
}

export function IssueStrip(props: IssueStripProps) {
  // `newest` falls back to `cheque` when the register no longer lists it, so an edit still has
  // something to be compared with.
  const { cheque, newest = cheque, bank, banks, payees, awaitsPayees, onClose } = props;
  // The initial form is made on the first render only. A later change of `cheque` or `bank` does
  // not touch what has been typed, so another cheque needs a newly mounted strip.
  const [form, setForm] = useState(() => (cheque ? chequeForm(cheque) : blankChequeForm(bank)));
  // Text, so that the field can be empty while somebody types; an amount of 0 opens as an empty
  // field.
  const [amount, setAmount] = useState(form.amount ? String(form.amount) : '');
  /** A new cheque is dated as it is issued, until somebody types another date. */
  const [isDated, setDated] = useState(cheque !== undefined);
  const issue = useMutation(booksChange(issueCheque));
  const edit = useMutation(booksChange(editCheque));
  // Merges into the latest state rather than the rendered one, so that two changes in a row do not
  // undo each other.
  const change = (part: Partial<typeof form>) => setForm(before => ({ ...before, ...part }));
  // A new cheque is of the only bank, which may become known after the strip has opened.
  const bank_account = form.bank_account || bank;

  const title = cheque ? 'Edit cheque' : 'Issue cheque';
  const save = (withOwnChanges: WithOwnChanges) => {
    // `bank_account` comes after the spread because the form's own may still be empty when the
    // only bank became known late. The amount turns into a number only here: "700" is sent as 700.
    const typed = { ...form, bank_account, amount: Number(amount) };
    if (!cheque || !newest) return issue.mutateAsync({ body: typed });
    // The order of the three matters: now, typed, opened. If somebody has meanwhile set the amount
    // to 600 and the note to "Seeds" while 700 was typed here, the body carries 700 and "Seeds".
    const body = withOwnChanges(chequeForm(newest), typed, chequeForm(cheque));
    return edit.mutateAsync({ parameters: { id: cheque.id }, body });
  };
  const bankOptions = banks.map(({ value, label }) => ({ value, label }));
  // A cheque may be of an account that `banks` does not hold, or does not hold yet. Its saved
  // account then becomes an option of its own, so that the select has an entry for its value. An
  // empty value counts as known, as "— choose —" stands for it.
  const isKnown = !bank_account || banks.some(({ value }) => value === bank_account);
  const saved = { value: bank_account, label: cheque?.bank_name || 'Saved bank account' };
  return (
    <ChequeStrip
      label={title}
      title={title}
      saveLabel="Save"
      done="Cheque saved"
      onSave={save}
      values={[form, amount]}
      onClose={onClose}
    >
      <SelectField
        label="Bank"
        name="bank_account"
        fieldWidth="18rem"
        required
        data-autofocus=""
        options={[{ value: '', label: '— choose —' }, ...(isKnown ? [] : [saved]), ...bankOptions]}
        value={bank_account}
        onValueChange={chosen => change({ bank_account: chosen })}
      />
      <Field label="Payee" name="payee_account" width="24rem">
        <SearchableSelect
          required
          placeholder="Choose payee"
          options={payees}
          loading={awaitsPayees}
          value={form.payee_account}
          valueLabel={cheque?.payee_name || 'Saved payee'}
          onValueChange={payee_account => change({ payee_account })}
        />
      </Field>
      <TextField
        label="Chq.No"
        name="cheque_number"
        fieldWidth="12rem"
        required
        value={form.cheque_number}
        onChange={({ target }) => change({ cheque_number: target.value })}
      />
      <Field label="Issued" name="issued_date" width="11rem">
        <DateInput
          required
          when="past"
          {...doubtProps(datedAheadDoubt(form.issued_date, workingDate()))}
          value={form.issued_date}
          onChange={({ target: { value } }) =>
            change({ issued_date: value, ...(!isDated && { cheque_date: value }) })
          }
        />
      </Field>
      <Field label="Chq.Date" name="cheque_date" width="12rem">
        <DateInput
          {...daysAround(form.issued_date)}
          value={form.cheque_date}
          onChange={({ target }) => {
            // From here on Issued no longer carries this date along, even if the date is emptied
            // again. An edited cheque starts in that state.
            setDated(true);
            change({ cheque_date: target.value });
          }}
        />
      </Field>
      <TextField
        label="Amount"
        name="amount"
        fieldWidth="12rem"
        type="number"
        min="0.01"
        step="0.01"
        required
        value={amount}
        onChange={({ target }) => setAmount(target.value)}
      />
      <TextField
        label="Note"
        name="narration"
        fieldWidth="24rem"
        maxLength={1000}
        value={form.narration}
        onChange={({ target }) => change({ narration: target.value })}
      />
    </ChequeStrip>
  );
}
