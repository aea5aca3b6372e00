/*
 * Draws the choices above the interest report and writes each change to the search through
 * `patch`; it holds no state of its own. The method decides which fields appear: one account with
 * a side and up to two rates, or a type and a list of accounts with a single rate. A change of
 * method or of accounts also empties `at`, while rates, side and credit days leave it alone.
 */
import type { AccountType } from '@zarvo/native-contract/books/accounts/account-types';
import { compareText } from '@zarvo/values/text-order';
import { optionsOf } from '~/kit/choose/options-of';
import { NumberField } from '~/kit/fields/number-field';
import { SelectField } from '~/kit/fields/select';
import { ReportMultiSelect } from '~/kit/filters/report-multi-select';
import { PeriodFields, type ReportPeriod } from '~/kit/report/report-period';
import type { SearchPatch } from '~/kit/report/report-search';
import { AccountPicker, type useAccountOptions } from '~/masters/account-picker';
import { RateFields } from '../rate-fields';
import { EVERY_TYPE, type InterestReportSearch, interestReportModes, interestSideOptions } from './route';

interface InterestFieldsProps {
  search: InterestReportSearch;
  patch: SearchPatch<InterestReportSearch>;
  period: ReportPeriod;
  known: ReturnType<typeof useAccountOptions>;
  /**
   * Only the choice of many accounts uses these; they are sorted here, so they may come in any
   * order.
   */
  types: readonly Pick<AccountType, 'id' | 'name'>[];
  autoFocus: boolean;
}

/** The fields for what is charged, and at which rates. */
export function InterestFields({ search, patch, period, known, types, autoFocus }: InterestFieldsProps) {
  // The side decides which rates can be typed for one account: `debit` hides the credit rate,
  // `credit` hides the debit rate, and `both` shows the two.
  const { mode, side } = search;
  // With many accounts the debit rate stands for both sides, so its field is shown whatever the
  // side and is labelled without Dr, and the credit fields are left out.
  const isMany = mode === 'multiple';
  return (
    <>
      <SelectField
        label="Report"
        fieldWidth="11rem"
        data-autofocus={autoFocus ? '' : undefined}
        value={mode}
        options={interestReportModes}
        onValueChange={chosen => void patch({ mode: chosen, at: '' })}
      />
      {isMany ? (
        <ManyAccounts search={search} patch={patch} known={known} types={types} />
      ) : (
        <AccountPicker
          id="interest-report-account"
          value={search.account}
          options={known.options}
          loading={known.loading}
          onSelect={({ value }) => void patch({ account: value, at: '' })}
        />
      )}
      <PeriodFields prefix="interest-report" period={period} patch={patch} />
      {!isMany && (
        <SelectField
          label="Interest on"
          fieldWidth="15rem"
          value={side}
          options={interestSideOptions}
          onValueChange={chosen => void patch({ side: chosen })}
        />
      )}
      {(isMany || side !== 'credit') && (
        <RateFields
          label={isMany ? 'Rate %' : 'Dr %'}
          rate={search.debit_rate}
          basis={search.debit_basis}
          onRate={debit_rate => void patch({ debit_rate })}
          onBasis={debit_basis => void patch({ debit_basis })}
        />
      )}
      {!isMany && side !== 'debit' && (
        <RateFields
          label="Cr %"
          rate={search.credit_rate}
          basis={search.credit_basis}
          onRate={credit_rate => void patch({ credit_rate })}
          onBasis={credit_basis => void patch({ credit_basis })}
        />
      )}
      {mode === 'bill-wise' && (
        <NumberField
          label="Cr.Days"
          fieldWidth="8rem"
          max={999}
          value={search.credit_days}
          onValueChange={credit_days => void patch({ credit_days })}
        />
      )}
    </>
  );
}

type ManyAccountsProps = Pick<InterestFieldsProps, 'search' | 'patch' | 'known' | 'types'>;

/**
 * A new type empties the picked accounts, since they might not belong to it. The list of accounts
 * is narrowed to the type, but shows every account while no type or all types are chosen. The
 * empty "Choose…" entry is offered only until a type is set.
 */
function ManyAccounts({ search: { type, accounts }, patch, known, types }: ManyAccountsProps) {
  // `toSorted` gives a new array, so the list handed in by the parent keeps its order.
  const byName = types.toSorted((a, b) => compareText(a.name, b.name));
  return (
    <>
      <SelectField
        label="A/c Type"
        fieldWidth="15rem"
        value={type}
        options={[
          ...(type ? [] : [{ value: '', label: 'Choose…' }]),
          { value: EVERY_TYPE, label: '* All' },
          ...optionsOf(byName),
        ]}
        onValueChange={chosen => void patch({ type: chosen, accounts: [], at: '' })}
      />
      <ReportMultiSelect
        dense
        label="Accounts"
        allLabel="* All"
        value={accounts}
        options={known.options.filter(({ typeId }) => !type || type === EVERY_TYPE || typeId === type)}
        loading={known.loading}
        onChange={chosen => void patch({ accounts: chosen, at: '' })}
      />
    </>
  );
}
