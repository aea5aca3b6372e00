/*
 * Checks the closing stock's model, its search parsers and its paper without rendering a screen.
 * Lines are made by the same functions that turn the books' rows into lines, and most go on
 * through a parsed search into the view or the notes. The cases centre on what still counts: which
 * lines a filter drops, which units add no value, and what the notes say of them.
 */
import { expect, test } from 'vitest';
import { closingStockColumns, closingStockPaper } from './columns';
import {
  buildClosingStockView,
  chosenLines,
  closingStockLineFromRow,
  closingStockLineFromValuation,
  closingStockNotes,
} from './model';
import { parseClosingStockSearch, parseClosingStockValuationSearch } from './search';

/**
 * Rate and layers are fixed and have no bearing on `value`, so each case can pick its quantity and
 * value freely.
 */
const line = (name: string, quantity: number, value: number, company = '', category = 'Seeds') =>
  closingStockLineFromRow({
    item_id: name,
    item_name: name,
    company_name: company,
    category_name: category,
    gst_rate: 5,
    closing_stock: quantity,
    rate: 10,
    value,
    unknown_quantity: 0,
    ...{ unbilled: 0, sold_unbilled: 0, gone_unbilled: 0 },
    cost_layers: '4 × 10.00',
  });
/**
 * Acephate has neither quantity nor value, and Boron is below zero without a value: both are
 * missing from the default list.
 */
const lines = [
  line('Acephate', 0, 0, 'Agro', 'Pesticides'),
  line('Boron', -5, 0),
  line('Neem', 4, 40.1, 'Zuari'),
  line('Urea', 9, 0.2, 'Agro'),
];

const table = closingStockColumns([]);

// Asking for zero balances brings back Boron, while Acephate stays out by its category. The search
// looks at the manufacturer but not at the cost layers, so "10.00" finds nothing though each line
// has it in its layers.
test.each([
  [{}, 'Neem Urea', 40.3],
  [{ sort: '-quantity' }, 'Urea Neem', 40.3],
  [{ zero: 'true', categories: ['Seeds'] }, 'Boron Neem Urea', 40.3],
  [{ mfr: 'Agro' }, 'Urea', 0.2],
  [{ q: 'zuari' }, 'Neem', 40.1],
  [{ q: '10.00' }, '', 0],
])('with %j it lists %s', (search, names, value) => {
  const view = buildClosingStockView(lines, parseClosingStockSearch({ ...search }), table);
  expect(view.lines.map(({ name }) => name).join(' ')).toBe(names);
  // An exact match on purpose: plain addition of 40.1 and 0.2 gives 40.300000000000004, so the
  // total has to be rounded to pass.
  expect(view.totals.value).toBe(value);
});

test('the layers of a valuation stand without their brackets', () => {
  const valued = {
    item_id: 'a',
    item_name: 'A',
    category: '',
    quantity_on_hand: 1,
    cost_rate: 2,
    valuation: 2,
    ...{ unpriced: 0, unbilled: 0, sold_unbilled: 0, gone_unbilled: 0 },
  };
  // The books send the layers in brackets here, unlike the rows of the statement above.
  const { text } = closingStockLineFromValuation({ ...valued, cost_layers: '[1 × 2.00]' });
  expect(text.layers).toBe('1 × 2.00');
});

test('what went or was sold without a bill still counts where none of it is left', () => {
  const all = parseClosingStockSearch({});
  // No quantity but a value of 120: the line must stay in the default list and bring the total to
  // 40.1 + 0.2 + 120 = 160.3.
  const went = line('Urea', 0, 120);
  expect(buildClosingStockView([...lines, went], all, table).totals.value).toBe(160.3);
  // Replaces the figures as a whole. With quantity and value at 0 the view drops the line, yet
  // `chosenLines` keeps it, so its 10 units still reach the notes.
  const sold = { ...line('Zinc', 0, 0), figures: { quantity: 0, value: 0, sold_unbilled: 10 } };
  expect(buildClosingStockView([sold], all, table).lines).toEqual([]);
  expect(closingStockNotes(chosenLines([sold], all))).toEqual([
    '10 units were sold before their bill came: their cost is still missing',
  ]);
});

test('screen and paper name the units that the value leaves out or still has, and why', () => {
  const valued = {
    item_id: 'a',
    item_name: 'A',
    category: '',
    quantity_on_hand: 125,
    cost_rate: 0,
    valuation: 0,
  };
  // Each figure has a number of its own, so a note that read the wrong one would show; the 1 also
  // checks the singular.
  const missing = { cost_layers: '[]', unpriced: 100, unbilled: 24, sold_unbilled: 1, gone_unbilled: 4 };
  expect(closingStockNotes([closingStockLineFromValuation({ ...valued, ...missing })])).toEqual([
    '100 units have no price yet and add nothing',
    '24 units came without their bill and add nothing until then',
    '1 unit was sold before its bill came: its cost is still missing',
    '4 units went out without a bill and still count',
  ]);
  const unknown = { ...line('Neem', 4, 0), figures: { quantity: 4, unknown: 2.5 } };
  expect(closingStockNotes([unknown])).toEqual(['2.5 units have no recorded cost and add nothing']);
});

test('both addresses know the tax by either name, and a rate counts once it reads as one', () => {
  expect(parseClosingStockSearch({ tax_mode: 'exclusive', gst: 2.5 })).toMatchObject({
    tax: 'exclusive',
    gst: '2.5',
  });
  // A rate that is unfinished or has a sign after it is read as no rate, so half-typed text
  // doesn't filter.
  expect(['5.', '5%', '', '12'].map(gst => parseClosingStockSearch({ gst }).gst)).toEqual(['', '', '', '12']);
  // Given both names for the day, this parser takes `as_on_date`. It drops the rate, which it has
  // no use for.
  const valuation = parseClosingStockValuationSearch({
    as_on_date: '2025-06-01',
    as_on: '2025-07-01',
    gst: 5,
  });
  expect(valuation).toMatchObject({ as_on_date: '2025-06-01', tax_mode: 'inclusive' });
  expect(valuation).not.toHaveProperty('gst');
});

test('paper of several categories names them among the choices', () => {
  const printed = { marked: '', find: '', total: { label: '', values: { value: '40.30' } } };
  // Returns the title, the number of head lines and whether the categories are among the choices.
  // One category goes into the title; two take away the category line, hence 1 line instead of 2.
  const paper = (...categories: string[]) => {
    const search = parseClosingStockSearch({ categories });
    const about = {
      day: '2025-06-01',
      tax: 'inclusive',
      company: new Map(),
      report: 'Normal',
      notes: [],
    } as const;
    const { title, lines, choices } = closingStockPaper(printed, { ...about, search });
    return [title, lines?.length, choices?.includes('Categories : Seeds, Tools')];
  };
  expect(paper()).toEqual(['CLOSING STOCK STATEMENT', 2, false]);
  expect(paper('Seeds')).toEqual(['SEEDS CLOSING STOCK STATEMENT', 2, false]);
  expect(paper('Seeds', 'Tools')).toEqual(['CLOSING STOCK STATEMENT', 1, true]);
});
