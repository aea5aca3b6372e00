/*
 * Shows the credit turnover of each customer or supplier with the TDS or TCS on it. Only the side
 * and the period go into the query; the basis, rate, minimum, sort and Find are applied to the
 * fetched rows by buildTdsTcsLines. Each field writes its choice into the address through patch,
 * and the new search comes back down through the table and the view. AmountField holds half-typed
 * text in between, so that reading the address can't change it under the user's hands.
 */
import { useNavigate } from '@tanstack/react-router';
import { getTdsTcs, type TdsTcsRow } from '@zarvo/native-contract/books/reports/gst/tds-tcs';
import { countedOf } from '@zarvo/values/format';
import { useMemo, useState } from 'react';
import { SelectField } from '~/kit/fields/select';
import { TextField } from '~/kit/fields/text-field';
import { formatReportAmount } from '~/kit/figures/formats';
import { useReportAnswer } from '~/kit/report/report-answer';
import { PeriodFields, useReportPeriod } from '~/kit/report/report-period';
import { useSearchPatch } from '~/kit/report/report-search';
import { StockVariantScreen } from '~/kit/report/stock-variant-screen';
import { booksQuery } from '~/runtime/books/call-books';
import { amountTitle, leftOut, taxTitle, tdsTcsColumns, tdsTcsPaper } from './columns';
import { buildTdsTcsLines } from './model';
import {
  parseTdsTcsSearch,
  AppReportsGstReportsTdsTcsRoute as Route,
  tdsTcsBasisOptions,
  tdsTcsHideable,
  tdsTcsSideOptions,
  tdsTcsSortKeys,
  tdsTcsTaxOptions,
} from './route';
import styles from './screen.module.css';

/**
 * One constant array, so that the memo of the view holds while there is no answer yet.
 */
const NO_ROWS: TdsTcsRow[] = [];

export function Screen() {
  const search = Route.useSearch();
  const { side, tax, basis, rate, min, sort, q, at } = search;
  const patch = useSearchPatch(parseTdsTcsSearch);
  const navigate = useNavigate();
  const period = useReportPeriod(search, patch);
  const { start, end } = period;
  // The query wants one letter for the side, where the address spells it out.
  const direction = side === 'sales' ? 'S' : 'P';
  // The basis, rate and minimum sent are fixed, whatever the user chose. Each row brings both its
  // gross and its net amount, so the choices are applied here, and typing in those fields doesn't
  // ask for the rows again.
  const { answer, state } = useReportAnswer(
    booksQuery(getTdsTcs, {
      query: { start_date: start, end_date: end, direction, basis: 'T', rate: '0', minimum: '0' },
    }),
    Boolean(start && end),
  );
  const rows = answer?.data ?? NO_ROWS;
  // An empty rate becomes 0. The dependencies are plain values, so the table stays the same object
  // while the minimum, the sort or Find change.
  const table = useMemo(() => tdsTcsColumns({ side, tax, basis }, Number(rate)), [side, tax, basis, rate]);
  // The choices are named one by one instead of passing the whole search, so that a change of the
  // marks or of the place in the list doesn't build the lines again.
  const view = useMemo(
    () => buildTdsTcsLines(rows, { basis, rate, min, sort, q }, table),
    [rows, basis, rate, min, sort, q, table],
  );
  const parties = side === 'sales' ? 'customers' : 'suppliers';

  // Changing the side sets the tax as well, "tds" for purchases and "tcs" for sales, though the
  // tax can still be changed afterwards. It also clears the marks and the place, which belong to
  // parties of the other side.
  return (
    <StockVariantScreen
      title="TCS / TDS Statement"
      help={HELP}
      prefix="tcs"
      search={search}
      patch={patch}
      fields={
        <>
          <SelectField
            id="tcs-side"
            label="For"
            fieldWidth="9rem"
            data-autofocus={at ? undefined : ''}
            value={side}
            options={tdsTcsSideOptions}
            onValueChange={value =>
              void patch({ side: value, tax: value === 'purchases' ? 'tds' : 'tcs', sel: [], at: '' })
            }
          />
          <PeriodFields prefix="tcs" period={period} patch={patch} />
          <SelectField
            id="tcs-tax"
            label="Tax"
            fieldWidth="7rem"
            value={tax}
            options={tdsTcsTaxOptions}
            onValueChange={value => void patch({ tax: value })}
          />
          <AmountField
            id="tcs-rate"
            label="Rate %"
            width="7rem"
            value={rate}
            onText={text => void patch({ rate: text })}
          />
          <SelectField
            id="tcs-basis"
            label="On"
            fieldWidth="10rem"
            value={basis}
            options={tdsTcsBasisOptions}
            onValueChange={value => void patch({ basis: value })}
          />
          <AmountField
            id="tcs-min"
            label="Amount >="
            width="11rem"
            value={min}
            onText={text => void patch({ min: text })}
          />
        </>
      }
      findPlaceholder="Party, city, PAN…"
      things={parties}
      table={table}
      view={view}
      sortKeys={tdsTcsSortKeys}
      hideable={tdsTcsHideable}
      {...state}
      emptyText={`No credit ${side} for these choices.`}
      status={
        <>
          <span>{countedOf(view.lines.length, parties)}</span>
          <span>
            {amountTitle({ basis })} {formatReportAmount(view.totals.amount)}
          </span>
          <span>
            {taxTitle({ tax }, view.rate)} {formatReportAmount(view.totals.tax)}
          </span>
          {view.below > 0 && <span>{leftOut(view)}</span>}
        </>
      }
      onOpen={row => {
        // The id of a line is the party's account id. No check for group rows is needed, as
        // buildTdsTcsLines asks for no groups. The period goes along, so that the ledger opens on
        // the same days.
        const account = { account: row.id, start_date: start, end_date: end };
        void navigate({ to: '/reports/financial-reports/ledger', search: account });
      }}
      openLabel="Ledger"
      prints={printed => [tdsTcsPaper(printed, view, search)]}
    />
  );
}

interface AmountFieldProps {
  id: string;
  label: string;
  width: string;
  value: string;
  /**
   * Called on each change with the trimmed text, so the list follows the typing and doesn't wait
   * until the field is left.
   */
  onText: (text: string) => void;
}

/** A field for an amount. What is typed stays as it is until the field is left, also where it isn't a number yet. */
function AmountField({ id, label, width, value, onText }: AmountFieldProps) {
  // Null means that nobody is typing, and the value from the address is shown. An emptied field
  // holds an empty text, which isn't null, so it stays empty. Typing 100 as the rate shows 100
  // while the address already has none, and leaving the field then shows it empty.
  const [typed, setTyped] = useState<string | null>(null);
  return (
    <TextField
      id={id}
      label={label}
      fieldWidth={width}
      inputMode="decimal"
      placeholder="0.00"
      className={styles.amount}
      value={typed ?? value}
      onChange={({ target }) => {
        // The text is kept untrimmed here, so that a space doesn't vanish while typing; only the
        // address gets it trimmed.
        setTyped(target.value);
        onText(target.value.trim());
      }}
      onBlur={() => setTyped(null)}
    />
  );
}

/**
 * The taxable value explained here is the choice that the column and the status line call the
 * gross amount.
 */
const HELP = (
  <>
    <p>
      Credit sales to each customer, or credit purchases from each supplier, in the period, with TCS or TDS at
      the rate that you type. The taxable value is the goods before discounts, the net value the totals of the
      bills.
    </p>
    <p>
      Parties below “Amount &gt;=” are left out. They stand by city; a click on a column's title sorts. Enter
      opens the party's ledger; F2 marks parties, and F10 then prints only them.
    </p>
  </>
);
