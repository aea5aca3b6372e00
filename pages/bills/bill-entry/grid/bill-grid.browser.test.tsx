/*
 * Drives the bill grid in a real browser, mostly by keys, and checks both the bill that results
 * and the cell that has the focus. Each test makes a sheet for one bill type, and the open helper
 * draws it with the shared items, focuses the first item cell and types the opening keys. Typing
 * goes to whatever has the focus, so the order of the keys is part of what is tested. The expected
 * figures rest on the prices, batches and case sizes of the items below, and changing one of those
 * changes several tests.
 */
import type { ReturnBillLine } from '@zarvo/native-contract/books/bills/bill-lookups';
import type { GodownStock } from '@zarvo/native-contract/books/stock-pools/stock-pools';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '~/app/page.css';
import { focusBillCell } from '~/entry/grid-cells';
import { startPageKeys } from '~/kit/keyboard/page-keys';
import { stockItem } from '~/stock/testing/stock-item';
import { accessibilityFaults } from '~/testing/accessibility';
import { goodsEntry } from '../../testing/goods-entry';
import { billSheet, GridPage, type GridPageProps } from '../../testing/grid-page';

// Started once for the whole module, before any test draws a page.
startPageKeys();

/**
 * The number is the id in capitals, so b1 is found as B1. The default expiry lies far ahead to
 * keep a batch in date unless a test says otherwise.
 */
const batch = (id: string, closing_stock: number, expiry_date = '2099-01-31') => ({
  id,
  number: id.toUpperCase(),
  manufacturing_date: '',
  expiry_date,
  opening_stock: 0,
  closing_stock,
});

/**
 * The items differ in what the grid asks for. Urea has no batches of its own here, neem has three
 * in date that hold 4 + 4 + 2 = 10 units and one long expired, and zinc comes in cases of 12 with
 * a GST rate of 7.5. Freight is there to be picked as a charge.
 */
const ITEMS = [
  stockItem({
    id: 'urea',
    name: 'Urea 45 kg',
    sku: 'U45',
    gst_rate: 5,
    sale_price: 105,
    quantity_on_hand: 30,
  }),
  stockItem({
    id: 'neem',
    name: 'Neem Oil 1 l',
    sku: 'N1',
    sale_price: 118,
    quantity_on_hand: 10,
    batches: [batch('b1', 4, '2098-01-31'), batch('b2', 4), batch('b3', 2), batch('old', 5, '2020-01-31')],
  }),
  stockItem({ id: 'zinc', name: 'Zinc 1 kg', sku: 'Z1', sale_price: 50, pieces_per_case: 12, gst_rate: 7.5 }),
  stockItem({ id: 'freight', name: 'Freight', sku: '', entry_type: 'ADDG' }),
];

const field = (name: string) => page.getByLabelText(name, { exact: true });
const focused = () => document.activeElement?.getAttribute('aria-label');

/**
 * Gives back the sheet's reader and not a snapshot, so a test calls bill() again after each step
 * to see the lines as they are then.
 */
async function open(props: Omit<GridPageProps, 'items'>, type = '') {
  await render(<GridPage items={ITEMS} {...props} />);
  const first = field('Item, line 1');
  first.element().focus();
  if (type) await userEvent.keyboard(type);
  return props.sheet.bill;
}

test('a sale is typed by keys alone, line after line', async () => {
  const bill = await open({ sheet: billSheet('SIN') }, 'urea{Enter}');
  expect(focused()).toBe('Units, line 1');
  await userEvent.keyboard('12{Enter}{Enter}10{Enter}{Enter}');
  expect(focused()).toBe('Item, line 2');
  await userEvent.keyboard('zin{Enter}2{Enter}');
  expect(focused()).toBe('Units, line 2');
  // Twelve units at 105 are 1260, and 10 percent off leaves 1134. Two cases of 12 give 24 units.
  // The third line is the blank one that waits for the next item.
  expect(bill().lines).toMatchObject([
    { product_id: 'urea', quantity: 12, discounts: [{ basis: 'percent', value: 10 }], net_amount: 1134 },
    { product_id: 'zinc', case_quantity: 2, quantity: 24 },
    { product_id: '' },
  ]);
  await expect.element(field('Cases, line 2')).toHaveValue('2');
  // On the blank line Enter opens the list of everything, and once that is left it does nothing.
  await userEvent.keyboard('{ArrowDown}{Enter}');
  await expect.element(page.getByRole('listbox')).toBeVisible();
  await userEvent.keyboard('{Escape}{Enter}{ArrowDown}');
  expect(focused()).toBe('Item, line 3');
});

test('ten units over batches of four, four and two are three picks', async () => {
  const bill = await open({ sheet: billSheet('SIN') }, 'neem{Enter}10{Enter}{Enter}{Enter}{Enter}');
  for (const line of [1, 2, 3]) {
    // The focus moves on after the pick has been drawn, so it is polled and not read at once.
    await expect.poll(focused).toBe(`Batch, line ${line}`);
    await expect.element(page.getByRole('listbox')).toBeVisible();
    // An emptied batch no longer stands first.
    await userEvent.keyboard('{ArrowDown}{Enter}');
  }
  // The picks take 4 of the 10 units, then 4 of the 6 that remain, then the last 2. The expired
  // batch of 5 is not used, and the blank line closes the list.
  expect(bill().lines.map(({ batch_number, quantity }) => [batch_number, quantity])).toEqual([
    ['B1', 4],
    ['B2', 4],
    ['B3', 2],
    ['', 0],
  ]);
  expect(focused()).toBe('Item, line 4');
});

test('arrows go along a column, and the focus stays with the next line when one is removed', async () => {
  // Down from the units of the last filled line reaches the item cell of the blank one, which is
  // why an item can be typed straight away. Enter then passes the cases of zinc to reach its
  // units.
  const bill = await open({ sheet: billSheet('SIN') }, 'urea{Enter}1{ArrowDown}zin{Enter}{Enter}3');
  await userEvent.keyboard('{ArrowUp}');
  expect(focused()).toBe('Units, line 1');
  await userEvent.keyboard('{Control>}{Delete}{/Control}');
  expect(focused()).toBe('Units, line 1');
  await expect.element(field('Units, line 1')).toHaveValue('3');
  await userEvent.keyboard('{Control>}{Delete}{/Control}');
  expect(focused()).toBe('Item, line 1');
  // The one blank line can't be removed, so the bill keeps a place to type in.
  await userEvent.keyboard('{Control>}{Delete}{/Control}');
  expect(bill().lines).toHaveLength(1);
});

test('a held key removes one line, and Ctrl+Z takes nothing out of the others', async () => {
  const bill = await open({ sheet: billSheet('SIN') }, 'urea{Enter}1{ArrowDown}zin{Enter}{Enter}3');
  // The lines hold 1, 3 and 5 units, and the focus is on the second. Delete goes down three times
  // without being let go, yet just the line with 3 may vanish. The two presses of z follow with
  // Control still held.
  await userEvent.keyboard('{ArrowDown}urea{Enter}5{ArrowUp}{Control>}{Delete>3/}zz{/Control}');
  expect(bill().lines.map(({ quantity }) => quantity)).toEqual([1, 5, 0]);
  expect(focused()).toBe('Units, line 2');
});

test('in a long bill keys reach every line, though only those near the view are drawn', async () => {
  const sheet = billSheet('SIN');
  const [urea] = ITEMS;
  for (let line = 1; urea && line <= 120; line += 1) sheet.pickItem(String(line), urea);
  await open({ sheet });
  expect(document.querySelectorAll('[data-line]').length).toBeLessThan(60);
  // The count covers the header, the 120 filled lines and the blank one, though far fewer rows are
  // in the page.
  await expect.element(page.getByRole('table')).toHaveAttribute('aria-rowcount', '122');

  // The focus stays where it was when the view moves away, and what is typed arrives.
  field('Units, line 1').element().focus();
  const view = page.getByRole('region', { name: 'Bill lines' }).element();
  view.scrollTop = 60 * 26;
  await expect.element(field('Units, line 65')).toBeVisible();
  await userEvent.keyboard('7{ArrowDown}8');
  expect(
    sheet
      .bill()
      .lines.map(({ quantity }) => quantity)
      .slice(0, 3),
  ).toEqual([7, 8, 0]);
  await userEvent.keyboard('{ArrowDown>70/}');
  expect(focused()).toBe('Units, line 72');
  await userEvent.keyboard('{ArrowUp>30/}');
  expect(focused()).toBe('Units, line 42');

  // A dialog or a check sends the focus to any line, and the last one is a step from what follows the grid.
  view.scrollTop = 0;
  await expect.element(field('Units, line 5')).toBeVisible();
  // The entries are evaluated in order, so the focus has to be there as soon as focusBillCell
  // returns.
  expect([focusBillCell('100', 'units'), focused()]).toEqual([true, 'Units, line 100']);
  await userEvent.keyboard('{Tab}');
  expect(focused()).toBe('Rate incl., line 100');
  field('Item, line 121').element().focus();
  await userEvent.keyboard('{Shift>}{Tab}{/Shift}');
  expect(focused()).toMatch(/, line 120$/);
});

test('in a narrow window a line shows its amount wherever it is scrolled to', async () => {
  // The page is shared with the tests that follow, so its size is kept and put back even when a
  // check fails.
  const { innerWidth, innerHeight } = window;
  await page.viewport(720, 600);
  try {
    await open({ sheet: billSheet('PIN', '37AAAPL1234C1ZT') }, 'urea{Enter}2');
    const box = page.getByRole('region', { name: 'Bill lines' }).element();
    const edges = (title: string) =>
      page.getByRole('columnheader', { name: title, exact: true }).element().getBoundingClientRect();
    // Without this the test could pass in a grid that has nothing to scroll.
    expect(box.scrollWidth).toBeGreaterThan(box.clientWidth);
    expect(edges('Taxable').right).toBeLessThanOrEqual(box.clientWidth + 1);
    // The browser cuts this down to the furthest position there is. At that end the amount has
    // left the right edge but must not slide under the item column; the pixel of slack is for
    // rounding.
    box.scrollLeft = box.scrollWidth;
    await expect.poll(() => edges('Taxable').left >= edges('Item').right - 1).toBe(true);
    expect(edges('Taxable').right).toBeLessThan(box.clientWidth);
  } finally {
    await page.viewport(innerWidth, innerHeight);
  }
});

test('a figure that is emptied gives the line back what it had without it', async () => {
  const bill = await open({ sheet: billSheet('SIN') }, 'zin{Enter}2{Enter}');
  await userEvent.fill(field('Cases, line 1'), '3');
  await userEvent.fill(field('Cases, line 1'), '0');
  // Three cases made 36 units. Clearing the cases keeps those units and makes them the basis,
  // where recomputing 0 times 12 would wipe the line.
  expect(bill().lines[0]).toMatchObject({ quantity: 36, conversion_basis: 'units' });
  await userEvent.fill(field('Gross, line 1'), '100');
  expect(bill().lines[0]).toMatchObject({ calculation_mode: 'line_total', net_amount: 100 });
  await userEvent.fill(field('Gross, line 1'), '');
  // Emptying the gross hands the amount back to quantity and rate; it doesn't leave a total of
  // zero in force.
  expect(bill().lines[0]).toMatchObject({ calculation_mode: 'quantity', entered_amount: 0 });
  await userEvent.fill(field('Units, line 1'), '');
  expect(bill().lines[0]?.quantity).toBe(0);
});

test('a purchase takes new batches and other GST rates', async () => {
  const bill = await open({ sheet: billSheet('PIN', '37ABCDE1234F1Z5') }, 'zin{Enter}{Enter}5');
  // The item's own 7.5 is listed in its place by size among the other rates.
  const rates = [...document.querySelectorAll('[data-cell=gst] option')].map(option => option.textContent);
  expect(rates).toEqual(['0', '5', '7.5', '12', '18', '28']);
  field('GST %, line 1').element().focus();
  await userEvent.keyboard('0');
  expect(bill().lines[0]).toMatchObject({ gst_rate: 0 });
  await userEvent.selectOptions(field('GST %, line 1'), '12');
  field('Batch, line 1').element().focus();
  await userEvent.keyboard('ab7{Enter}01022026{Enter}31/13/2027');
  await expect.element(field('Exp., line 1')).toHaveAttribute('aria-invalid', 'true');
  // The number is put in capitals and the bare digits become a date. Month 13 makes the expiry no
  // date at all, yet it stays as typed and is marked invalid, so nothing typed is lost.
  expect(bill().lines[0]).toMatchObject({
    gst_rate: 12,
    batch_number: 'AB7',
    manufactured: '01/02/2026',
    expiry: '31/13/2027',
  });

  // Free goods on a line of their own are of the same batch.
  field('Item, line 2').element().focus();
  await userEvent.keyboard('zin{Enter}');
  await expect.element(field('Batch, line 2')).toBeVisible();
  await userEvent.fill(field('Batch, line 2'), 'ab7');
  // The date is offered as a placeholder, which comes from the dates that the grid passes to the
  // row.
  await expect.element(field('Mfg., line 2')).toHaveAttribute('placeholder', '01/02/2026');
});

// Each pair is a bill type and the title of its rightmost column, so that one being inside the
// window means the others are too. The const assertion keeps the types as literals.
test.each([
  ['PIN', 'D.C.'],
  ['SR', 'Exp.'],
  ['PR', 'Exp.'],
] as const)('in a window of its first size all columns of a %s with GST are in sight', async (type, last) => {
  await page.viewport(1280, 800);
  await open({ sheet: billSheet(type, '37ABCDE1234F1Z5') });
  const header = page.getByRole('columnheader', { name: last }).element();
  await expect.poll(() => header.getBoundingClientRect().right).toBeLessThan(1280);
});

test('a charge keeps its amount when its GST rate changes', async () => {
  const sheet = billSheet('SIN');
  const bill = await open({ sheet });
  sheet.addCharge();
  await expect.element(page.getByLabelText('Charge, line 1')).toBeVisible();
  page.getByLabelText('Charge, line 1').element().focus();
  await userEvent.keyboard('fre{Enter}');
  await expect.element(field('Amount, line 1')).toHaveFocus();
  await userEvent.keyboard('118');
  await userEvent.selectOptions(field('GST %, line 1'), '5');
  // The amount typed includes the tax, so going to 5 percent alters the share of tax within 118
  // and not the 118.
  expect(bill().lines[0]).toMatchObject({ gst_rate: 5, included_unit_price: 118, net_amount: 118 });
});

/**
 * Urea's 10 and 20 add up to its 30 on hand, so nothing is left outside a godown. Zinc is in one
 * godown alone and needs no choice.
 */
const GODOWNS: GodownStock = {
  locations: [
    { id: 'g1', code: 'M', name: 'Main' },
    { id: 'g2', code: 'S', name: 'Shed' },
  ],
  balances: [
    { product: 'urea', location: 'g1', quantity: 10 },
    { product: 'urea', location: 'g2', quantity: 20 },
    { product: 'zinc', location: 'g1', quantity: 3 },
  ],
  last_inward: {},
  last_outward: {},
};

test('goods leave the only godown that has them, and from several one is chosen', async () => {
  const bill = await open({ sheet: billSheet('SIN'), godownStock: GODOWNS }, 'zin{Enter}{Enter}5');
  expect(bill().lines[0]?.stock_location).toBe('g1');
  // Five units against a stock of 3 bring a warning in the title, while the godown stays chosen.
  await expect.element(field('Godown, line 1')).toHaveAttribute('title', 'More than the 3 in this godown');
  await userEvent.keyboard('{ArrowDown}urea{Enter}');
  await expect.poll(focused).toBe('Godown, line 2');
  // The fullest godown comes first, and the rest without a godown is 30 - 10 - 20 = 0. Text
  // content joins the cells, hence no space before a figure.
  await expect.element(page.getByRole('listbox')).toHaveTextContent(/Shed20.*Main10.*No godown0/);
  await userEvent.keyboard('{ArrowDown}{Enter}');
  expect(bill().lines[1]?.stock_location).toBe('g2');
  expect(focused()).toBe('Units, line 2');
});

/**
 * Ten bought with 4 already returned leave 6 to give back. The billed rate of 85 is kept apart
 * from the unit price of 80, which is 94.40 with 18 percent tax.
 */
const bought = (key: string, batch_number: string): ReturnBillLine => ({
  key,
  product_id: 'neem',
  invoice_no: `P${key}`,
  invoice_date: '2026-05-01',
  batch: batch_number,
  batch_id: '',
  manufactured: '',
  expiry: '2027-05-01',
  quantity: 10,
  bill_quantity: 10,
  left: 10,
  state_code: '37',
  taken_off: 0,
  returned: 4,
  billed_rate: 85,
  unit_price: 80,
  included_unit_price: 94.4,
  tax_rate: 18,
  year: '',
});

test('a return names the bill that the goods came on, listed or typed', async () => {
  // The first bill names a batch that neem still has, the second one that is not in its stock.
  const sheet = billSheet('PR', '', [bought('1', 'B2'), bought('2', 'GONE')]);
  const bill = await open({ sheet }, 'neem{Enter}');
  const original = field('Original bill, line 1');
  await expect.element(original).toHaveFocus();
  await expect.element(original).toHaveTextContent('P1 · 01-05-2026 · B2 · 10 @ 85.00 · 6 left');
  await userEvent.keyboard('{Escape}');
  await userEvent.selectOptions(original, '1');
  // The bought line came without a batch id; b2 is found through its number. The price is the 80
  // and not the billed 85.
  expect(bill().lines[0]).toMatchObject({ batch_id: 'b2', unit_price: 80, original_invoice_number: 'P1' });

  field('Batch, line 1').element().focus();
  await userEvent.keyboard('gone');
  // The row reads as number, a dash for no expiry, the words that stand for null stock, and the 10
  // bought.
  await expect.element(page.getByRole('listbox')).toHaveTextContent('GONE—not in stock10');
  await userEvent.keyboard('{Enter}');
  // With no batch in stock the id stays empty, and the expiry is the one from the bought line.
  expect(bill().lines[0]).toMatchObject({ batch_id: '', batch_number: 'GONE', expiry: '2027-05-01' });

  await userEvent.selectOptions(original, 'typed');
  await expect.element(field('Original bill, line 1, number')).toHaveFocus();
  await userEvent.keyboard('x9');
  expect(bill().lines[0]).toMatchObject({ ref_key: 'typed', original_invoice_number: 'X9' });
});

test('goods that came before their bill are linked to its line, and let go again', async () => {
  const entry = goodsEntry({ product: 'zinc', reference: 'DC 7', pending_quantity: 50 });
  // A new response is made on each call, since the body of one can be read just once.
  const books = vi
    .spyOn(globalThis, 'fetch')
    .mockImplementation(async () => Response.json({ data: [entry] }));
  const more = { waitingGoods: new Map([['zinc', [entry]]]) };
  const bill = await open({ sheet: billSheet('PIN'), more }, 'zin{Enter}');
  await expect.element(field('Goods already received, line 1')).toHaveTextContent('Link 50');
  field('Goods already received, line 1').element().focus();
  // The 50 on the button comes from waitingGoods; the server is asked for nothing until the dialog
  // opens.
  expect(books).not.toHaveBeenCalled();
  await userEvent.keyboard(' ');
  const dialog = page.getByRole('dialog', { name: 'Goods already received: Zinc 1 kg' });
  await expect.element(dialog.getByRole('combobox', { name: 'Add recorded goods' })).toHaveFocus();
  await userEvent.keyboard('{Enter}dc{Enter}');
  await expect.element(dialog.getByText('DC 7 · 02-05-2026')).toBeVisible();
  // Linking the goods has also filled in the units, which were still empty. Sixty linked against
  // that bill quantity of 50 is then refused with an alert.
  expect(bill().lines[0]).toMatchObject({ quantity: 50, goods_allocations: [{ quantity: 50 }] });
  await userEvent.fill(dialog.getByLabelText('Linked goods quantity 1'), '60');
  await expect.element(dialog.getByRole('alert')).toHaveTextContent('Linked goods exceed the bill quantity.');
  await userEvent.click(dialog.getByRole('button', { name: 'Unlink goods entry 1' }));
  // The unlink button goes away with its entry, so the focus must be put somewhere that remains.
  await expect.element(dialog.getByRole('combobox', { name: 'Add recorded goods' })).toHaveFocus();
  await userEvent.keyboard('{Escape}');
  await expect.poll(focused).toBe('Goods already received, line 1');
  books.mockRestore();
});

test('the grid can be read out, and its look holds', async () => {
  // Urea is in two godowns, so picking it opens their list; Escape closes that before the page is
  // examined.
  await open({ sheet: billSheet('SIN'), godownStock: GODOWNS }, 'urea{Enter}{Escape}');
  expect(await accessibilityFaults('#main-content')).toEqual([]);
});
