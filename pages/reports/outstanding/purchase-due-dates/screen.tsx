/*
 * Shows purchase bills with their due dates, either those of one supplier in a period or those
 * that fall due on one day. The choices live in the page address: the route parses them, the
 * screen makes a query from them, and the model turns the answer into lines. Lines and columns are
 * joined in a memoised view, which the shared report screen lists, sorts, finds in and prints. The
 * fields write back through the patch, and the changed search starts the same path again.
 */
import { getPurchaseDueDates } from '@zarvo/native-contract/books/reports/outstanding/purchase-due-dates';
import { counted, formatDate } from '@zarvo/values/format';
import { SUPPLIER_TYPES } from '@zarvo/values/party-types';
import { useMemo } from 'react';
import { DateInput } from '~/kit/fields/date-input/date-input';
import { Field, fieldInputClass } from '~/kit/fields/field';
import { SelectField } from '~/kit/fields/select';
import { formatFixedAmount } from '~/kit/figures/formats';
import type { PrintedList, ReportPaper } from '~/kit/report/list-prints';
import { dateRangeLine } from '~/kit/report/print/print-model';
import { shownQuery, useReportAnswer } from '~/kit/report/report-answer';
import { PeriodFields, useReportPeriod } from '~/kit/report/report-period';
import { useSearchPatch } from '~/kit/report/report-search';
import { isGroupRow, type ReportLine, type ReportRow } from '~/kit/report/report-view';
import { StockVariantScreen } from '~/kit/report/stock-variant-screen';
import { toast } from '~/kit/toast/toast';
import { AccountPicker, useAccountOptions } from '~/masters/account-picker';
import { booksQuery } from '~/runtime/books/call-books';
import { useOpenBill } from '~/runtime/navigation/open-bill';
import { purchaseDueDateColumns } from './columns';
import { buildPurchaseDueDateLines, toPurchaseDueDateLines } from './model';
import {
  parsePurchaseDueDateSearch,
  purchaseDueDateModes,
  purchaseDueDateSortKeys,
  AppReportsSpecialReportsPurchaseDueDatesRoute as Route,
} from './route';

/**
 * One shared array, because the view is memoised on the identity of the bills. A new empty array
 * in each render would rebuild the view each time while there is no answer.
 */
const NO_BILLS: ReportLine[] = [];

export function Screen() {
  const search = Route.useSearch();
  const { mode, account, q, sort, at } = search;
  const patch = useSearchPatch(parsePurchaseDueDateSearch);
  const openBill = useOpenBill();
  const period = useReportPeriod(search, patch);
  const { start, end } = period;
  const suppliers = useAccountOptions(SUPPLIER_TYPES);
  const isByDate = mode === 'date';
  // Date wise needs no account, so its choice is complete at once; supplier wise waits for one.
  // This flag gates the query, the lines, the loading state and the text of the empty list alike.
  const isChosen = isByDate || account !== '';
  // Date wise sends its one day as both ends, so a due date of 2027-04-19 is asked as 2027-04-19
  // to 2027-04-19 and the start of the period plays no part. Supplier wise sends the whole period,
  // with the account as a JSON array of one.
  const query = isByDate
    ? ({ view: 'due-date', start_date: end, end_date: end } as const)
    : ({ view: 'detail', start_date: start, end_date: end, accounts: JSON.stringify([account]) } as const);
  // The condition holds back the answer until there is a choice and both dates are filled. The
  // rows become report lines inside the shown query, so the rest of the screen handles lines
  // alone.
  const { answer, state } = useReportAnswer(
    shownQuery(booksQuery(getPurchaseDueDates, { query }), ({ data }) => toPurchaseDueDateLines(data.rows)),
    Boolean(isChosen && start && end),
  );
  // Without a choice the list is empty, whatever answer the hook may still hold, so the bills of a
  // supplier no longer chosen don't stay on the screen.
  const bills = (isChosen && answer) || NO_BILLS;
  // The table is memoised because the view below depends on its identity; only a change of mode
  // makes new columns.
  const table = useMemo(() => purchaseDueDateColumns(mode), [mode]);
  const view = useMemo(() => buildPurchaseDueDateLines(bills, { q, sort }, table), [bills, q, sort, table]);

  // A group row stands for no single bill, so opening it does nothing. A bill that came without an
  // id has nothing to open either, and a notice tells the user where it is.
  const open = (row: ReportRow) => {
    if (isGroupRow(row)) return;
    const invoiceId = row.text.invoice_id;
    if (invoiceId) openBill(invoiceId);
    else toast.info("This bill is in last year's books. Open that year to see it.", { id: 'last-year' });
  };
  // Keeps the start from passing the end, since the period is used again on going back to supplier
  // wise. ISO dates compare as text in date order. With a start of 2026-04-01, a due date of
  // 2027-04-19 leaves it alone, while 2026-03-15 moves the start to 2026-03-15 too. An empty start
  // also takes the due date.
  const setDueDate = (date: string) =>
    void patch({ end_date: date, start_date: start && start < date ? start : date });
  // Builds the printed sheet from the list as printed. The supplier's name is looked up among the
  // account options, and is empty when the account isn't there. Date wise heads the sheet with the
  // day and has no supplier line, as its bills may come from many.
  const paper = ({ total, marked, find }: PrintedList<ReportLine>): ReportPaper => {
    const name = suppliers.options.find(({ value }) => value === account)?.label ?? '';
    return {
      about: isByDate ? undefined : name,
      lines: isByDate
        ? [{ label: `Due on : ${formatDate(end)}`, value: marked }]
        : [
            { label: ['Supplier Name : ', <b key="name">{name.toUpperCase()}</b>], value: marked },
            { label: dateRangeLine(start, end) },
          ],
      choices: [find],
      totals: [{ ...total, label: 'Totals' }],
      emptyText: 'No purchase bills for these choices.',
    };
  };

  return (
    <StockVariantScreen
      title="Purchase Due Dates"
      help={HELP}
      prefix="due-dates"
      search={search}
      patch={patch}
      fields={
        <>
          <SelectField
            label="Report"
            fieldWidth="12rem"
            data-autofocus={at ? undefined : ''}
            value={mode}
            options={purchaseDueDateModes}
            onValueChange={value => void patch({ mode: value, sel: [], at: '' })}
          />
          {isByDate ? (
            // The date may lie after the year: what is bought in its last weeks falls due then.
            <Field label="Due on" htmlFor="due-dates-on" width="10rem">
              <DateInput
                id="due-dates-on"
                required
                when="near"
                className={fieldInputClass}
                data-enter-advance=""
                value={end}
                onChange={({ target }) => target.value && setDueDate(target.value)}
              />
            </Field>
          ) : (
            <>
              <AccountPicker
                id="due-dates-account"
                value={account}
                options={suppliers.options}
                loading={suppliers.loading}
                onSelect={({ value }) => void patch({ account: value, sel: [], at: '' })}
              />
              <PeriodFields prefix="due-dates" period={period} patch={patch} />
            </>
          )}
        </>
      }
      findPlaceholder="Bill no., supplier…"
      things="bills"
      pinned={isByDate ? 4 : 0}
      table={table}
      view={view}
      sortKeys={purchaseDueDateSortKeys}
      onOpen={open}
      openLabel="Open bill"
      jumpText={({ text }) => (isByDate ? text.supplier : text.invoice) ?? ''}
      jumpLabel={isByDate ? 'Jump to supplier' : 'Jump to bill'}
      unchosen={!isChosen && 'No supplier chosen'}
      emptyText={emptyText(isByDate, isChosen)}
      status={
        <>
          <span>{counted(view.lines.length, 'bill')}</span>
          <span>Total Purchases {formatFixedAmount(view.totals.amount ?? 0)}</span>
        </>
      }
      prints={printed => [paper(printed)]}
      {...state}
      loading={isChosen && state.loading}
      error={suppliers.error ?? state.error}
    />
  );
}

/**
 * The first test can be met in supplier wise only, because date wise counts as chosen from the
 * start.
 */
function emptyText(isByDate: boolean, isChosen: boolean): string {
  if (!isChosen) return 'Choose the supplier.';
  return isByDate
    ? 'No purchase bills fall due on this date.'
    : 'No purchase bills received from this supplier in the period.';
}

const HELP = (
  <>
    <p>
      Purchase bills with their due dates and credit days. Supplier wise lists one supplier's bills received
      in the period; Date wise lists every bill that falls due on the date.
    </p>
    <p>
      Click a column title to sort. F2 marks bills and F10 then prints only them; F8 marks all. Enter opens
      the bill.
    </p>
  </>
);
