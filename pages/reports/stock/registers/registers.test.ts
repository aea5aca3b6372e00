/*
 * Checks the stock registers from search choices to paper with three small items and no running
 * books. Raw choices go through `parseStockRegisterSearch`, and `buildStockRegister` turns the
 * fixture rows and the columns of a configuration into a view. `paper` then sends that view
 * through `printedReports` and `registerPaper`. The assertions cover order and filtering, running
 * stock, printed totals and statutory headings. The expected figures follow from the fixture rows,
 * so a change there shifts several tests at once.
 */
import type {
  RegisterItem as ItemInBooks,
  RegisterEntry,
} from '@zarvo/native-contract/books/reports/stock/stock-registers';
import { expect, test } from 'vitest';
import { printedReports } from '~/kit/report/list-prints';
import { registerColumns, registerPaper } from './columns';
import {
  appendixBConfig,
  formNConfig,
  retailStockRegisterConfig,
  stockRegisterConfig,
} from './configurations';
import { buildStockRegister, RegisterDay, type RegisterItem } from './model';
import { parseStockRegisterSearch } from './route';
import { appendixBItemHeading, formatMonthYear, registerTitleCase } from './statutory-texts';

/**
 * The name also serves as the id, so the tests can compare listed ids with plain names. `more` is
 * spread last and overrides the defaults before it. The default register page is 7, which tells a
 * page taken from the item apart from an automatic number.
 */
function item(
  name: string,
  opening_stock: number,
  more: Partial<ItemInBooks> = {},
  entries: RegisterEntry[] = [],
): ItemInBooks {
  return {
    ...{ item_id: name, item_name: name, company_name: '', technical_name: '', register_page: '7' },
    ...{ cib_registration_number: 'cir-1', cib_registration_date: '2015-03-01' },
    ...{ manufacturer_name: 'Bharat', manufacturer_short_name: 'bcs' },
    ...{ opening_stock, entries, ...more },
  };
}

/**
 * Acephate is the one item with movements: 10 + 2 = 12 come in on the first day and 5 + 1 + 0.5 =
 * 6.5 go out, then 25.5 go out on the second. Its stock thus runs 100, 105.5, 80. It has no
 * company and Sack has no technical name, which gives the grouping and the technical filter their
 * edge cases.
 */
const rows = [
  item('Acephate', 100, { technical_name: 'acephate 75' }, [
    {
      ...{ date: '2025-06-01', purchases: 10, sales_returns: 2, sales: 5, purchase_returns: 1, leakage: 0.5 },
      ...{ party_name: 'Agro', reference: 'INV-7', document_date: '2025-05-30' },
    },
    { date: '2025-06-02', sales: 25.5 },
  ]),
  item('Neem', 3, { company_name: 'Zuari', technical_name: 'Azadirachtin' }),
  item('Sack', 4, { company_name: 'Agro' }),
];
const view = (search: object, config = formNConfig) =>
  buildStockRegister(rows, parseStockRegisterSearch({ ...search }), registerColumns(config));

// An item without a company comes last, under "(No manufacturer)". The technical choice drops
// Sack, whose technical name is empty. "zuari" stands in Neem's company name alone, so that case
// shows that the search looks beyond item names and ignores case.
test.each([
  [{}, 'Acephate Neem Sack'],
  [{ technical: true }, 'Acephate Neem'],
  [{ order: 'company' }, '[Agro] Sack [Zuari] Neem [(No manufacturer)] Acephate'],
  [{ q: 'zuari' }, 'Neem'],
])('with %j it lists %s', (search, heads) => {
  // Labels get square brackets to tell them from item ids in the joined string. Group rows without
  // a label and the lines of single days add nothing to it.
  const shown = view(search).rows.flatMap(row => {
    if (row.kind === 'group') return 'label' in row ? [`[${row.label}]`] : [];
    return row.kind === 'item' ? [row.id] : [];
  });
  expect(shown.join(' ')).toBe(heads);
});

test('an item opens with its first line and closes with its last, and only movements add up', () => {
  const { rows: listed } = view({});
  // The item's own row spans the whole period: 100 + 12 = 112 in total, less 6.5 + 25.5 = 32,
  // leaves 80.
  expect(listed[0]).toMatchObject({
    figures: { opening: 100, inward: 12, total: 112, outward: 32, closing: 80 },
  });
  // The first `RegisterDay` is passed over; the two after it are the days with movements. The
  // second must open with the 105.5 that the first closed with.
  const [, day, last] = listed.filter(row => row instanceof RegisterDay);
  expect(day?.figures).toMatchObject({ opening: 100, inward: 12, outward: 6.5, closing: 105.5 });
  expect(last?.figures).toMatchObject({ opening: 105.5, closing: 80 });
  expect([day?.text('manufacturer'), day?.text('reference')]).toEqual(['bcs', 'INV-7 - 30-05-2025']);
  // Opening is 100 + 3 + 4 = 107 and closing 80 + 3 + 4 = 87. Adding the opening of each day as
  // well would count Acephate's stock more than once.
  expect(view({}).totals).toMatchObject({ opening: 107, closing: 87, outward: 32 });
});

const NOTE = 'Stock that is in neither pool is not counted here: Urea (1 unit).';

function paper(
  config: typeof formNConfig,
  search: object,
  category = '',
  company = new Map<string, string>(),
) {
  // The paper needs the parsed choices as well as the view, so both are made from the same
  // `search`; otherwise the printed marks and page numbers could differ from the listed rows.
  const parsed = parseStockRegisterSearch({ ...search });
  const shown = view(search, config);
  const [model] = printedReports(
    {
      ...{ title: config.title, things: 'items', view: shown, search: parsed, sortKeys: [] },
      ...{ table: registerColumns(config), hasHeadings: true, emptyText: '' },
    },
    printed => [registerPaper(printed, { config, search: parsed, category, company, notes: [NOTE] })],
  );
  // Destructuring an empty list gives undefined, so this stops with a clear message and narrows
  // the type for the callers.
  if (!model) throw new Error('Nothing is printed.');
  return model;
}

test('on paper each item closes with what came and went, and marked items are numbered anew', () => {
  const { rows: printed, columns, groupLabel, totals } = paper(formNConfig, { sel: ['Acephate'] });
  const last = printed.at(-1);
  expect(groupLabel?.(last)).toBe('Total');
  // On the closing row of an item just what came in (12) and went out (32) has a value; the other
  // six columns stay empty.
  expect(columns.map(column => column.value(last))).toEqual(['', '', '12', '', '32', '', '', '']);
  expect(totals?.[0]?.values).toMatchObject({ inward: '12', outward: '32' });
  // The view does have a closing total, but the printed total leaves it out and keeps the
  // movements.
  expect(totals?.[0]?.values).not.toHaveProperty('closing');
  expect(totals?.at(-1)).toEqual({ label: NOTE, values: {} });

  const appendix = paper(appendixBConfig, { sel: ['Neem'], pages: 'numbered', pageEach: true });
  // Neem is second in the full list and has register page 7, yet prints as page 1: automatic
  // numbers count the printed items, not the listed ones.
  expect(appendix.groupLabel?.(appendix.rows[0])).toMatch(
    /\[NEEM\]\n.*March - 2015\n.*BHARAT \[BCS\] {6}Page No : 1$/,
  );
  const hidden = paper(formNConfig, { hide: ['party'] });
  // With the party column hidden, one filling column must remain to take up the spare width, and
  // it has an empty title.
  expect(hidden.columns.filter(column => column.fill).map(column => column.title)).toEqual(['']);
});

test('a register stands under the heading that its goods need', () => {
  // Both licences hold the same number, one of them with spaces around it. The heading must show
  // it once, as F1.
  const company = new Map([
    ['fertilizer_wholesale_license_number', 'F1'],
    ['fertilizer_retail_license_number', ' F1 '],
  ]);
  const heading = (config: typeof formNConfig, category: string) => {
    const { title, subtitles = [], lines = [] } = paper(config, {}, category, company);
    return [title, subtitles.length, lines.some(line => line.value === 'C.R. NO. : F1')];
  };
  expect(heading(formNConfig, 'BIO (LIQUID)/SOLID')).toEqual(['Bio (Liquid)/Solid Stock Register', 2, true]);
  expect(heading(stockRegisterConfig, 'Nutrients')).toEqual(['NUTRIENTS - STOCK REGISTER', 3, true]);
  expect(heading(stockRegisterConfig, 'Seeds')).toEqual(['SEEDS - STOCK REGISTER', 0, false]);
  expect(heading(retailStockRegisterConfig, 'Nutrients')).toEqual(['Nutrients Stock Register', 0, false]);
  expect(heading(retailStockRegisterConfig, 'Fertilisers')).toEqual(['Fertilisers Stock Register', 3, true]);
  expect(registerTitleCase('MICRO-NUTRIENTS')).toBe('Micro-Nutrients');
  expect([formatMonthYear('2024-04'), formatMonthYear('soon')]).toEqual(['April - 2024', 'soon']);
  // Sack has no technical name, so its bracketed name follows the colon directly. The position 3
  // has no effect here, because the page comes from the register.
  expect(appendixBItemHeading(view({}).lines[2] as RegisterItem, 3, { pages: 'register' })).toContain(
    ': [SACK]\n',
  );
});
