/*
 * Sets up the report of purchases by supplier or sales by customer, as a summary or with each
 * bill. `read` gathers the period's bills in parts and gives parties of one name different labels;
 * `levels` then groups the lines by party key and `order` sorts them by those labels. The columns
 * and titles follow the choice between purchases and sales.
 */
import { listedRecords } from '@zarvo/native-contract/books/columns';
import { getDealerBills } from '@zarvo/native-contract/books/reports/lines/stock-transactions';
import { withChanges } from '@zarvo/values/with-changes';
import { formatReportQuantity } from '~/kit/figures/formats';
import { askInParts } from '~/kit/report/ask-in-parts';
import { figureColumn } from '~/kit/report/list-columns';
import type { ReportGroup } from '~/kit/report/report-view';
import { booksQuery } from '~/runtime/books/call-books';
import { partyNames } from '../party-names';
import type { StockTransactionReportConfig } from './config';
import { compareBlankLast, type StockTransactionLine, stockTransactionLines } from './model';
import { dealerChoices, dealerViews } from './search';
import { amountColumn, codeColumn, dateColumn, labelColumn } from './transaction-columns';

const byParty = compareBlankLast(({ text }) => text.party ?? '');
const byDate = compareBlankLast(({ text }) => text.date ?? '');
/**
 * Serves both the party column and the note of a group; a party without a number gets no text at
 * all.
 */
const gstNote = ({ note }: ReportGroup) => (note ? `GST. NO.: ${note}` : '');

/** The lines with parties of one name told apart: each party has a group of its own, by its label. */
function withNamesakes(lines: readonly StockTransactionLine[]): StockTransactionLine[] {
  // The place is passed only for a line with an account. A bill made out to a name alone passes a
  // blank one, so it can't be told apart by place.
  const parties = lines.map(({ accountId, partyKey, text: { party = '', area = '' } }) => ({
    partyKey,
    party,
    accountPlace: accountId && area,
  }));
  const names = partyNames(parties);
  // Only the party's text is replaced; the other texts of the line are spread over unchanged.
  return lines.map(line =>
    withChanges(line, { text: { ...line.text, party: names.get(line.partyKey) ?? '' } }),
  );
}

export const dealerConfig: StockTransactionReportConfig = {
  title: 'Dealer wise Purchases / Sales',
  help: "Purchases from each supplier, or sales to each customer, for the period: the summary gives each party's GST number and bill value, the detailed view lists its bills. F2 marks parties or bills to print alone.",
  choices: dealerChoices,
  read:
    ({ type }, query) =>
    async asking => {
      const invoice_type = type === 'SIN' ? 'SIN' : 'PIN';
      // `part` is spread after `query`, so whatever it sets, such as a shorter run of dates, takes
      // the place of the same field for the whole period.
      const parts = await askInParts(query, part =>
        booksQuery(getDealerBills, { query: { ...query, ...part, invoice_type } }).queryFn(asking),
      );
      // The parts are joined before names are told apart. Two parties of one name may have their
      // bills in different parts, and a label must be the same in all of them.
      const lines = stockTransactionLines(parts.flatMap(({ data }) => listedRecords(data)));
      return withNamesakes(lines);
    },
  printTitle: ({ type }) => (type === 'PIN' ? 'PARTY WISE PURCHASES' : 'PARTY WISE SALES'),
  category: false,
  views: { label: 'View', options: dealerViews },
  saleBills: true,
  table: ({ type, view }) => {
    const [party, value] = type === 'PIN' ? ['Supplier', 'Purchase Value'] : ['Customer', 'Sales Value'];
    // In the summary a row stands for a party, so it has a count of bills and a tax number; the
    // detailed view has a bill number and date instead.
    if (view === 'summary') {
      return {
        party: labelColumn(party, `${party} Name`, gstNote, line => line.name),
        gstin: codeColumn('GST no.', 'GST. NO.', '11rem'),
        count: figureColumn('Bills', formatReportQuantity, { width: '4.5rem' }),
        amount: amountColumn(value, { width: '9rem', phone: 'main' }),
      };
    }
    return {
      party: labelColumn(`${party} details`, `${party} Details`, gstNote),
      reference: codeColumn('Bill', 'Inv.No.', '10rem'),
      date: dateColumn('Bill date', 'Inv.Date'),
      amount: amountColumn('Amount', { width: '9rem', phone: 'main' }),
    };
  },
  levels: () => [
    {
      // Grouped by key and not by label, so lines are never joined merely because their labels are
      // alike.
      key: line => line.partyKey,
      // Bills without a party's name are headed "Cash".
      label: line => line.text.party || 'Cash',
      note: line => line.text.gstin ?? '',
    },
  ],
  summary: ({ view }) => view === 'summary',
  // Sorting by label keeps a party's bills together, as namesakes have different labels by now.
  // Within a party the bills run by date, and lines with no party come last.
  order: () => (a, b) => byParty(a, b) || byDate(a, b),
  groupNote: gstNote,
};
