import { runAtOnce } from '@zarvo/values/steps';
import { expect, test } from 'vitest';
import { gridColumns, paperColumns } from '~/kit/report/list-columns';
import { printedReports } from '~/kit/report/list-prints';
import { plainView } from '~/kit/report/report-view';
import { sampleRegisterRow } from '../testing/register-row';
import { billRateLines, buildCheckListRows } from './check-list';
import { registerColumns } from './columns';
import { buildInvoiceRegister, invoiceRegisterTitle, newEntryRouteOfType, type RegisterRow } from './model';
import { checkListPaper, registerPaper } from './print';
import { type InvoiceRegisterSearch, invoiceSortKeys, parseInvoiceRegisterSearch } from './route';

const row = sampleRegisterRow;
const ids = (rows: readonly RegisterRow[]) => rows.map(({ id }) => id).join(' ');
const registerOf = (rows: RegisterRow[], { book, mode, category, sort, q }: InvoiceRegisterSearch) =>
  runAtOnce(buildInvoiceRegister(rows, { book, mode, category, sort, q }));
const listed = (rows: RegisterRow[], search: Record<string, unknown> = {}) => {
  const parsed = parseInvoiceRegisterSearch(search);
  return registerOf(rows, parsed);
};

test('an address gives only choices that the register knows', () => {
  const search = parseInvoiceRegisterSearch({
    invoice_types: ' sin, x,PR ',
    start_date: '2026-4-1',
    end_date: '2026-04-30',
    mode: 'cheque',
    list: 'gst',
    q: 104,
    hide: ['net', 'place', 'colour'],
    sort: 'party,colour',
  });
  expect(search).toMatchObject({ invoice_types: 'SIN,PR', end_date: '2026-04-30', mode: '', list: 'gst' });
  expect(search).toMatchObject({ start_date: undefined, q: '104', hide: ['place'], sort: 'party' });
  expect(parseInvoiceRegisterSearch({ sort: 'colour' }).sort).toBe('-date,-number');
});

test.each([
  ['', 'All Bills', undefined],
  ['SIN,PR', 'G S T Outward', '/transactions/invoice-outward/new'],
  ['CNR', 'Credit note received', '/transactions/notes/new'],
  ['PIN,OSL', 'Purchase, Other sale', '/transactions/invoice-inward/new'],
  ['OSL', 'Other sale', undefined],
])('a list of "%s" is titled %s', (types, title, entry) => {
  expect(invoiceRegisterTitle(types)).toBe(title);
  expect(newEntryRouteOfType(types)?.to).toBe(entry);
});

test('a new note is of the kind listed', () => {
  expect(newEntryRouteOfType('CNR,CNI')?.search).toEqual({ type: 'CNR' });
});

test('bills of one day and number stand by their place in the series, turned round with the sort', () => {
  const rows = [
    row({ id: 'a', series_number: 1 }),
    row({ id: 'b', series_number: 2 }),
    row({ id: 'c', number: 'A10', party: '', net: 90 }),
    row({ id: 'd', number: 'A2', party: 'Anand', net: 500 }),
  ];
  expect(ids(listed(rows).rows)).toBe('c d b a');
  expect(ids(listed(rows, { sort: 'number' }).rows)).toBe('a b d c');
  expect(ids(listed(rows, { sort: '-party' }).rows)).toBe('b a d c');
  expect(ids(listed(rows, { sort: 'party' }).rows)).toBe('d a b c');
  expect(ids(listed(rows, { sort: '-net' }).rows)).toBe('d b a c');
});

test('the list shows, totals and offers what its bills have', () => {
  const rows = [
    row({ id: 'a', categories: ['SEEDS', 'UREA'], net: 0.1 }),
    row({ id: 'b', book: 'Counter', mode: 'cash', net: 0.2, gstin: '37ABCDE1234F1Z5' }),
    row({ id: 'c', invoice_type: 'SR', party: 'Sita', received: '2026-04-12', book_reference: 'PSR-1' }),
  ];
  const ravi = listed(rows, { q: 'trad guntur' });
  expect(ids(ravi.rows)).toBe('b a');
  expect(ravi.totals.net).toBe(0.3);
  expect([ravi.books, ravi.categories]).toEqual([
    ['Counter', 'Sales'],
    ['SEEDS', 'UREA'],
  ]);
  expect([ravi.filled.type, ravi.filled.igst]).toEqual([
    { listed: true, found: false },
    { listed: false, found: false },
  ]);
  expect(ids(listed(rows, { category: 'UREA' }).rows)).toBe('a');
  expect(ids(listed(rows, { q: 'psr-1' }).rows)).toBe('c');
  expect(ids(listed(rows, { book: 'Sales', mode: 'cash' }).rows)).toBe('');

  const shown = (hidden: { hide: string[]; show: string[] }) =>
    gridColumns(registerColumns(ravi, false), { ...hidden, filled: ravi.filled }, [], ravi.rows, {
      totals: {},
      totalLabel: '',
    }).map(({ key }) => key);
  // Find takes no column from the screen.
  const always = ['number', 'date', 'received', 'type', 'party'];
  expect(shown({ hide: ['place'], show: [] })).toEqual([
    ...always,
    'mode',
    'category',
    'taxable',
    'cgst',
    'sgst',
    'net',
  ]);
  expect(shown({ hide: [], show: ['gstin'] })).toContain('gstin');
  const printed = paperColumns(
    registerColumns(ravi, false),
    { hide: [], filled: ravi.filled },
    ravi.rows,
  ).map(({ key }) => key);
  expect(printed).not.toContain('received');
  expect(printed).toContain('mode');
});

const rate = (percent: number, taxable: number) => {
  const half = (taxable * percent) / 200;
  return { rate: percent, gross: taxable, discount: 0, taxable, cgst: half, sgst: half, igst: 0 };
};

test('what the rates of a bill don’t explain stands once, with its largest taxable value', () => {
  const bill = row({ rates: [rate(18, 100), rate(5, 200)], net: 330 });
  expect(billRateLines(bill).map(line => [line.rate, line.others, line.value])).toEqual([
    [5, 2, 212],
    [18, 0, 118],
  ]);
  expect(billRateLines(row({ net: 117.5 }))).toMatchObject([{ rate: null, others: -0.5, value: 117.5 }]);
});

test('the check list goes by the day a bill was received, and its summary by rate', () => {
  const bills = [
    row({ id: 'late', number: '9', received: '2026-04-12', rates: [rate(18, 100)] }),
    row({ id: 'plain', number: '10', date: '2026-04-12' }),
    row({ id: 'early', number: '11', date: '2026-04-11', rates: [rate(18, 50)], net: 59 }),
  ];
  const texts = (summary: boolean) =>
    buildCheckListRows(bills, summary).map(line =>
      line.heading ? `${line.day} ${line.value}` : `${line.number} ${line.rate} ${line.value}`.trim(),
    );
  expect(texts(false)).toEqual(['2026-04-11 59', '11 18 59', '2026-04-12 236', '9 18 118', '10 null 118']);
  expect(texts(true)).toEqual(['2026-04-11 59', '18 59', '2026-04-12 236', 'null 118', '18 118']);
});

test('paper carries the marked bills, their sums and the choices in force', () => {
  const rows = [row({ id: 'a' }), row({ id: 'b', net: 50 }), row({ id: 'c', party: 'Sita' })];
  const search = parseInvoiceRegisterSearch({ invoice_types: 'SIN', q: 'ravi', sel: ['a', 'c'] });
  const summary = registerOf(rows, search);
  const print = (choices: InvoiceRegisterSearch) => {
    const [paper] = printedReports(
      {
        title: 'Sales',
        things: 'bills',
        table: registerColumns(summary, false),
        view: plainView(summary.rows, summary.totals),
        search: choices,
        sortKeys: invoiceSortKeys,
        hasHeadings: true,
        emptyText: '',
      },
      printed => [
        choices.list ? checkListPaper(printed, choices, rows) : registerPaper(printed, choices, false),
      ],
    );
    if (!paper) throw new Error('Nothing was printed.');
    return paper;
  };
  const plain = print(search);
  expect([plain.title, plain.choices?.filter(Boolean)]).toEqual([
    'SALES - CHECK LIST',
    ['Find : ravi', 'Marked bills only'],
  ]);
  expect(plain.totals).toMatchObject([{ label: 'Total · 1 bill', values: { net: '118.00' } }]);
  const byRate = print({ ...search, list: 'gst', sel: [] });
  expect(byRate.title).toBe('SALES - CHECK LIST (GST %)');
  expect(byRate.totals).toMatchObject([{ label: 'Grand Total · 2 bills', values: { value: '168.00' } }]);
});
