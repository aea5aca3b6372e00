/*
 * Shows what customers bought of one company, as a list of customers or of their bills. The
 * choices live in the route's search; company, period and bill filters shape the query, while
 * customers, details, find and sort work on the rows already loaded. Opening a customer changes
 * the search to that customer's bills, and opening a bill leaves the list. Counts and sums in the
 * status line come from the view, so they follow find and the chosen customers.
 */
import { useNavigate } from '@tanstack/react-router';
import {
  type CompanyTurnoverRow,
  getCompanyTurnover,
} from '@zarvo/native-contract/books/reports/analytics/company-turnover';
import { counted } from '@zarvo/values/format';
import { useMemo } from 'react';
import { Checkbox } from '~/kit/fields/checkbox';
import { formatReportAmount } from '~/kit/figures/formats';
import { SaleBillFields } from '~/kit/filters/sale-bill-fields';
import { saleBillFilterParams } from '~/kit/filters/sale-bill-filters';
import { rowsInParts } from '~/kit/report/ask-in-parts';
import { stateWithChoice, useReportAnswer } from '~/kit/report/report-answer';
import { PeriodFields, useReportPeriod } from '~/kit/report/report-period';
import { useSearchPatch } from '~/kit/report/report-search';
import { isGroupRow, type ReportRow } from '~/kit/report/report-view';
import { StockVariantScreen } from '~/kit/report/stock-variant-screen';
import { NamesSelect } from '~/reports/stock/stock-fields';
import { booksQuery } from '~/runtime/books/call-books';
import { useOpenBill } from '~/runtime/navigation/open-bill';
import { ManufacturerSelect, useManufacturers } from '../manufacturer-select';
import { companyTurnoverColumns, companyTurnoverPaper, NO_SALES } from './columns';
import { buildCompanyTurnoverView } from './model';
import {
  companyTurnoverFigureKeys,
  companyTurnoverOptionalColumns,
  companyTurnoverSortKeys,
  parseCompanyTurnoverSearch,
  AppReportsAnalyticalReportsCompanyTurnoverRoute as Route,
} from './route';

/**
 * A constant, so that a render without an answer doesn't hand useMemo new rows.
 */
const NO_ROWS: CompanyTurnoverRow[] = [];

const customers = (count: number) => counted(count, 'customer');

export function Screen() {
  const search = Route.useSearch();
  const { mfr, party, details, q, sort, at } = search;
  const patch = useSearchPatch(parseCompanyTurnoverSearch);
  const navigate = useNavigate();
  const openBill = useOpenBill();
  const period = useReportPeriod(search, patch);
  const { start, end } = period;
  // Used twice below, in the key and in the query, so that answers to different choices are kept
  // apart. A filter put into the query alone would break that.
  const choice = { manufacturer: mfr, ...saleBillFilterParams(search) };
  const manufacturers = useManufacturers();
  // The period is asked for in parts, and the dates of a part are joined with the same choice. The
  // answer is the array of rows itself.
  const { answer, state } = useReportAnswer(
    rowsInParts([getCompanyTurnover.path, choice], { start_date: start, end_date: end }, part =>
      booksQuery(getCompanyTurnover, { query: { ...part, ...choice } }),
    ),
    Boolean(start && end && mfr),
  );
  const rows = (mfr && answer) || NO_ROWS;
  // Kept between renders because the view depends on it: a new table each time would rebuild the
  // view too.
  const table = useMemo(() => companyTurnoverColumns(details), [details]);
  const view = useMemo(
    () => buildCompanyTurnoverView(rows, { party, details, q, sort }, table),
    [rows, party, details, q, sort, table],
  );
  const { totals, parties } = view;
  const count = customers(countCustomers(view.rows));

  // Headings don't open. With details a line is a bill, and one without an invoice id does
  // nothing. Without details it is a customer, whose line id is the party key that the search
  // takes.
  const open = (row: ReportRow) => {
    if (isGroupRow(row)) return;
    if (details) {
      if (row.hidden?.invoice) openBill(row.hidden.invoice);
    } else {
      // Marks and position belong to the lines being left, and a sort by name or place has no use
      // among bills, so these are cleared. Company, period and filters stay.
      const ofCustomer = { party: [row.id], details: true, sel: [], sort: '', at: '' };
      void navigate({ to: '.', search: { ...search, ...ofCustomer } });
    }
  };

  // A new company also clears the chosen customers, whose keys come from the former company's
  // list. Switching details clears the sort, since the two forms have different sort keys. The
  // names printed are found by matching the chosen keys against the parties, so a key that isn't
  // among them prints no name.
  return (
    <StockVariantScreen
      title="Company Wise Turnover"
      help={<Help />}
      prefix="cmpturn"
      search={search}
      patch={patch}
      fields={
        <>
          <ManufacturerSelect
            id="cmpturn-company"
            manufacturers={manufacturers}
            autoFocus={!at}
            value={mfr}
            onChange={value => void patch({ mfr: value, party: [], sel: [], at: '' })}
          />
          <PeriodFields prefix="cmpturn" period={period} patch={patch} />
          <SaleBillFields
            prefix="cmpturn"
            search={search}
            payment={false}
            onChange={change => void patch({ ...change, sel: [], at: '' })}
          />
          <NamesSelect
            label="Customer"
            options={parties}
            value={party}
            loading={mfr !== '' && state.loading}
            onChange={value => void patch({ party: value })}
          />
          <Checkbox
            id="cmpturn-details"
            label="Details"
            checked={details}
            onCheckedChange={value => void patch({ details: value, sel: [], sort: '', at: '' })}
          />
        </>
      }
      findPlaceholder="Customer, place, bill…"
      things={details ? 'bills' : 'customers'}
      table={table}
      view={view}
      sortKeys={details ? companyTurnoverFigureKeys : companyTurnoverSortKeys}
      hideable={companyTurnoverOptionalColumns}
      {...stateWithChoice(state, mfr, manufacturers)}
      unchosen={!mfr && 'No company chosen'}
      emptyText={mfr ? NO_SALES : 'Choose a company.'}
      totalLabel={`Total · ${count}`}
      status={
        <>
          <span>{count}</span>
          <span>Sales {formatReportAmount(totals.sale)}</span>
          <span>Returns {formatReportAmount(totals.ret)}</span>
          <span>
            <b>Net {formatReportAmount(totals.net)}</b>
          </span>
        </>
      }
      onOpen={open}
      openLabel={details ? 'Open bill' : 'Bills'}
      jumpsToGroups
      prints={printed => [
        companyTurnoverPaper(printed, search, {
          chosen: parties.flatMap(({ value, label }) => (party.includes(value) ? label : [])),
          count: customers(countCustomers(printed.rows)),
        }),
      ]}
    />
  );
}

/** How many customers there are: with details each has a heading, without them a line. */
function countCustomers(rows: readonly ReportRow[]): number {
  // Without headings the first count is 0 and the lines are counted instead. Two headings over
  // three bills give 2, two customer lines give 2, and an empty list gives 0.
  return rows.filter(isGroupRow).length || rows.length;
}

/**
 * What is said of customers left out rests on customersOf, and what Enter does rests on open in
 * Screen. A change there needs this text changed as well.
 */
function Help() {
  return (
    <>
      <p>
        What each customer bought of one company on credit, less what came back. A bill counts with its lines
        of that company, with GST, and with all its charges. Details lists the bills under their customers.
      </p>
      <p>
        Customers whose sales and returns cancel out are left out. Enter on a customer lists its bills, and on
        a bill opens it. F2 marks lines; F10 then prints only the marked ones.
      </p>
    </>
  );
}
