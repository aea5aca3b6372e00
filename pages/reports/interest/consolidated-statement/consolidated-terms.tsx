/*
 * Gives the consolidated interest statement its fields for the terms of interest, and the lines
 * that tell those terms on paper. Both work from the same search: the fields patch it, and the
 * printed lines read it.
 */
import { counted } from '@zarvo/values/format';
import { NumberField } from '~/kit/fields/number-field';
import { SelectField } from '~/kit/fields/select';
import type { SearchPatch } from '~/kit/report/report-search';
import { RateFields } from '../rate-fields';
import { type ConsolidatedInterestSearch, consolidatedMethodOptions, consolidatedSideOptions } from './route';

/**
 * The upper limit for the year days of both sides and for the credit days.
 */
const MOST_DAYS = 9999;

interface ConsolidatedTermsProps {
  search: ConsolidatedInterestSearch;
  patch: SearchPatch<ConsolidatedInterestSearch>;
}

/**
 * A change of method sets the credit days back to 0, because their field is shown only for the
 * bill-wise method; otherwise a number would stay in the search where the user can't see or change
 * it.
 */
export function ConsolidatedTerms({ search, patch }: ConsolidatedTermsProps) {
  return (
    <>
      <SelectField
        label="Method"
        fieldWidth="11rem"
        value={search.method}
        options={consolidatedMethodOptions}
        onValueChange={method => void patch({ method, credit_days: 0 })}
      />
      <SelectField
        label="Interest on"
        fieldWidth="14rem"
        value={search.side}
        options={consolidatedSideOptions}
        onValueChange={side => void patch({ side })}
      />
      <RateFields
        label="Dr %"
        daysLabel="days"
        mostDays={MOST_DAYS}
        rate={search.debit_rate}
        basis={search.debit_basis}
        onRate={debit_rate => void patch({ debit_rate })}
        onBasis={debit_basis => void patch({ debit_basis })}
      />
      <RateFields
        label="Cr %"
        daysLabel="days"
        mostDays={MOST_DAYS}
        rate={search.credit_rate}
        basis={search.credit_basis}
        onRate={credit_rate => void patch({ credit_rate })}
        onBasis={credit_basis => void patch({ credit_basis })}
      />
      {search.method === 'bill-wise' && (
        <NumberField
          label="Credit days"
          fieldWidth="9.5rem"
          max={MOST_DAYS}
          value={search.credit_days}
          onValueChange={credit_days => void patch({ credit_days })}
        />
      )}
    </>
  );
}

/** The lines on paper that tell the rates. */
export function termLines(search: ConsolidatedInterestSearch): { label: string }[] {
  const { method, side, debit_rate, debit_basis, credit_rate, credit_basis, credit_days } = search;
  const sideLabel = consolidatedSideOptions.find(({ value }) => value === side)?.label ?? '';
  // The credit days are told only when there are some. They are part of the bill-wise wording
  // alone, so a search with the single method and 30 credit days still prints just “Single (daily
  // balance)”.
  const days = credit_days > 0 ? `, ${counted(credit_days, 'credit day')} on bills` : '';
  const way = method === 'single' ? 'Single (daily balance)' : `Bill-wise${days}`;
  // With 18 and 365 for debit and 12 and 360 for credit, the first line reads “Rate of Interest 18
  // % for 365 Days on Debit Balance · 12 % for 360 Days on Credit Balance”.
  return [
    {
      label: `Rate of Interest ${debit_rate} % for ${debit_basis} Days on Debit Balance · ${credit_rate} % for ${credit_basis} Days on Credit Balance`,
    },
    { label: `${way} · Interest on ${sideLabel.toLowerCase()}` },
  ];
}
