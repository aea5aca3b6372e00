/*
 * Checks the models of several stock reports with small hand-made rows. The searches mostly go
 * through each report's own parser, so the defaults for absent choices are tested along with the
 * models. The cases centre on what is easy to break: which rows are listed, their order, the point
 * at which tonnes are rounded, and what a missing weight does to a total. The item map is shared
 * by the department, fertiliser and seed tests.
 */
import type { FertilizerRegisterRow } from '@zarvo/native-contract/books/reports/stock/fertilizer-register';
import type { FertilizerStockRow } from '@zarvo/native-contract/books/reports/stock/inspected-stock';
import type { SeedStockItem } from '@zarvo/native-contract/books/reports/stock/seed-stock';
import type { StockRow } from '@zarvo/native-contract/books/reports/stock/stock-row';
import { expect, test } from 'vitest';
import { isGroupRow } from '~/kit/report/report-view';
import { departmentStockColumns } from './department-stock/columns';
import { buildDepartmentStock } from './department-stock/model';
import { parseDepartmentStockSearch } from './department-stock/route';
import { fertilizerRegisterTable } from './fertilizer-register/columns';
import { buildFertilizerRegister, fertilizerDeclaration } from './fertilizer-register/model';
import { parseFertilizerRegisterSearch } from './fertilizer-register/route';
import { fertilizerStockColumns } from './fertilizer-stock/columns';
import { buildFertilizerStock } from './fertilizer-stock/model';
import { parseFertilizerStockSearch } from './fertilizer-stock/route';
import { formXDefaults, formXInForce } from './form-x/model';
import { seedStockColumns } from './seed-stock/columns';
import { buildSeedStockLines } from './seed-stock/model';
import { parseSeedStockSearch } from './seed-stock/route';

/**
 * All three items are in category c1. Item a converts at 0.5, while b and c have a factor of 0,
 * which stands for no known pack size.
 */
const info = new Map(
  ['a', 'b', 'c'].map(id => [id, { category: 'c1', quantity_conversion_factor: id === 'a' ? 0.5 : 0 }]),
);

test('the department’s statement keeps its order by packing, and a summary only what is in stock', () => {
  // Everything is zero unless given, so each row below shows just the figures that matter to it.
  const row = (item_id: string, packing_label: string, figures: Partial<StockRow>): StockRow => ({
    ...{ item_id, item_name: `Neem ${packing_label}`, product_name: ' Neem ', packing_label },
    ...{ company_name: '', technical_name: '', packing_factor: 1, register_page: '' },
    ...{ opening_stock: 0, purchases: 0, sales_returns: 0, inward: 0, total: 0, sales: 0 },
    ...{ purchase_returns: 0, leakage: 0, outward: 0, closing_stock: 0, ...figures },
  });
  // Item a has stock without movement, b has movement but no stock left, and c has neither.
  const rows = [
    row('a', '500 ML', { closing_stock: 4, opening_stock: 4 }),
    row('b', '1 L', { purchases: 5, sales: 5 }),
    row('c', '2 L', {}),
  ];
  const ids = (search: object) =>
    buildDepartmentStock(rows, info, parseDepartmentStockSearch({ ...search }), departmentStockColumns(false))
      .lines.map(line => line.id)
      .join('');
  // Without choices c falls out, and 1 L comes before 500 ML although the rows arrive the other
  // way round. The summary drops b too, as its closing stock is 0. With zero balances all three
  // are back, and 500 ML stands last: its volume would have put it first.
  expect([ids({}), ids({ summary: true }), ids({ summary: true, zero: true })]).toEqual(['ba', 'a', 'bca']);
  // The items are all in c1, so another category leaves nothing.
  expect(ids({ category: 'other' })).toBe('');
});

test('fertilisers add up for a technical name as the tonnes are printed', () => {
  // One unit is received unless overridden, and closing is always the opening plus 1. The factor
  // of 50.01 makes 0.01 units weigh 0.0005001 tonnes, right at the edge of rounding.
  const row = (item_id: string, technical_name: string, standing_opening: number): FertilizerStockRow => ({
    ...{ item_id, item_name: item_id, company_name: '', technical_name, packing_factor: 50.01 },
    ...{ standing_opening, before_inward: 0, inward: 1, total_receipts: 1 },
    ...{ before_outward: 0, outward: 0, total_issues: 0, closing_stock: standing_opening + 1 },
  });
  // Item c opens at -1 and closes at 0 with total_receipts set to 0, so it counts as a zero
  // balance. If it were listed, it would pull the opening of Urea below zero.
  const rows = [row('a', 'Urea', 0.01), row('b', '', 0.01), { ...row('c', 'Urea', -1), total_receipts: 0 }];
  const view = (search: object) =>
    buildFertilizerStock(
      rows,
      info,
      parseFertilizerStockSearch({ category: 'c1', ...search }),
      fertilizerStockColumns(false, ''),
    );
  // Item b has no technical name and goes under '* UNDEFINED GROUP', whose asterisk sorts before
  // letters.
  expect(view({}).lines.map(line => line.id)).toEqual(['b', 'a']);
  // What hasn't moved since the year began is still there.
  const lying = { ...row('c', 'DAP', 9), total_receipts: 0 };
  // This search names no category, and the item of c1 is still listed: an empty category doesn't
  // filter.
  const all = parseFertilizerStockSearch({});
  expect(buildFertilizerStock([lying], info, all, fertilizerStockColumns(false, '')).lines).toHaveLength(1);
  // The label for nameless items works as a choice like a real technical name.
  expect(view({ tech: ['* UNDEFINED GROUP'] }).lines.map(line => line.id)).toEqual(['b']);
  const tonnes = view({ view: 'technical' });
  // For both groups 0.01 × 50.01 / 1000 is 0.0005001, which becomes 0.0005 at six decimals and
  // 0.001 at three.
  expect(tonnes.rows.map(group => isGroupRow(group) && [group.label, group.figures.yearOpening])).toEqual([
    ['* UNDEFINED GROUP', 0.001],
    ['Urea', 0.001],
  ]);
  // The exact sum would round to 0.001. The total adds the printed 0.001 and 0.001 instead.
  expect(tonnes.totals.yearOpening).toBe(0.002);
});

test('a fertiliser without a weight has no tonnes, and the total has none either', () => {
  // Leakage lowers the closing stock, so 20 bags with a leakage of 3 close at 17.
  const row = (item_id: string, pack_weight_kg: number, leakage = 0): FertilizerRegisterRow => ({
    ...{ item_id, item_name: item_id, product_name: '', packing_label: '', pack_weight_kg },
    ...{ opening_stock: 20, purchase_quantity: 0, sale_quantity: 0, sale_return_quantity: 0 },
    ...{ purchase_return_quantity: 0, leakage, closing_stock: 20 - leakage },
  });
  const rows = [row('Urea', 50, 3), row('Sack', 0)];
  const view = (search: object) =>
    buildFertilizerRegister(rows, parseFertilizerRegisterSearch({ ...search }), fertilizerRegisterTable);
  // Sack has no weight, so the tonnes of the total become NaN instead of a sum that leaves it out.
  // The bags still add up to 40, and leakage appears as a negative adjustment.
  expect(view({}).totals).toMatchObject({
    opening: 40,
    opening_mt: Number.NaN,
    missingWeight: 1,
    adjustment: -3,
  });
  // With Sack filtered out the total has tonnes again: 20 × 50 kg is 1 tonne, and 17 × 50 kg is
  // 0.85.
  expect(view({ products: 'Urea' }).totals).toMatchObject({ opening_mt: 1, closing_mt: 0.85 });
  // Bottles of half a litre: an inspector adds up 0.031 and 0.031.
  const bottles = [row('Nano Urea', 0.5), row('Nano DAP', 0.5)];
  const all = parseFertilizerRegisterSearch({});
  const tonnesOf = (opening_stock: number) =>
    buildFertilizerRegister(
      bottles.map(line => ({ ...line, opening_stock })),
      all,
      fertilizerRegisterTable,
    ).totals.opening_mt;
  // 61 half-kilogram packs are 0.0305 tonnes, rounded to 0.031 for each line and so 0.062 in all,
  // not 0.061. Minus 7 packs are -0.0035, which rounds away from zero to -0.004 and totals -0.008.
  expect([tonnesOf(61), tonnesOf(-7)]).toEqual([0.062, -0.008]);
  // The weight is part of the label where there is one, and the options follow the order of the
  // rows.
  expect(view({}).options).toEqual([
    { value: 'Urea', label: 'Urea - 50 kg' },
    { value: 'Sack', label: 'Sack' },
  ]);
  // Urea has an adjustment, so the column has something among the listed rows, but the find text
  // leaves Sack, which has none.
  expect(view({ q: 'sack' }).filled?.adjustment).toEqual({ listed: true, found: false });
  // Blank choices bring out the defaults: a fixed addressee, and the owner from the company's
  // particulars without the spaces around it.
  const { to, proprietor } = fertilizerDeclaration(
    parseFertilizerRegisterSearch({}),
    new Map([['owner', ' Rao ']]),
  );
  expect([to, proprietor]).toEqual(['The Agriculture Officer, Department of Agriculture', 'Rao']);
});

test('seed lots stay apart, and only stocks are converted', () => {
  // Both lots of item a arrive on the same day with equal figures, so their invoice number is what
  // tells them apart.
  const received = { date: '2025-06-01', packets: 4, grams: 2000, kilograms: 2, inward: 4 };
  const item = (item_id: string, entries: SeedStockItem['entries']): SeedStockItem => ({
    ...{ item_id, item_name: item_id, product_name: '', technical_name: 'Cotton', account_name: 'Nuziveedu' },
    ...{ packing: '', opening: 1, entries },
  });
  // The first lot names its own account, and the second leaves that to the item.
  const rows = [
    item('a', [
      { ...received, invoice_number: 'P-1', account_name: 'Nuziveedu, Agro' },
      { ...received, invoice_number: 'P-2' },
    ]),
    item('b', [{ date: '2025-06-02', outward: 1 }]),
  ];
  // An item without a technical name gets no line; its name is reported in unnamed.
  const nameless = { ...item('c', []), item_name: 'Okra 50g', technical_name: '' };
  const search = parseSeedStockSearch({ units: 'converted' });
  const { lines, totals, unnamed } = buildSeedStockLines(
    [...rows, nameless],
    info,
    search,
    seedStockColumns('converted'),
  );
  expect(unnamed).toEqual(['Okra 50g']);
  // Each item begins with an opening line, whose id ends at the colon. A second lot on one date
  // gets ':2', which keeps ids unique. Item a runs from 1 × 0.5 = 0.5 by 4 × 0.5 = 2 for each lot
  // to 2.5 and 4.5. Item b has a factor of 0, so its stocks are 0 throughout.
  expect(lines.map(({ id, text, figures }) => [id, text.supplier, text.reference, figures.closing])).toEqual([
    ['a:', 'Nuziveedu', '', 0.5],
    ['a:2025-06-01', 'Nuziveedu, Agro', 'P-1', 2.5],
    ['a:2025-06-01:2', 'Nuziveedu', 'P-2', 4.5],
    ['b:', 'Nuziveedu', '', 0],
    ['b:2025-06-02', 'Nuziveedu', '', 0],
  ]);
  // Packets, grams and kilograms are added as received: 4 + 4, 2000 + 2000 and 2 + 2. Inward is a
  // stock figure and is converted, so 8 packets give 4, and the one packet that b issued gives 0.
  expect(totals).toEqual({ packets: 8, grams: 4000, kgs: 4, inward: 4, outward: 0 });
});

test('Form X takes the company’s premises, or its address where there are none', () => {
  const company = new Map([
    ['owner', 'Rao'],
    ['address_1', 'Main Road '],
    ['place', 'Tenali'],
  ]);
  const usual = formXDefaults(company);
  // The address is trimmed, and the absent address_2 leaves no stray comma. The form's own place
  // isn't recorded, so the general one serves.
  expect(usual).toEqual({ owner: 'Rao', parent: '', address: 'Main Road, Tenali', place: 'Tenali' });
  // A recorded form address replaces the joined one as a whole, even though the address parts are
  // still there.
  expect(formXDefaults(new Map([...company, ['form_x_address', 'Shop 4']])).address).toBe('Shop 4');
  // Only the typed field changes; the three blanks keep the company's values.
  expect(formXInForce({ owner: '', parent: 'Devi', address: '', place: '' }, usual)).toEqual({
    ...usual,
    parent: 'Devi',
  });
});
