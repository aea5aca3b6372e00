/*
 * Checks that a company-wise paper accounts for stock that left without being sold. Two rows are
 * run through the real search parser, columns, model and notes, and then through the paper. The
 * figures are chosen so that the visible columns don't add up by exactly the amounts the notes
 * must name.
 */
import type { CumulativeStockRow } from '@zarvo/native-contract/books/reports/stock/cumulative-stock';
import { expect, test } from 'vitest';
import { unsoldNotes } from '../damage-note';
import { techStockColumns, techStockPaper } from './columns';
import { buildTechStockStatement } from './model';
import { parseTechStockSearch } from './route';

test('the paper of the companies tells what went otherwise than to customers, since no column has it', () => {
  // Starts each item at 100 in stock with 20 sold, 15 to dealers and 5 for cash; the overrides
  // come last and replace those figures.
  const row = (item_id: string, company_name: string, figures: Partial<CumulativeStockRow>) => ({
    ...{ item_id, item_name: item_id, product_name: '', company_name, technical_name: '', packing_label: '' },
    ...{
      packing_factor: 1,
      register_page: '',
      opening_stock: 100,
      purchases: 0,
      sales_returns: 0,
      inward: 0,
    },
    ...{ total: 100, sales: 20, purchase_returns: 0, leakage: 0, outward: 20, closing_stock: 80 },
    ...{ dealer_sales: 15, cash_sales: 5, cumulative_sales: 20, ...figures },
  });
  // Rogor closes at 100 - 20 - 12 = 68 and Neem Gold at 100 - 20 - 3 = 77.
  const rows = [
    row('Rogor', 'Corax', { purchase_returns: 12, outward: 32, closing_stock: 68 }),
    row('Neem Gold', 'Delta', { leakage: 3, outward: 23, closing_stock: 77 }),
  ];
  const search = parseTechStockSearch({ view: 'company' });
  const view = buildTechStockStatement(rows, new Map(), search, techStockColumns('company'));
  const { opening = 0, inward = 0, dealer = 0, cash = 0, closing = 0 } = view.totals;
  // The totals give 200 + 0 - 30 - 10 - 145 = 15, which is the 12 returned and the 3 damaged.
  expect(opening + inward - dealer - cash - closing).toBe(12 + 3);

  const notes = unsoldNotes(view.lines);
  const printed = { marked: '', find: '', total: { label: 'Total', values: {} } };
  const paper = techStockPaper(printed, { search, category: '', company: new Map(), groups: 2, notes });
  expect(paper.totals?.map(({ label }) => label)).toEqual([
    'Total · 2 companies',
    'Returned to suppliers in this period: 12',
    'Damage in this period: 3',
  ]);
});
