/*
 * Draws the filter fields above the issued cheques. Each field shows a value from the search and
 * writes its change back through patch, so no choice is kept in the component. A change of view or
 * of the "As on" day goes through onLeave first, as it may be held back for a cheque that is being
 * typed; the other filters patch at once. Which fields appear depends on the view and on which
 * choices are set.
 */
import { SearchableSelect } from '~/kit/choose/searchable-select';
import { DateInput } from '~/kit/fields/date-input/date-input';
import { Field, fieldInputClass } from '~/kit/fields/field';
import { SelectField } from '~/kit/fields/select';
import { TextField } from '~/kit/fields/text-field';
import type { SearchPatch } from '~/kit/report/report-search';
import type { AccountOption } from '~/masters/account-lookup';
import {
  chequeStatusOptions,
  chequeViewOptions,
  type IssuedChequesSearch,
  parseIssuedChequesSearch,
  showsStatus,
} from './route';

interface ChequeChoicesProps {
  search: IssuedChequesSearch;
  patch: SearchPatch<IssuedChequesSearch>;
  banks: readonly AccountOption[];
  payees: readonly AccountOption[];
  /**
   * Called with a change of view or day, which shows other cheques: runs it, unless a cheque that is being typed has to
   * stay.
   */
  onLeave: (change: () => void) => void;
}

export function ChequeChoices({ search, patch, banks, payees, onLeave }: ChequeChoicesProps) {
  const { view, status, bank, payee, from, to, from_no, to_no, as_of, at } = search;
  // Makes the three date fields. The key names both the search value to patch and the rule for
  // leaving: only as_of has to ask first.
  const date = (label: string, key: 'from' | 'to' | 'as_of', value: string, width: string) => (
    <Field label={label} width={width}>
      <DateInput
        className={fieldInputClass}
        data-enter-advance=""
        value={value}
        onChange={({ target }) => {
          // Wrapped in a function so that onLeave can run it later or not at all. Until it runs,
          // the field keeps showing the old value from the search.
          const change = () => void patch({ [key]: target.value });
          if (key === 'as_of') onLeave(change);
          else change();
        }}
      />
    </Field>
  );
  // Cheque numbers stay text, so leading zeros survive, and everything but digits is removed:
  // "00-12a" becomes "0012".
  const number = (label: string, key: 'from_no' | 'to_no', value: string, fieldWidth: string) => (
    <TextField
      label={label}
      fieldWidth={fieldWidth}
      inputMode="numeric"
      value={value}
      onChange={({ target }) => void patch({ [key]: target.value.replace(/\D/g, '') })}
    />
  );
  return (
    <>
      <SelectField
        label="Show"
        fieldWidth="10.5rem"
        data-autofocus={at ? undefined : ''}
        value={view}
        options={chequeViewOptions}
        onValueChange={chosen => {
          // Parsing the view alone gives the status that view starts with, so a status chosen in
          // the former view isn't carried over. The selection and the cursor's row go too, since
          // they belong to the cheques shown before. All of it goes in one patch, so no step in
          // between is ever shown.
          const { status } = parseIssuedChequesSearch({ view: chosen });
          onLeave(() => void patch({ view: chosen, status, sel: [], at: '' }));
        }}
      />
      {showsStatus(view) && (
        <SelectField
          label="Status"
          fieldWidth="8.5rem"
          value={status}
          options={chequeStatusOptions}
          onValueChange={chosen => void patch({ status: chosen })}
        />
      )}
      <SelectField
        label="Bank"
        fieldWidth="10rem"
        value={bank}
        options={[{ value: '', label: '* All' }, ...banks.map(({ value, label }) => ({ value, label }))]}
        onValueChange={chosen => void patch({ bank: chosen })}
      />
      <Field label="Payee" width="10.5rem">
        <SearchableSelect
          allowClear
          clearLabel="* All"
          placeholder="* All"
          options={payees}
          value={payee}
          onValueChange={chosen => void patch({ payee: chosen })}
        />
      </Field>
      {date('From', 'from', from, '9.75rem')}
      {date('To', 'to', to, '8.75rem')}
      {/* A choice in force can be seen, even where a view has no such choice of its own. */}
      {(view === 'list' || from_no) && number('No. from', 'from_no', from_no, '7.5rem')}
      {(view === 'list' || to_no) && number('to', 'to_no', to_no, '5.5rem')}
      {(view === 'register' || as_of) && date('As on', 'as_of', as_of, '10rem')}
    </>
  );
}
