/*
 * Describes a register of daily trade that takes two shapes, by type. Sales are grouped by day and
 * then by product, with cash and credit sums noted on the day; the other types are grouped by
 * party, with batch and dates. `read` fetches the period in parts and hands them to `tradeLines`,
 * and the figures that makes feed the column sums from which `dayNote` writes its text.
 */
import { getDailyTrade } from '@zarvo/native-contract/books/reports/lines/stock-transactions';
import { formatDate } from '@zarvo/values/format';
import { formatFixedAmount } from '~/kit/figures/formats';
import type { AskedPeriod } from '~/kit/report/ask-in-parts';
import type { ColumnTable } from '~/kit/report/list-columns';
import type { ReportGroup } from '~/kit/report/report-view';
import { booksQuery } from '~/runtime/books/call-books';
import { formatBillLineMoney } from '../line-formats';
import { askNamedParts } from '../named-parts';
import type { StockTransactionReportConfig } from './config';
import { compareBlankLast, type StockTransactionLine } from './model';
import { type StockTransactionSearch, saleAraChoices, saleAraFormats } from './search';
import { tradeLines } from './trade-lines';
import {
  amountColumn,
  codeColumn,
  dateColumn,
  labelColumn,
  partyColumn,
  quantityColumn,
} from './transaction-columns';

const saleAraPrintTitles = {
  SIN: 'SALE ARA',
  PIN: 'PURCHASE ARA',
  SR: 'SALES RETURNS ARA',
  PR: 'PURCHASE RETURNS ARA',
} as const;

/**
 * The view stays in the search when the type changes, so the type is checked as well: PIN with
 * "specialist" still asks for the standard format.
 */
const isSpecialist = ({ type, view }: StockTransactionSearch) => type === 'SIN' && view === 'specialist';

/** The note on what a day sold for cash and on credit. */
function dayNote({ level, figures }: ReportGroup): string {
  // Level 0 is the day; the product groups inside it get no note.
  if (level) return '';
  const { cashTaxable = 0, cashGst = 0, creditTaxable = 0, creditGst = 0 } = figures;
  const part = (name: string, taxable: number, gst: number) =>
    `${name} ${formatFixedAmount(taxable)} GST ${formatFixedAmount(gst)}`;
  // The cash part is left out when nothing was sold for cash, while the credit part stands even at
  // zero.
  const cash = cashTaxable ? part('Ca.Sales', cashTaxable, cashGst) : '';
  return [cash, part('Cr.Sales', creditTaxable, creditGst)].filter(Boolean).join(' · ');
}

/**
 * The four sums on the item column belong to no column of their own. They are there so that a
 * day's group has the figures `dayNote` reads; without them its note would show zeros.
 */
const saleAraSalesColumns: ColumnTable<StockTransactionLine> = {
  item: {
    ...labelColumn('Product', 'Product Name', dayNote),
    sums: Object.fromEntries(
      ['cashTaxable', 'cashGst', 'creditTaxable', 'creditGst'].map(key => [
        key,
        (line: StockTransactionLine) => line.figures[key] ?? 0,
      ]),
    ),
  },
  reference: codeColumn('Bill', 'Inv.No', '9rem'),
  party: partyColumn('Customer', '14rem'),
  quantity: quantityColumn('Qty', { phone: undefined }),
  price: amountColumn('Price', {
    width: '6.5rem',
    format: formatBillLineMoney,
    summed: 'groups',
    // A group's price is its amount over its quantity, not a mean of prices: 10 units for 100 and
    // 20 for 500 give 600 / 30 = 20, where the mean of 10 and 25 would be 17.5. A quantity of 0
    // gives NaN rather than a division by zero.
    ofSums: ({ amount = 0, quantity = 0 }) => (quantity ? amount / quantity : Number.NaN),
  }),
  amount: amountColumn('Amount', { phone: 'main' }),
};

const saleAraOtherColumns: ColumnTable<StockTransactionLine> = {
  reference: codeColumn('Bill', 'Inv.No.', '10rem'),
  date: { ...dateColumn() },
  item: labelColumn(
    'Product',
    'Product Name',
    () => '',
    line => line.name,
  ),
  batch: codeColumn('Batch', 'Batch No.', '7rem'),
  manufactured: {
    ...codeColumn('Mfg.', 'Mfg.Dt', '6.5rem'),
    // The date is formatted for showing here, while the line keeps the text as it came.
    text: line => formatDate(line.text.manufactured),
  },
  expiry: { ...codeColumn('Expiry', 'Exp.Dt', '6.5rem'), text: line => formatDate(line.text.expiry) },
  quantity: quantityColumn('Qty'),
};

/**
 * Parties sort by name, and lines without one go last, so their "(No party)" group ends the list.
 */
const byParty = compareBlankLast(({ text }) => text.party ?? '');

export const saleAraConfig: StockTransactionReportConfig = {
  title: 'Sale Ara',
  help: "The register of each day: every product sold with its bills, quantity, price and amount, and the day's cash and credit sales with their GST. Purchases and returns stand by party, with batch and dates.",
  choices: saleAraChoices,
  read: (search, query) => async asking => {
    const chosen = {
      invoice_type: search.type,
      format: isSpecialist(search) ? ('specialist' as const) : ('standard' as const),
    };
    // The part is spread after the query, so its dates replace those of the whole period.
    const ask = (part: AskedPeriod) => booksQuery(getDailyTrade, { query: { ...query, ...part, ...chosen } });
    const { names, parts } = await askNamedParts(query, ask, asking);
    return tradeLines(names, parts);
  },
  // Sales alone are listed by day, so the first days can be shown before the rest arrives. Lines
  // sorted by party would shift as later days came in.
  comesByDate: ({ type }) => type === 'SIN',
  printTitle: ({ type }) => saleAraPrintTitles[type],
  printLines: search => (isSpecialist(search) ? ['Invoice category format'] : []),
  category: true,
  company: true,
  views: { label: 'Sales format', options: saleAraFormats, when: ({ type }) => type === 'SIN' },
  saleBills: true,
  table: ({ type }) => (type === 'SIN' ? saleAraSalesColumns : saleAraOtherColumns),
  levels: ({ type }) =>
    type === 'SIN'
      ? [
          { key: ({ text }) => text.date ?? '', label: ({ text }) => formatDate(text.date) },
          { key: line => line.item || line.name, label: line => line.name },
        ]
      : [{ key: ({ text }) => text.party ?? '', label: ({ text }) => text.party || '(No party)' }],
  // Groups come in the order of their first lines. Sales keep the order `tradeLines` gave them, by
  // day; the other types must be sorted by party for their groups to be.
  order: ({ type }) => (type === 'SIN' ? undefined : byParty),
  groupNote: (group, { type }) => (type === 'SIN' ? dayNote(group) : ''),
};
