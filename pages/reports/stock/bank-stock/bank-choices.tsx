/*
 * Draws the fields of the bank stock statement and writes each change to the search through patch,
 * keeping no state of its own. The chosen report decides which fields follow the bank: city and
 * print amount for 'new', or the rate for 'old', with a percentage unless the rate is 'actual'.
 */
import { NumberField } from '~/kit/fields/number-field';
import { SelectField } from '~/kit/fields/select';
import { TextField } from '~/kit/fields/text-field';
import { NumberChoice } from '~/kit/filters/number-choice';
import { AsOnField, type ReportPeriod } from '~/kit/report/report-period';
import type { SearchPatch } from '~/kit/report/report-search';
import { type BankStockSearch, bankStockRates, bankStockReports, MOST_PERCENT } from './route';

interface BankChoicesProps {
  search: BankStockSearch;
  patch: SearchPatch<BankStockSearch>;
  day: ReportPeriod;
}

/**
 * The fields of the statement. A change of the day or of the amount takes the marks away, which were made for these
 * alone.
 */
export function BankChoices({ search, patch, day }: BankChoicesProps) {
  // When at is set, the report field doesn't ask for the focus.
  const { report, bank, city, target, rate, pct, at } = search;
  // A function called while rendering, not a component: a component declared here would be a new
  // type on each render, and its input would be mounted anew and lose the focus while typing. The
  // key serves both the id and the property that is patched.
  const text = (key: 'bank' | 'city', label: string, value: string) => (
    <TextField
      id={`bank-${key}`}
      label={label}
      fieldWidth="14rem"
      data-enter-advance=""
      value={value}
      onChange={event => void patch({ [key]: event.target.value })}
    />
  );
  // Changing the report also drops its sort order. Choosing 'actual' empties the percentage with
  // it, and a percentage of 0 is stored as an empty text.
  return (
    <>
      <SelectField
        id="bank-report"
        label="Report"
        fieldWidth="11rem"
        data-autofocus={at ? undefined : ''}
        value={report}
        options={bankStockReports}
        onValueChange={value => void patch({ report: value, sel: [], sort: '' })}
      />
      <AsOnField prefix="bank" period={day} onDate={date => void patch({ date, sel: [] })} />
      {text('bank', 'Bank', bank)}
      {report === 'new' ? (
        <>
          {text('city', 'City', city)}
          <NumberChoice
            id="bank-target"
            label="Print amount"
            width="12rem"
            value={target}
            onChange={typed => void patch({ target: typed, sel: [] })}
          />
        </>
      ) : (
        <>
          <SelectField
            id="bank-rate"
            label="Rate"
            fieldWidth="9rem"
            value={rate}
            options={bankStockRates}
            onValueChange={value => void patch({ rate: value, ...(value === 'actual' && { pct: '' }) })}
          />
          {rate !== 'actual' && (
            <NumberField
              id="bank-pct"
              label="%"
              fieldWidth="5rem"
              max={MOST_PERCENT}
              blankZero
              value={Number(pct)}
              onValueChange={percent => void patch({ pct: percent ? String(percent) : '' })}
            />
          )}
        </>
      )}
    </>
  );
}
