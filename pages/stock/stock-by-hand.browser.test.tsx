import { listAccounts } from '@zarvo/native-contract/books/accounts/accounts';
import {
  createInventoryMovement,
  findReceivedBill,
  listInventoryMovements,
  updateInventoryMovement,
} from '@zarvo/native-contract/books/goods-movements/inventory-movements';
import { listItems } from '@zarvo/native-contract/books/items/items';
import {
  createStockAdjustment,
  listStockAdjustments,
  removeStockAdjustment,
  type StockAdjustment,
  updateStockAdjustment,
} from '@zarvo/native-contract/books/stock-adjustments/stock-adjustments';
import {
  createStockAllocation,
  type Godown,
  listGodowns,
  listStockSources,
  listStockTransfers,
  type StockPoolEntry,
  saveRegisterPage,
  updateGodown,
  updateStockAllocation,
} from '@zarvo/native-contract/books/stock-pools/stock-pools';
import { Refusal } from '@zarvo/service/refusal';
import { formatDate } from '@zarvo/values/format';
import { afterEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import '~/app/page.css';
import { sampleAccount } from '~/masters/testing/sample-account';
import { workingDate } from '~/runtime/working-date';
import { accessibilityFaults } from '~/testing/accessibility';
import { type Answered, answered, lateAnswer } from '~/testing/answered';
import { closeApp, openApp } from '~/testing/open-app';
import { blankReceipt, type GoodsEntry } from './goods-movements/model';
import { stockItem } from './testing/stock-item';

afterEach(async () => {
  vi.useRealTimers();
  await closeApp();
});

const YEAR = 'start_date=2026-04-01&end_date=2027-03-31';
const batch = { id: 'b1', number: 'N7', manufacturing_date: '', expiry_date: '2027-06-30' };
const neem = stockItem({
  id: 'neem',
  quantity_on_hand: 40,
  batches: [{ ...batch, opening_stock: 0, closing_stock: 12 }],
});

/** Books that take every entry and hold none yet. */
const BOOKS = [
  answered(listItems, [neem]),
  answered(listStockAdjustments, { data: [] }),
  answered(createStockAdjustment, { data: 'new' }),
  answered(updateStockAdjustment, ({ body }) => ({ before: body })),
  answered(removeStockAdjustment, undefined),
  answered(listInventoryMovements, { data: [] }),
  answered(createInventoryMovement, { data: 'new' }),
  answered(listStockSources, { data: [] }),
  answered(listStockTransfers, { data: [] }),
  answered(createStockAllocation, ({ body }) => ({ data: { id: 'new', ...body } })),
  answered(updateStockAllocation, ({ parameters, body }) => ({ data: { ...parameters, ...body } })),
  answered(saveRegisterPage, undefined),
];

/** A screen over the books above, which answer as the test says where it matters. */
async function open(address: string, answers: readonly Answered[] = []) {
  const app = await openApp(address, { answers: [...answers, ...BOOKS] });
  const writes = () => app.asked.filter(({ method }) => method !== 'GET');
  return { ...app, writes };
}

const keys = (text: string) => userEvent.keyboard(text);

test('what is lost leaves stock however it is typed, and what was found stays found', async () => {
  const found: StockAdjustment = {
    ...{ id: 'a1', product: 'neem', stock_batch: 'gone', adjustment_date: '2026-05-02', quantity_change: 3 },
    ...{ reason: 'damage', narration: 'Count', item_name: 'Neem Oil 1ltr', sku: 'N1', batch_number: 'OLD' },
  };
  const [first] = neem.batches;
  const batches = first ? [first, { ...first, id: 'b2', number: 'N9' }] : [];
  const { screen, sent, writes } = await open(`/stock/adjustments?product=neem&at=a1&${YEAR}`, [
    answered(listStockAdjustments, { data: [found] }),
    answered(listItems, [{ ...neem, batches }]),
  ]);
  await expect.element(screen.getByText('stock change +3')).toBeVisible();
  await expect.element(screen.getByRole('grid')).toHaveFocus();
  const listEnd = () => screen.getByText('stock change +3').element().getBoundingClientRect().top;
  const fullEnd = listEnd();
  await keys('{F9}');
  await expect.element(screen.getByRole('region', { name: 'New entry' })).toBeVisible();
  await expect.element(screen.getByRole('button', { name: 'Save' })).toBeDisabled();
  expect(await accessibilityFaults('main')).toEqual([]);
  await screen.getByLabelText('Qty lost').click();
  // The goods stood in one of its batches.
  await keys('-5{F3}');
  await expect.element(screen.getByLabelText('Batch')).toHaveFocus();
  await expect.element(screen.getByLabelText('Batch')).toHaveAccessibleDescription(/^Choose the batch/);
  expect(writes()).toEqual([]);
  // Who types on means the next entry.
  await keys('N7{F3}{F9}');
  await expect
    .poll(() => sent(createStockAdjustment))
    .toMatchObject([{ body: { stock_batch: 'b1', quantity_change: -5, reason: 'damage' } }]);
  await expect.element(screen.getByLabelText('Qty lost')).toHaveValue(null);
  await keys('{Escape}');

  await expect.element(screen.getByRole('grid')).toHaveFocus();
  // The room of the line is the list's again.
  await expect.poll(listEnd).toBeGreaterThan(fullEnd - 10);
  await keys('{Enter}');
  await expect.element(screen.getByLabelText('Batch')).toHaveDisplayValue('OLD');
  await screen.getByLabelText('Qty added').fill('');
  await screen.getByLabelText('Qty added').fill('4');
  await keys('{F3}');
  await expect
    .poll(() => sent(updateStockAdjustment))
    .toMatchObject([{ parameters: { id: 'a1' }, body: { quantity_change: 4, stock_batch: 'gone' } }]);
  await expect.element(screen.getByRole('grid')).toHaveFocus();
  await keys('{Control>}{Delete}{/Control}');
  const question = screen.getByRole('region', { name: /^Delete the entry/ });
  await expect.element(question.getByRole('button', { name: 'Delete' })).toHaveFocus();
  await keys('{Enter}');
  await expect.poll(() => sent(removeStockAdjustment)).toMatchObject([{ parameters: { id: 'a1' } }]);
});

test('an entry that the list doesn’t reach is told with its date', async () => {
  const { screen } = await open('/stock/adjustments?product=neem&start_date=2026-04-01&end_date=2026-04-30');
  await expect
    .element(screen.getByText('No damages or breaks in this period.', { exact: false }))
    .toBeVisible();
  await keys('{F9}');
  await screen.getByLabelText('Qty lost').click();
  await keys('5{F3}');
  const day = formatDate(workingDate());
  await expect
    .element(screen.getByText(`Saved for ${day}. This list ends on 30-04-2026.`).first())
    .toBeVisible();
});

test('an entry that Find leaves out is told, too', async () => {
  const { screen } = await open(`/stock/adjustments?q=urea&${YEAR}`);
  await expect.element(screen.getByRole('grid')).toBeVisible();
  await keys('{F9}neem{Enter}{Enter}5{F3}');
  await expect.element(screen.getByText('Saved. Find leaves it out of this list.').first()).toBeVisible();
});

test('an entry typed before the items have come takes every key', async () => {
  const items = lateAnswer<(typeof neem)[]>();
  const { screen, sent } = await open(`/stock/adjustments?${YEAR}`, [
    answered(listItems, () => items.promise),
  ]);
  await expect.element(screen.getByText('stock change 0')).toBeVisible();
  // Its stock stands in one batch, which nobody has to choose.
  await keys('{F9}neem{Enter}{Enter}5{F3}');
  items.resolve([neem]);
  await expect
    .poll(() => sent(createStockAdjustment))
    .toMatchObject([{ body: { product: 'neem', stock_batch: 'b1', quantity_change: -5 } }]);
});

test('who opens a menu before the entry is saved has the keys in the menu', async () => {
  const saved = lateAnswer();
  const { screen } = await open(`/stock/goods-movements?${YEAR}`, [
    answered(createInventoryMovement, async () => {
      await saved.promise;
      return { data: 'new' };
    }),
  ]);
  await expect.element(screen.getByText('unbilled: in 0 · out 0')).toBeVisible();
  await keys('{F9}neem{Enter}{Enter}5{F3}');
  await keys('{Alt>}1{/Alt}');
  await expect.element(screen.getByRole('menu').first()).toHaveFocus();
  saved.resolve();
  await expect.element(screen.getByText('Saved', { exact: true })).toBeVisible();
  await expect.element(screen.getByRole('region', { name: 'Receive goods' })).not.toBeInTheDocument();
  await expect.element(screen.getByRole('menu').first()).toHaveFocus();
  await keys('{Escape}');
  await expect.element(screen.getByRole('grid')).toHaveFocus();
});

test('goods that are dated on a day to come are asked about once', async () => {
  vi.useFakeTimers({ now: new Date(2026, 5, 15, 15, 5), toFake: ['Date'] });
  const { screen, sent, writes } = await open(`/stock/goods-movements?${YEAR}`);
  await expect.element(screen.getByText('unbilled: in 0 · out 0')).toBeVisible();
  await keys('{F9}neem{Enter}27-6-2026{Enter}12{F3}');
  const date = screen.getByLabelText('Date', { exact: true });
  await expect.element(date).toHaveFocus();
  await expect
    .element(date)
    .toHaveAccessibleDescription(/^27-06-2026 is later than the working date, 15-06-2026/);
  expect(writes()).toEqual([]);
  await keys('{Pause}{F3}');
  await expect
    .poll(() => sent(createInventoryMovement))
    .toMatchObject([{ body: { product: 'neem', movement_date: '2026-06-27', quantity_change: 12 } }]);
});

test('goods whose bill has brought them already are asked about before they are received', async () => {
  const { screen, sent } = await open(`/stock/goods-movements?${YEAR}`, [
    answered(listAccounts, [sampleAccount({ id: 'ravi', display_name: 'Ravi, Tenali' })]),
    answered(findReceivedBill, { data: { number: 'GF/2', date: '2026-06-15', units: 24 } }),
  ]);
  await expect.element(screen.getByText('unbilled: in 0 · out 0')).toBeVisible();
  await keys('{F9}neem{Enter}{Enter}24{Enter}{Enter}{Enter}ravi{Enter}{F3}');
  const quantity = screen.getByLabelText('Qty', { exact: true });
  await expect.element(quantity).toHaveFocus();
  await expect
    .element(quantity)
    .toHaveAccessibleDescription(
      'Bill GF/2 of 15-06-2026 has 24 from this supplier already. Save again if these are others.',
    );
  expect(sent(createInventoryMovement)).toEqual([]);
  // Who types on means the next entry.
  await keys('{Pause}{F3}{F9}');
  await expect.poll(() => sent(createInventoryMovement)).toMatchObject([{ body: { quantity_change: 24 } }]);
  await expect.element(quantity).toHaveValue(null);
});

test('goods that went stay out, billed ones stay, and a new batch needs its number', async () => {
  const delivered: GoodsEntry = {
    ...blankReceipt('neem', neem),
    ...{ id: 'g1', movement_type: 'delivery', movement_date: '2026-05-02', quantity_change: -6 },
    ...{ item_name: 'Neem Oil 1ltr', pending_quantity: 2, allocated_quantity: 4 },
    invoice_allocations: [{ invoice_id: 'i1', invoice_number: 'P-9' }],
  };
  const { screen, sent } = await open(`/stock/goods-movements?product=neem&at=g1&${YEAR}`, [
    answered(listInventoryMovements, { data: [delivered] }),
    // Somebody else has saved it a moment before, which the list hasn't heard of.
    answered(updateInventoryMovement, { before: { ...delivered, quantity_change: -9, narration: 'Van' } }),
  ]);
  await expect.element(screen.getByText('unbilled: in 0 · out 2')).toBeVisible();
  await expect.element(screen.getByRole('grid')).toHaveFocus();
  await keys('{Control>}{Delete}{/Control}');
  const notices = () => document.querySelector('[data-host=page]')?.textContent;
  await expect.poll(notices).toContain('Billed on P-9: remove it from the bill first');
  await keys('{Enter}');
  await expect.element(screen.getByLabelText('Batch')).not.toHaveTextContent('New batch');
  await screen.getByLabelText('Qty').fill('7');
  await keys('{F3}');
  await expect
    .poll(() => sent(updateInventoryMovement))
    .toMatchObject([{ parameters: { id: 'g1' }, body: { quantity_change: -7, laid_over: { id: 'g1' } } }]);
  await expect.poll(notices).toContain('Somebody had meanwhile set Qty to 9: what you typed stands now.');

  await expect.element(screen.getByRole('grid')).toHaveFocus();
  await keys('{F9}');
  await screen.getByLabelText('Qty', { exact: true }).fill('10');
  await screen.getByLabelText('Batch').selectOptions('New batch…');
  await keys('{F3}');
  await expect.element(screen.getByRole('alert')).toHaveTextContent("Batch: enter the new batch's number");
  await screen.getByLabelText('Batch no').fill('n8');
  await screen.getByLabelText('Exp').fill('30062027');
  await screen.getByLabelText('Batch no').click();
  await expect.element(screen.getByLabelText('Exp')).toHaveValue('30/06/2027');
  await keys('{F3}');
  await expect
    .poll(() => sent(createInventoryMovement))
    .toMatchObject([
      { body: { stock_batch: '', batch_number: 'N8', expiry: '30/06/2027', quantity_change: 10 } },
    ]);
});

const godowns: Godown[] = [
  { id: 'g1', code: '', name: 'Main' },
  { id: 'g2', code: '', name: 'Store' },
];
const GODOWNS = answered(listGodowns, { data: godowns });

test('a godown that is refused keeps what was typed for it, and the others are saved', async () => {
  const { screen, sent } = await open('/stock/godowns', [
    GODOWNS,
    answered(updateGodown, ({ parameters, body }) =>
      parameters.id === 'g1' ? new Refusal(400, 'This name is taken.') : { data: { ...parameters, ...body } },
    ),
  ]);
  await expect.element(screen.getByText('2 godowns')).toBeVisible();
  await keys('{Control>}{ArrowDown}{/Control}');
  await expect.element(screen.getByRole('grid')).toHaveFocus();
  await keys('{ArrowRight}Road{Enter}{ArrowRight}Yard{Enter}{F3}');
  await expect.element(screen.getByRole('alert')).toHaveTextContent('Not saved — Road: This name is taken.');
  expect(sent(updateGodown)).toMatchObject([{ body: { name: 'Road' } }, { body: { name: 'Yard' } }]);
  await expect.element(screen.getByRole('gridcell', { name: 'Road' })).toBeVisible();
});

test('an entry that was begun is left only by who says so', async () => {
  const { screen } = await open(`/stock/adjustments?product=neem&${YEAR}`);
  await expect.element(screen.getByRole('grid')).toBeVisible();
  await keys('{F9}');
  const lost = screen.getByLabelText('Qty lost');
  await lost.fill('5');
  await keys('{Escape}{Escape}');
  const question = screen.getByRole('alertdialog', { name: /^This screen has unsaved changes/ });
  await expect.element(question.getByRole('button', { name: 'Cancel' })).toHaveFocus();
  await keys('{Pause}{Escape}');
  await expect.element(question).not.toBeInTheDocument();
  await expect.element(lost).toHaveValue(5);
  await keys('{Escape}');
  await question.getByRole('button', { name: /^Leave/ }).click();
  await expect.element(lost).not.toBeInTheDocument();
  await expect.element(screen.getByRole('grid')).toHaveFocus();
});

test('a transfer that is being typed ends with its item', async () => {
  const { screen, router } = await open('/stock/godowns?view=transfers&product=neem', [GODOWNS]);
  await expect.element(screen.getByText('No transfers for this item.')).toBeVisible();
  await keys('{F9}');
  const line = screen.getByRole('region', { name: 'New transfer' });
  await expect.element(line).toBeVisible();
  await router.navigate({ to: '.', search: { view: 'transfers', product: 'urea' } });
  await expect.element(line).not.toBeInTheDocument();
  await expect.element(screen.getByLabelText('Item')).toHaveTextContent('Deleted item');
});

test('a view is chosen by its name, though each view has a choice of its own', async () => {
  const { screen, router } = await open('/stock/godowns', [GODOWNS]);
  await expect.element(screen.getByLabelText('Show')).toHaveFocus();
  await keys('Stock {Enter}');
  await expect.poll(() => router.state.location.search).toMatchObject({ view: 'stock' });
  await expect.element(screen.getByLabelText('Item')).toHaveFocus();
});

test('once an item is chosen, the godowns can still be shown', async () => {
  const { screen, router } = await open('/stock/godowns?view=transfers&product=neem', [GODOWNS]);
  await expect.element(screen.getByLabelText('Show')).toHaveFocus();
  await keys('Godowns{Enter}');
  await expect.element(screen.getByText('2 godowns')).toBeVisible();
  expect(router.state.location.search).toMatchObject({ view: 'godowns', product: 'neem' });
});

test('the register page is that of its item, which may not have moved yet', async () => {
  const { screen, sent } = await open('/stock/godowns?view=register', [
    answered(listItems, [{ ...neem, register_page: '12' }]),
  ]);
  const field = screen.getByRole('textbox', { name: 'Register page' });
  await expect.element(screen.getByLabelText('Show')).toHaveFocus();
  await keys('{Enter}neem{Enter}');
  await expect.element(field).toHaveValue('12');
  await expect.element(field).toHaveFocus();
  screen.getByLabelText('Show').element().focus();
  await keys('{Enter}{Enter}Z-1{F3}');
  await expect
    .poll(() => sent(saveRegisterPage))
    .toMatchObject([{ parameters: { id: 'neem' }, body: { register_page: 'Z-1' } }]);
});

test('a part of an entry is put into a godown by its name and its quantity', async () => {
  const opening: StockPoolEntry = {
    ...{ source_type: 'opening_balance', source_id: 'o1', date: '', reference: '', quantity: 3060 },
    ...{ trade_channel: '', register_page: '', allocations: [] },
  };
  const { screen, sent, writes } = await open('/stock/godowns?product=neem&at=opening_balance:o1', [
    GODOWNS,
    answered(listStockSources, { data: [opening] }),
  ]);
  await expect.element(screen.getByRole('grid')).toHaveFocus();
  await expect.element(screen.getByRole('gridcell', { name: 'Opening' }).first()).toBeVisible();
  await keys('{Enter}');
  await expect.element(screen.getByRole('grid', { name: 'Stock locations', exact: true })).toHaveFocus();
  await keys('{F9}main{Enter}1000{Enter}');
  await expect.element(screen.getByText('Not assigned 2,060')).toBeVisible();
  // Who looks for a pool by a name that none has hasn't meant to save.
  await keys('{ArrowLeft}xy{Enter}{F3}{F3}');
  await expect.element(screen.getByRole('listbox')).toHaveTextContent('No choice begins with “xy”.');
  expect(writes()).toEqual([]);
  await keys('{Escape}{F3}');
  await expect
    .poll(() => sent(createStockAllocation))
    .toMatchObject([{ body: { location: 'g1', trade_channel: '', quantity: 1000 } }]);
});

test('lines of an entry that shrink are saved before those that grow', async () => {
  const line = { source_type: 'invoice_item', source_id: 'l1', trade_channel: '' } as const;
  const entry: StockPoolEntry = {
    ...{ source_type: 'invoice_item', source_id: 'l1', date: '2026-05-02', reference: 'P-1', quantity: -12 },
    ...{ trade_channel: 'retail', register_page: '' },
    allocations: [
      { id: 'x', ...line, location: 'g1', quantity: 5 },
      { id: 'y', ...line, location: 'g2', quantity: 7 },
    ],
  };
  const { screen, sent } = await open('/stock/godowns?product=neem&at=invoice_item:l1', [
    GODOWNS,
    answered(listStockSources, { data: [entry] }),
  ]);
  await expect.element(screen.getByRole('grid')).toHaveFocus();
  await expect.element(screen.getByText('Main 5, Store 7')).toBeVisible();
  await keys('{Enter}');
  const lines = screen.getByRole('grid', { name: 'Stock locations', exact: true });
  await expect.element(lines).toHaveFocus();
  await keys('{End}8{Enter}');
  await expect.element(screen.getByText('Not assigned −3')).toBeVisible();
  await keys('{F3}');
  await expect
    .element(screen.getByRole('alert'))
    .toHaveTextContent("The lines hold 15, more than the entry's 12.");
  await keys('{End}4{Enter}{F3}');
  await expect
    .poll(() => sent(updateStockAllocation))
    .toMatchObject([
      { parameters: { id: 'y' }, body: { quantity: 4 } },
      { parameters: { id: 'x' }, body: { quantity: 8 } },
    ]);
  await expect.element(screen.getByRole('grid')).toHaveFocus();
});
