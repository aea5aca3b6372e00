/*
 * Checks how lines become a sorted, grouped and summed view, and what of that view reaches paper.
 * Four sample lines go through `buildVariantView`; the result is compared directly, cut down to
 * marked lines by `markedView`, or handed to `printedReports`. The helpers at the end turn rows
 * into short strings, so that order and counts can be compared at once. The sample is shared, so a
 * changed figure or text there shifts the expected orders and sums of several tests.
 */
import { expect, test } from 'vitest';
import { sumColumns } from './column-sums';
import { type ColumnTable, figureColumn, gridColumns, textColumn } from './list-columns';
import { printedReports } from './list-prints';
import { markedView, type ReportLine, reportLineMatcher } from './report-view';
import { buildVariantView, type VariantViewOptions } from './variant-view';

/**
 * The sample holds the awkward cases: a name in lower case, 10 against 2 within names, a blank
 * maker and expiry, two equal quantities, and fractions that binary numbers can't hold exactly.
 */
const lines: ReportLine[] = [
  line('urea10', 'Urea 10', { maker: 'Zuari', expiry: '05/03/2026', hsn: '31021000' }, 5, 100),
  line('urea2', 'Urea 2', { maker: '', expiry: '', hsn: '12099190' }, 5, 20),
  line('dap', 'dap', { maker: 'Coromandel', expiry: '31/12/2025', hsn: '31052000' }, 0.1, 300),
  line('potash', 'Potash', { maker: 'Zuari', expiry: '01/01/2027', hsn: '31042000' }, 0.2, 1),
];
const table: ColumnTable<ReportLine> = {
  item: textColumn('Item', '', { fill: true, text: line => line.name }),
  maker: textColumn('Maker', ''),
  expiry: textColumn('Expiry', ''),
  hsn: textColumn('HSN', ''),
  qty: figureColumn('Qty', String),
  value: figureColumn('Value', String, { summed: false }),
};
const common = { sortKeys: ['item', 'maker', 'expiry', 'hsn', 'qty', 'value'], table };

// An unknown key such as `colour` leaves the given order. Names compare without regard to case and
// with their numbers as numbers, so Urea 2 comes before Urea 10. Equal quantities of 5 fall to the
// next key, where value 20 precedes 100. Blank texts stay last in both directions. Expiry sorts as
// a date with the day first: as plain text, 01/01/2027 would lead.
test.each([
  ['', 'urea10 urea2 dap potash'],
  ['colour', 'urea10 urea2 dap potash'],
  ['item', 'dap potash urea2 urea10'],
  ['-qty,value', 'urea2 urea10 potash dap'],
  ['maker', 'dap urea10 potash urea2'],
  ['-maker', 'urea10 potash dap urea2'],
  ['expiry', 'dap urea10 potash urea2'],
  ['hsn', 'urea2 urea10 potash dap'],
])('sorted by %j the lines are %s', (sort, ids) => {
  expect(ids.split(' ')).toEqual(view({ sort }).lines.map(row => row.id));
});

test('the report’s own order decides where the sort does not', () => {
  // Both ureas have quantity 5, so the fallback decides: it puts the greater id first, and as text
  // `urea2` is greater than `urea10`.
  const options = { sort: 'qty', fallback: (a: ReportLine, b: ReportLine) => (b.id < a.id ? -1 : 1) };
  expect(view(options).lines.map(row => row.id)).toEqual(['dap', 'potash', 'urea2', 'urea10']);
});

const byMaker = {
  of: (row: ReportLine) => row.text.maker ?? '',
  label: (value: string) => value || '(None)',
};

test('groups stand by label with the blank one last, or by their summed figure when the sort begins with it', () => {
  const grouped = view({ sort: '-item', group: byMaker });
  expect(shown(grouped)).toEqual(['Coromandel 1', 'dap', 'Zuari 2', 'urea10', 'potash', '(None) 1', 'urea2']);
  // By quantity the groups have 5.2, 5 and 0.1, so the blank group takes its place by figure and
  // isn't last here.
  expect(shown(view({ sort: '-qty', group: byMaker, summary: true }))).toEqual([
    'Zuari 2',
    '(None) 1',
    'Coromandel 1',
  ]);
  // Value is missing from the totals because its column has `summed: false`.
  expect(grouped.totals).toEqual({ qty: 10.3 });
  expect(grouped.rows[2]).toMatchObject({ id: 'group:Zuari', figures: { qty: 5.2 } });
});

test('the table alone says what is summed, for all lines and for marked ones, and what sorts as a number', () => {
  const columns: ColumnTable<ReportLine> = {
    maker: textColumn('Maker', '', { rank: line => line.name.length }),
    value: figureColumn('Value', String),
    price: figureColumn('Price', String, {
      // Price is worked out for each line: 4 for urea2, 5 for potash, 20 for urea10 and 3000 for
      // dap. Sorted as text, 20 would come before 4.
      figure: ({ figures: { value = 0, qty = 1 } }) => value / qty,
      sums: { pieces: line => line.figures.qty ?? 0 },
      // A total price can't be the sum of prices, so it is made from the summed value and pieces.
      ofSums: ({ value = 0, pieces = 1 }) => value / pieces,
    }),
  };
  const sorted = (sort: string) => view({ sort, sortKeys: ['maker', 'price'], table: columns });
  // The rank is the length of the name: 3 for dap, 6 for Urea 2 and Potash, which keep their given
  // order, and 7 for Urea 10.
  expect(sorted('maker').lines.map(row => row.id)).toEqual(['dap', 'urea2', 'potash', 'urea10']);
  expect(sorted('price').lines.map(row => row.id)).toEqual(['urea2', 'potash', 'urea10', 'dap']);
  const all = sorted('');
  // `toEqual` wants exactly 10.3, while plain addition of 5, 5, 0.1 and 0.2 in this order gives
  // 10.299999999999999.
  expect(all.totals).toEqual({ value: 421, pieces: 10.3 });
  expect(markedView(all, new Set(['urea2']), some => sumColumns(columns, some)).totals).toEqual({
    value: 20,
    pieces: 5,
  });
  const { price } = Object.fromEntries(
    gridColumns(columns, { hide: [] }, [], all.rows, {
      totals: { value: 20, pieces: 5 },
      totalLabel: '',
    }).map(({ key, total }) => [key, total]),
  );
  // The total is 20 / 5, written by the column's own format.
  expect(price).toBe('4');
});

test('a summary still lists every line beside its group rows', () => {
  const summary = view({ group: byMaker, summary: true });
  // `count` follows the three groups that are shown, not the four lines behind them.
  expect([summary.count, summary.rows.length, summary.lines.length]).toEqual([3, 3, 4]);
});

test('marked lines keep their group, with the count and figures of the marked ones', () => {
  const grouped = view({ group: byMaker });
  // The id `gone` belongs to no line and is passed over.
  const kept = marked(grouped, new Set(['potash', 'urea2', 'gone']));
  expect(shown(kept)).toEqual(['Zuari 1', 'potash', '(None) 1', 'urea2']);
  expect(kept).toMatchObject({ marked: true, count: 2, totals: { qty: 5.2 } });
  // Marking must leave the whole view as it was: its Zuari group still counts two lines.
  expect(grouped.rows[2]).toMatchObject({ count: 2 });
  // When no marked id is found, the whole view comes back instead of an empty one.
  expect(marked(grouped, new Set(['gone']))).toMatchObject({ marked: false, count: 4 });
  const summary = view({ group: byMaker, summary: true });
  // A summary shows no lines that could be marked, so it stays whole.
  expect(marked(summary, new Set(['potash']))).toMatchObject({ marked: false, count: 3 });
});

test('groups within groups keep the order of the lines, and only those with a marked line', () => {
  const byQuantity = { of: (row: ReportLine) => String(row.figures.qty), label: (value: string) => value };
  const grouped = view({ sort: '-item', group: { ...byMaker, within: byQuantity } });
  // Inner groups stand by their own label: 0.2 comes before 5 in Zuari, although `-item` alone
  // would put urea10 before potash.
  expect(shown(grouped)).toEqual([
    ...['Coromandel 1', '0.1 1', 'dap'],
    ...['Zuari 2', '0.2 1', 'potash', '5 1', 'urea10'],
    ...['(None) 1', '5 1', 'urea2'],
  ]);
  expect(grouped.rows.map(row => ('level' in row ? row.level : row.id))).toContain(1);
  // The inner group 5 occurs under two makers, so its id must differ between them.
  expect(new Set(grouped.rows.map(row => row.id)).size).toBe(grouped.rows.length);
  const kept = marked(grouped, new Set(['urea10']));
  expect(shown(kept)).toEqual(['Zuari 1', '5 1', 'urea10']);
  expect(kept.rows[0]).toMatchObject({ figures: { qty: 5 } });
});

test('Find looks at a line’s name and all its texts', () => {
  const found = (find: string) => lines.filter(reportLineMatcher(find)).map(row => row.id);
  expect([found('zuari'), found('dap'), found('')]).toEqual([
    ['urea10', 'potash'],
    ['dap'],
    lines.map(row => row.id),
  ]);
});

const printable = {
  title: 'Stock',
  things: 'items',
  table: {},
  search: { q: '', sort: '', hide: [], sel: [] },
  sortKeys: [],
  hasHeadings: false,
  foldable: true,
  emptyText: '',
};

test('paper says that nothing holds what was sought, and that these are similar', () => {
  const choicesOf = (q: string) => {
    const found = buildVariantView(lines.filter(reportLineMatcher(q)), { ...common, sort: '' });
    const search = { ...printable.search, q };
    return printedReports({ ...printable, view: found, search }, () => [{}])[0]?.choices;
  };
  // No line contains `zri`, but the matcher still lets similar ones through, and paper has to say
  // so.
  expect([choicesOf('zuari'), choicesOf('zri')]).toEqual([
    ['Find : zuari'],
    ['Find : zri (not found: these are similar)'],
  ]);
});

test('paper tells how many of its lines add nothing to the values', () => {
  const unvalued = {
    count: 2,
    // Counts line by line, for when only marked lines are printed: dap and urea2 give 1, urea2
    // alone gives 0 and thus no sentence.
    countOf: ({ id }: { id: string }) => Number(id === 'dap' || id === 'potash'),
    ...{ line: 'line', lacks: 'price', sums: 'the value' },
  };
  const choicesOf = (sel: string[]) => {
    const search = { ...printable.search, sel };
    return printedReports({ ...printable, view: view({}), search, unvalued }, () => [{}])[0]?.choices;
  };
  expect([choicesOf([]), choicesOf(['dap', 'urea2']), choicesOf(['urea2'])]).toEqual([
    ['2 lines without a price are left out of the value'],
    ['Marked items only', '1 line without a price is left out of the value'],
    ['Marked items only'],
  ]);
});

test('paper leaves out what stands in a folded group, and marked lines never', () => {
  const printed = (sel: string[]) => {
    const search = { ...printable.search, sel, fold: ['group:Zuari'] };
    let rows: readonly string[] = [];
    // The callback is used only to catch the rows meant for paper; it returns no papers.
    printedReports({ ...printable, view: view({ group: byMaker }), search }, list => {
      rows = shown({ rows: [...list.shown] });
      return [];
    });
    return rows;
  };
  // The folded heading still counts both of its lines. With potash marked the fold is ignored, and
  // the heading counts the marked line alone.
  expect([printed([]), printed(['potash'])]).toEqual([
    ['Coromandel 1', 'dap', 'Zuari 2', '(None) 1', 'urea2'],
    ['Zuari 1', 'potash'],
  ]);
});

function marked(all: ReturnType<typeof view>, ids: ReadonlySet<string>) {
  return markedView(all, ids, some => sumColumns(table, some));
}

function view(options: Partial<VariantViewOptions>) {
  // The options come last, so that a test can replace the sort, the keys or the table.
  return buildVariantView(lines, { ...common, sort: '', ...options });
}

function shown({ rows }: Pick<ReturnType<typeof view>, 'rows'>): string[] {
  return rows.map(row => (row.kind === 'group' ? `${row.label} ${row.count}` : row.id));
}

function line(
  id: string,
  name: string,
  text: Record<string, string>,
  qty: number,
  value: number,
): ReportLine {
  return { kind: 'line', id, item: id, name, text, figures: { qty, value } };
}
