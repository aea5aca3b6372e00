import { SAMPLE_BATCH, sampleSavedInvoice, sampleSavedLine } from '@zarvo/bill-model/sample-bill';
import { listAccounts } from '@zarvo/native-contract/books/accounts/accounts';
import {
  listBillReturns,
  listEnteredBills,
  listReturnBillLines,
} from '@zarvo/native-contract/books/bills/bill-lookups';
import {
  createInwardInvoice,
  createMultiInvoice,
  createOutwardInvoice,
  getInvoice,
  updateInvoice,
} from '@zarvo/native-contract/books/bills/bills';
import { listInventoryMovements } from '@zarvo/native-contract/books/goods-movements/inventory-movements';
import { listCategories, listItemAlternatives, listItems } from '@zarvo/native-contract/books/items/items';
import { listPlaces } from '@zarvo/native-contract/books/places/places';
import { type GodownStock, readGodownStock } from '@zarvo/native-contract/books/stock-pools/stock-pools';
import { Refusal } from '@zarvo/service/refusal';
import { addDays } from '@zarvo/values/calendar-date';
import { formatDate } from '@zarvo/values/format';
import { afterEach, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import '~/app/page.css';
import { sampleSeries } from '~/entry/testing/sample-series';
import { dispatchPress } from '~/kit/keyboard/screen-keys';
import { blankAddress } from '~/masters/account-addresses';
import { sampleAccount } from '~/masters/testing/sample-account';
import type { TextSizeId } from '~/runtime/appearance/text-size';
import { RELOAD_ACCOUNTING, refreshAnswers, reloadAccounting } from '~/runtime/books/query-cache';
import { stockItem } from '~/stock/testing/stock-item';
import { accessibilityFaults } from '~/testing/accessibility';
import { type Answered, answered, lateAnswer, recorded } from '~/testing/answered';
import { DraftBooks } from '~/testing/draft-books';
import { holdPhone } from '~/testing/hold-phone';
import { keysArrive } from '~/testing/keys-arrive';
import { closeApp, openApp } from '~/testing/open-app';
import { readAt } from '~/testing/read-at';
import { billBook } from '../testing/bill-book';
import { goodsEntry } from '../testing/goods-entry';

afterEach(closeApp);

const NEW_SALE = '/transactions/invoice-outward/new';

const TYPES = [
  billBook('sale', 'SIN', 'Sale'),
  billBook('buy', 'PIN', 'Purchase'),
  billBook('back', 'SR', 'Return'),
];
const SERIES = [
  sampleSeries({ id: 'S', series: 'S-', current_number: 7, transaction_type: 'sale' }),
  sampleSeries({ id: 'B', series: 'B-', multi_key: 'buying', transaction_type: 'buy' }),
  sampleSeries({ id: 'R', series: 'R-', transaction_type: 'back' }),
];
const RAVI = sampleAccount({
  id: 'ravi00000000001',
  display_name: 'Ravi, Tenali',
  total_debit: 1_250.5,
  addresses: [{ ...blankAddress, id: 'home', account: 'ravi', place: 'Tenali', state_code: '37' }],
});
const ITEMS = [stockItem({ sale_price: 118, quantity_on_hand: 50 })];

const SOLD = {
  ...{ key: 'k', product_id: 'neem1', invoice_no: 'S-1', invoice_date: '2026-04-02', year: '' },
  ...{ batch: '', batch_id: '', manufactured: '', expiry: '', tax_rate: 18 },
  ...{
    quantity: 5,
    bill_quantity: 5,
    left: 5,
    state_code: '37',
    taken_off: 0,
    returned: 0,
    billed_rate: 118,
    unit_price: 100,
    included_unit_price: 118,
  },
};

const SOLD_BEFORE = { data: { previous_year: '', notice: '', entered: [], lines: [SOLD] } };
const SAVED = { data: { invoiceID: 'new' }, short_stock: [] };

/** A shop with few bill types, which takes every bill. */
const SHOP = [
  recorded('transaction_types', TYPES),
  recorded('document_series', SERIES),
  answered(listItems, () => ITEMS),
  answered(listReturnBillLines, { data: { ...SOLD_BEFORE.data, lines: [] } }),
  answered(listEnteredBills, { data: [] }),
  answered(listInventoryMovements, { data: [] }),
  answered(createOutwardInvoice, SAVED),
  answered(createInwardInvoice, { invoiceID: 'new' }),
  answered(getInvoice, sampleSavedInvoice({ series: 'S-', series_number: 7 })),
];

/** The books of the shop above, which answer as the test says where it matters. */
async function open(address = NEW_SALE, answers: readonly Answered[] = []) {
  const drafts = new DraftBooks();
  const accounts = [RAVI];
  const app = await openApp(address, {
    answers: [...answers, ...drafts.answers, answered(listAccounts, () => accounts), ...SHOP],
  });
  const field = (label: string) => app.screen.getByLabelText(label, { exact: true });
  const sold = () => app.sent(createOutwardInvoice).map(({ body }) => body);
  const bought = () => app.sent(createInwardInvoice).map(({ body }) => body);
  return { ...app, drafts, accounts, field, sold, bought };
}

/** The only type and book of a direction need no key: the bill begins at its dates. */
async function openSale(answers?: readonly Answered[]) {
  const app = await open(NEW_SALE, answers);
  await expect.element(app.field('Book')).toHaveValue('S');
  await expect.element(app.field('Bill type')).toHaveFocus();
  await keysArrive();
  return app;
}

test('a cash bill is typed and saved by keys alone', async () => {
  const { screen, field, sold } = await openSale();
  await expect.element(screen.getByRole('button', { name: 'Save', exact: true })).toBeDisabled();
  await expect.element(screen.getByText('No. S-7')).toBeVisible();
  await userEvent.keyboard('{Enter}{Enter}{Enter}{Enter}');
  await expect.element(field('Customer')).toHaveFocus();
  await userEvent.keyboard('Somebody{Enter}Guntur{Enter}{Enter}37{Enter}98a48b{F3}');
  await expect.element(field('Mobile')).toHaveValue('9848');
  // A save looks at the header as Enter does, and what is mended is no longer complained about.
  const alert = screen.getByRole('alert');
  await expect.element(alert).toHaveTextContent('A mobile number has 10 digits.Add at least one item.');
  await userEvent.keyboard('022338{F9}');
  await expect.element(alert).toHaveTextContent(/^Add at least one item\.$/);
  await userEvent.keyboard('neem{Enter}');
  await expect.element(alert).not.toBeInTheDocument();
  await userEvent.keyboard('3{F3}');
  await expect.poll(sold).toMatchObject([
    {
      transaction_type: 'sale',
      document_series: 'S',
      payment_mode: 'cash',
      party: { name: 'Somebody', place: 'Guntur', phone: '9848022338', account_id: '' },
      items: [{ id: 'neem1', quantity: 3 }],
    },
  ]);
  await expect.element(screen.getByText('Sale bill S-7 saved').first()).toBeVisible();
  await expect.element(field('Bill type')).toHaveFocus();
  await expect.element(field('Customer')).toHaveValue('');
  expect(await accessibilityFaults('main')).toEqual([]);
});

test('a number that the GST portal refuses and a large bill without its buyer are told before the save', async () => {
  const series = SERIES.map(one => ({ ...one, series: 'PEST/2026-27/', current_number: 1000 }));
  const { screen, field } = await open(NEW_SALE, [recorded('document_series', series)]);
  const notice = (name: string) => screen.getByRole('status', { name });
  await expect
    .element(notice('The number of this bill'))
    .toHaveTextContent('The GST portal refuses the number PEST/2026-27/1000');
  await keysArrive();
  await userEvent.keyboard('{F9}neem{Enter}424{Enter}');
  await expect.element(notice('The buyer of this bill')).toHaveTextContent('the name and the place');
  await userEvent.fill(field('Customer'), 'Ravi');
  await userEvent.fill(field('Place'), 'Tenali');
  await userEvent.keyboard('{Tab}');
  await expect.element(notice('The buyer of this bill')).not.toBeInTheDocument();
});

test('the save key counts however soon it follows the first letter', async () => {
  const { screen, field } = await openSale();
  field('Customer').element().focus();
  document.execCommand('insertText', false, 'S');
  await Promise.resolve();
  dispatchPress({ key: 'F3', code: 'F3', altKey: false, ctrlKey: false, metaKey: false, shiftKey: false });
  await expect.element(screen.getByRole('alert')).toHaveTextContent('Add at least one item.');
});

test('Tab behind an item goes to its units, and Shift+Tab back', async () => {
  const { field } = await openSale();
  await userEvent.keyboard('{F9}neem{Tab}2');
  await expect.element(field('Units, line 1')).toHaveValue('2');
  await userEvent.keyboard('{F9}neem{Shift>}{Tab}{/Shift}');
  await expect.element(field('Item, line 2')).toHaveValue('Neem Oil 1ltr');
  expect(document.activeElement?.closest('[data-line]')).toBe(
    field('Units, line 1').element().closest('[data-line]'),
  );
});

test('Enter goes on though Shift is still held, and saves no half typed bill', async () => {
  const { field, sold } = await openSale();
  await userEvent.keyboard('{F9}{Shift>}NEEM{Enter}{/Shift}3{Shift>}{Enter}{/Shift}90{F3}');
  await expect.poll(sold).toMatchObject([{ items: [{ quantity: 3, included_unit_price: 90 }] }]);
  await expect.element(field('Bill type')).toHaveFocus();
  expect(sold()).toHaveLength(1);
});

test('who types on after one Escape too many goes on in the field that was left', async () => {
  const { screen, field } = await openSale();
  await userEvent.keyboard('{Escape}');
  await expect.element(screen.getByRole('main')).toHaveFocus();
  await userEvent.keyboard('{Enter}{Enter}{Enter}{Escape}credit{Enter}ravi{Enter}{F9}neem{Enter}{Escape}3');
  await expect.element(field('Payment')).toHaveValue('credit');
  await expect.element(field('Customer')).toHaveValue('Ravi, Tenali');
  await expect.element(field('Units, line 1')).toHaveValue('3');
  await userEvent.keyboard('{Escape}{Escape}/');
  await expect.element(field('Customer')).toHaveFocus();
});

test('a new line has the focus before the next key comes', async () => {
  const { field } = await openSale();
  await userEvent.keyboard('{F9}neem{Enter}3');
  const press = { altKey: true, ctrlKey: false, metaKey: false, shiftKey: false };
  dispatchPress({ ...press, key: 'b', code: 'KeyB' });
  expect(document.activeElement).toBe(field('Units, line 2').element());
  dispatchPress({ ...press, key: 'c', code: 'KeyC' });
  expect(document.activeElement).toBe(field('Charge, line 3').element());
});

test('on a phone neither the keyboard nor the totals cover the field that is typed into, or a refusal', async () => {
  await holdPhone();
  const { screen, field } = await open();
  await expect.element(field('Book')).toHaveValue('S');
  const isSeen = (element: Element) => {
    const { x, y, width, height } = element.getBoundingClientRect();
    return element.contains(document.elementFromPoint(x + width / 2, y + height / 2));
  };
  await field('Vehicle').click();
  await page.viewport(390, 430);
  await expect.poll(() => isSeen(field('Vehicle').element())).toBe(true);
  await field('Vehicle').fill('AP07');
  await screen.getByRole('button', { name: 'Save', exact: true }).click();
  await expect.poll(() => isSeen(screen.getByRole('alert').element())).toBe(true);
});

test('on a phone one tap takes up a draft, and the list tells whose it is and for how much', async () => {
  await holdPhone();
  const { screen, field, drafts, path } = await open();
  await expect.element(field('Book')).toHaveValue('S');
  const bill = { family: 'bill', kind: 'SIN', opener: { path: NEW_SALE, search: {} } } as const;
  for (const party of ['Ravi', 'Sita'])
    drafts.add(`${party.toLowerCase()}00000000001`, { ...bill, party, amount: 1250 });
  await screen.getByRole('button', { name: 'Drafts' }).click();
  const dialog = screen.getByRole('dialog', { name: 'Drafts: bills' });
  const sita = dialog.getByRole('row', { name: /^Sita ?₹1,250\.00/ });
  await expect.element(sita).toBeVisible();
  const { left, right } = sita.getByText('₹1,250.00').element().getBoundingClientRect();
  expect([left > 0, right < window.innerWidth]).toEqual([true, true]);
  await sita.click();
  await expect.poll(path).toContain('draft=sita00000000001');
});

test('whoever types on after the menu types into the bill that opens', async () => {
  const { field } = await open('/transactions');
  await expect.element(page.getByRole('heading', { name: 'Transactions' })).toBeVisible();
  await userEvent.keyboard('{Alt>}1{/Alt}fn{F9}neem{Enter}3');
  await expect.element(field('Units, line 1')).toHaveValue('3');
});

test('whoever types on after the save key types into the next bill, however long the save takes', async () => {
  const first = lateAnswer();
  const { screen, field, sold } = await openSale([
    answered(createOutwardInvoice, async () => {
      if (sold().length === 1) await first.promise;
      return SAVED;
    }),
  ]);
  await userEvent.keyboard('{Enter}{Enter}{Enter}{Enter}Somebody{F9}neem{Enter}3{F3}');
  await userEvent.keyboard('{Enter}{Enter}{Enter}{Enter}Else');
  first.resolve();
  await userEvent.keyboard('where{F9}neem{Enter}4');
  await expect.element(screen.getByText('Sale bill S-7 saved').first()).toBeVisible();
  await expect.element(field('Units, line 1')).toHaveValue('4');
  await expect.element(field('Customer')).toHaveValue('Elsewhere');
  await userEvent.keyboard('{F3}');
  await expect
    .poll(sold)
    .toMatchObject([
      { party: { name: 'Somebody' } },
      { party: { name: 'Elsewhere' }, items: [{ quantity: 4 }] },
    ]);
  await expect.element(field('Customer')).toHaveValue('');
});

test.each([
  ['a listed place', 'Guntur', { customer: 'Else', units: 4 }],
  ['a place that is asked about', 'Gunturr', { customer: '', units: 3 }],
])(
  'a sale waits for the places before it is saved, and so does what is typed behind it: %s',
  async (_, typed, next) => {
    const places = lateAnswer<{ data: { id: string; name: string }[] }>();
    const { screen, field, sold } = await openSale([answered(listPlaces, () => places.promise)]);
    await userEvent.keyboard(`{Enter}{Enter}{Enter}{Enter}{Enter}${typed}{F9}neem{Enter}3{F3}`);
    await userEvent.keyboard('{Enter}{Enter}{Enter}{Enter}Else{F9}neem{Enter}4');
    await expect.element(screen.getByText('Looking up what the bill is checked against…')).toBeVisible();
    expect(sold()).toEqual([]);
    places.resolve({ data: [{ id: 'p1', name: 'GUNTUR' }] });
    await expect.element(field('Units, line 1')).toHaveValue(`${next.units}`);
    await expect.element(field('Customer')).toHaveValue(next.customer);
    expect(sold()).toHaveLength(next.customer ? 1 : 0);
  },
);

test('whoever leaves before a bill could be checked is told that it isn’t saved and waits in Drafts', async () => {
  const places = lateAnswer<{ data: [] }>();
  const { screen, sold, router } = await openSale([answered(listPlaces, () => places.promise)]);
  await userEvent.keyboard('{F9}neem{Enter}3{F3}');
  await expect.element(screen.getByText('Looking up what the bill is checked against…')).toBeVisible();
  void router.navigate({ to: '/transactions' });
  await expect.element(screen.getByText(/^The unfinished entry is kept in Drafts/)).toBeVisible();
  places.resolve({ data: [] });
  await expect.element(screen.getByText('Looking up what the bill')).not.toBeInTheDocument();
  await expect.element(screen.getByText(/^Bill not saved/).first()).toBeVisible();
  expect(sold()).toEqual([]);
});

test('whoever leaves while a bill is saved stays where he went', async () => {
  const saved = lateAnswer<typeof SAVED>();
  const { screen, field, asked, router } = await openSale([
    answered(createOutwardInvoice, () => saved.promise),
  ]);
  const restarts = vi.fn();
  window.addEventListener(RELOAD_ACCOUNTING, restarts);
  onTestFinished(() => window.removeEventListener(RELOAD_ACCOUNTING, restarts));
  await userEvent.keyboard('{F9}neem{Enter}3{F3}');
  const last = () => asked.findLastIndex(({ method }) => method === 'POST');
  await expect.poll(last).toBeGreaterThan(0);
  void router.navigate({ to: '/transactions/invoice-inward/new' });
  saved.resolve(SAVED);
  await expect.element(screen.getByText('Sale bill S-7 saved').first()).toBeVisible();
  // The screen there asks anew for what the save has changed, and doesn't start over.
  await expect.poll(() => asked.slice(last()).map(({ path }) => path)).toContain('/api/zarvo/items');
  expect(restarts).not.toHaveBeenCalled();
  await expect.element(field('Supp. bill no.')).toBeVisible();
});

test.each([
  ['the hold key', '{F7}'],
  ['the menu', '{Alt>}1{/Alt}enPurchase'],
  ['the menu for the same screen', '{Alt>}1{/Alt}fn'],
])('whoever types on after %s types into the next bill, however long this one is kept', async (_, key) => {
  const { field, drafts } = await openSale();
  const stored = lateAnswer();
  drafts.writesAfter = stored.promise;
  await userEvent.keyboard(`{F9}neem{Enter}3${key}{F9}neem{Enter}45`);
  stored.resolve();
  await expect.element(field('Units, line 1')).toHaveValue('45');
  expect([...drafts.drafts.values()][0]).toMatchObject({ value: { lines: [{ quantity: 3 }, {}] } });
});

test('a bill whose lists got lost on the way opens once they can be read, with what was typed meanwhile', async () => {
  let isLost = true;
  let isAskedAgain = false;
  const lists = lateAnswer<typeof ITEMS>();
  const { screen, field } = await open(NEW_SALE, [
    answered(listItems, () => {
      isAskedAgain = !isLost;
      if (isLost) throw new TypeError('Failed to fetch');
      return lists.promise;
    }),
  ]);
  await expect.element(screen.getByRole('alert')).toHaveTextContent("Zarvo doesn't answer.");
  isLost = false;
  await expect.poll(() => isAskedAgain).toBe(true);
  await userEvent.keyboard('{F9}neem{Enter}3');
  expect(screen.getByRole('alert').query()).not.toBeNull();
  lists.resolve(ITEMS);
  await expect.element(field('Units, line 1')).toHaveValue('3');
});

test('whoever types before the godowns are known still sells from the one that has the goods', async () => {
  const known = lateAnswer<{ data: GodownStock }>();
  const { field, sold } = await open(NEW_SALE, [answered(readGodownStock, () => known.promise)]);
  await expect.element(field('Book')).toHaveValue('S');
  await userEvent.keyboard('{F9}neem{Enter}3{F3}');
  const balances = [{ product: 'neem1', location: 'shop', quantity: 50 }];
  const locations = [{ id: 'shop', name: 'Shop', code: '' }];
  known.resolve({ data: { locations, balances, last_inward: {}, last_outward: {} } });
  await expect.poll(sold).toMatchObject([{ items: [{ quantity: 3, stock_location: 'shop' }] }]);
  await expect.element(field('Bill type')).toHaveFocus();
});

test('goods come back at the price of their bill, however late that is known', async () => {
  const known = lateAnswer<typeof SOLD_BEFORE>();
  const { screen, field, bought } = await open('/transactions/invoice-inward/new', [
    answered(listReturnBillLines, () => known.promise),
  ]);
  await userEvent.selectOptions(field('Bill type'), 'Return');
  expect(field('Return no.').element()).toHaveProperty('validationMessage', 'Fill in this field.');
  await userEvent.fill(field('Return no.'), 'R1');
  field('Customer').element().focus();
  await userEvent.keyboard('ravi{Enter}{F9}neem{Enter}');
  await userEvent.fill(field('Units, line 1'), '2');
  await userEvent.keyboard('{F3}');
  await expect.element(screen.getByText('Looking up what the bill is checked against…')).toBeVisible();
  known.resolve(SOLD_BEFORE);
  await expect
    .poll(bought)
    .toMatchObject([{ items: [{ quantity: 2, included_unit_price: 118, original_invoice_number: 'S-1' }] }]);
});

test('whoever brings back the goods of a cash bill is told under which name it stands', async () => {
  const { screen, field } = await open('/transactions/invoice-inward/new', [
    answered(listReturnBillLines, ({ query }) =>
      query.name === 'cash' ? SOLD_BEFORE : { data: { ...SOLD_BEFORE.data, lines: [] } },
    ),
  ]);
  await userEvent.selectOptions(field('Bill type'), 'Return');
  await userEvent.selectOptions(field('Payment'), 'Cash');
  field('Customer').element().focus();
  await userEvent.keyboard('ramulu{F9}neem{Enter}');
  const facts = screen.getByRole('status', { name: 'This line' });
  const told =
    'Original bill No bill of ramulu has this item. Quick and cash bills without a name stand under “cash”.';
  await expect.element(facts).toHaveTextContent(told);
  await userEvent.fill(field('Customer'), 'cash');
  await userEvent.keyboard('{F9}');
  await expect.element(field('Original bill, line 1')).toHaveValue('k');
  await expect.element(facts).not.toHaveTextContent('No bill of');
});

const PAID = { ...SOLD, quantity: 10, bill_quantity: 12, left: 10, batch: 'B1' };
const ALSO_SOLD = { ...PAID, key: 'also', quantity: 2, left: 2 };

/** Ravi brings back 12 of what one bill has on two lines, and names the first of them. */
async function bringBack(also: typeof SOLD) {
  const app = await open('/transactions/invoice-inward/new', [
    answered(listReturnBillLines, { data: { ...SOLD_BEFORE.data, lines: [PAID, also] } }),
  ]);
  const { field } = app;
  await userEvent.selectOptions(field('Bill type'), 'Return');
  await userEvent.fill(field('Return no.'), 'R1');
  field('Customer').element().focus();
  await userEvent.keyboard('ravi{Enter}{F9}neem{Enter}');
  await userEvent.selectOptions(field('Original bill, line 1'), 'k');
  await userEvent.fill(field('Units, line 1'), '12');
  await userEvent.keyboard('{F3}');
  return app;
}

test('a return is shown as its bill has the goods before it is saved for less', async () => {
  const free = { ...ALSO_SOLD, unit_price: 0, included_unit_price: 0 };
  const { screen, field, bought } = await bringBack(free);
  await expect
    .element(screen.getByRole('alert'))
    .toHaveTextContent('the return comes to ₹1,180.00, not ₹1,416.00. Save again to take it.');
  await expect.element(field('Units, line 1')).toHaveValue('10');
  await expect.element(field('Units, line 2')).toHaveValue('2');
  expect(bought()).toEqual([]);
  await userEvent.keyboard('{Pause}{F3}');
  const items = [
    { quantity: 10, included_unit_price: 118 },
    { quantity: 2, included_unit_price: 0 },
  ];
  await expect.poll(bought).toMatchObject([{ items }]);
});

test('goods of two batches come back into both without a question', async () => {
  const { bought } = await bringBack({ ...ALSO_SOLD, batch: 'B2' });
  const items = [
    { quantity: 10, batch_number: 'B1' },
    { quantity: 2, batch_number: 'B2' },
  ];
  await expect.poll(bought).toMatchObject([{ items }]);
});

test('a purchase asks once about goods that came before it, and Enter links them', async () => {
  const goods = goodsEntry({ product: 'neem1', document_reference: '55', pending_quantity: 24 });
  const { screen, field, bought } = await open('/transactions/invoice-inward/new', [
    answered(listInventoryMovements, { data: [goods] }),
  ]);
  await userEvent.selectOptions(field('Bill type'), 'Purchase');
  await userEvent.fill(field('Supp. bill no.'), 'P1');
  field('Supplier').element().focus();
  await userEvent.keyboard('ravi{Enter}{F9}neem{Enter}');
  await userEvent.fill(field('Units, line 1'), '24');
  await userEvent.fill(field('Rate incl., line 1'), '90');
  await userEvent.fill(field('Batch, line 1'), 'b1');
  await expect.element(field('Goods already received, line 1')).toHaveTextContent('Link 24');
  await userEvent.keyboard('{F3}');
  await expect
    .element(screen.getByRole('alert'))
    .toHaveTextContent(/^24 .* came with D\.C\. 55 and aren't linked\. Link them, .* others\.$/);
  await expect.element(field('Goods already received, line 1')).toHaveFocus();
  await userEvent.keyboard('{Enter}');
  await expect.element(screen.getByRole('combobox', { name: 'Add recorded goods' })).toHaveFocus();
  await userEvent.keyboard('{Enter}55{Enter}');
  await expect.element(screen.getByText('55 · 02-05-2026')).toBeVisible();
  await userEvent.keyboard('{F3}');
  await expect
    .poll(bought)
    .toMatchObject([
      { items: [{ batch_number: 'B1', goods_allocations: [{ quantity: 24, reference: '55' }] }] },
    ]);
});

test('a purchase that is saved before the goods are read that came before it waits for them', async () => {
  const goods = lateAnswer<{ data: ReturnType<typeof goodsEntry>[] }>();
  const { screen, field, bought } = await open('/transactions/invoice-inward/new', [
    answered(listInventoryMovements, () => goods.promise),
  ]);
  await userEvent.selectOptions(field('Bill type'), 'Purchase');
  await userEvent.fill(field('Supp. bill no.'), 'P1');
  field('Supplier').element().focus();
  await userEvent.keyboard('ravi{Enter}{F9}neem{Enter}');
  await userEvent.fill(field('Units, line 1'), '24');
  await userEvent.fill(field('Rate incl., line 1'), '90');
  await userEvent.keyboard('{F3}');
  await expect.element(screen.getByText('Looking up what the bill is checked against…')).toBeVisible();
  expect(bought()).toEqual([]);
  goods.resolve({ data: [goodsEntry({ product: 'neem1', document_reference: '55', pending_quantity: 24 })] });
  await expect.element(screen.getByRole('alert')).toHaveTextContent(/^24 .* aren't linked\./);
  await expect.element(field('Goods already received, line 1')).toHaveFocus();
  expect(bought()).toEqual([]);
  await userEvent.keyboard('{Pause}{F3}');
  await expect.poll(bought).toHaveLength(1);
});

test('a load of several products is asked about until each is linked, after all other doubts', async () => {
  const urea = stockItem({ id: 'urea1', name: 'Urea 45kg', sku: 'UR45' });
  const came = { document_reference: '55', pending_quantity: 24 };
  const { screen, field, bought } = await open('/transactions/invoice-inward/new', [
    answered(listItems, [...ITEMS, urea]),
    answered(listInventoryMovements, ({ query }) => ({
      data: [
        goodsEntry({ ...came, id: 'm1', product: 'neem1' }),
        goodsEntry({ ...came, id: 'm2', product: 'urea1' }),
      ].filter(({ product }) => [product, ''].includes(query.product)),
    })),
  ]);
  await userEvent.selectOptions(field('Bill type'), 'Purchase');
  await userEvent.fill(field('Supp. bill no.'), 'P1');
  field('Supplier').element().focus();
  await userEvent.keyboard('ravi{Enter}{F9}neem{Enter}');
  await userEvent.fill(field('Units, line 1'), '24');
  await userEvent.fill(field('Rate incl., line 1'), '90');
  await userEvent.keyboard('{F9}urea{Enter}');
  await userEvent.fill(field('Units, line 2'), '24');
  await userEvent.fill(field('Rate incl., line 2'), '0');
  const alert = screen.getByRole('alert');
  await userEvent.keyboard('{F3}');
  await expect.element(alert).toHaveTextContent(/^Line 2 \(Urea 45kg\): it comes to ₹0\.00\.[^.]*\.$/);
  await userEvent.keyboard('{Pause}{F3}');
  await expect.element(alert).toHaveTextContent(/^24 Neem .* linked\..*24 Urea .* linked\./);
  await expect.element(field('Goods already received, line 1')).toHaveFocus();
  await userEvent.keyboard('{Enter}{Enter}55{Enter}');
  await expect.element(screen.getByText('55 · 02-05-2026')).toBeVisible();
  await userEvent.keyboard('{F3}');
  await expect.element(field('Goods already received, line 2')).toHaveFocus();
  await expect.element(alert).toHaveTextContent(/^24 Urea/);
  expect(bought()).toEqual([]);
  await userEvent.keyboard('{Pause}{F3}');
  await expect.poll(bought).toHaveLength(1);
});

test('goods that two bills sold are not taken back for nothing, nor while the list of these bills is lost', async () => {
  let isLost = true;
  const lines = [SOLD, { ...SOLD, key: 'later', invoice_no: 'S-2', included_unit_price: 236 }];
  const { screen, field, sent, bought } = await open('/transactions/invoice-inward/new', [
    answered(listReturnBillLines, () => {
      if (isLost) throw new TypeError('Failed to fetch');
      return { data: { ...SOLD_BEFORE.data, lines } };
    }),
  ]);
  await userEvent.selectOptions(field('Bill type'), 'Return');
  await userEvent.fill(field('Return no.'), 'R1');
  field('Customer').element().focus();
  await userEvent.keyboard('ravi{Enter}{F9}neem{Enter}');
  await userEvent.fill(field('Units, line 1'), '2');
  await expect.poll(() => sent(listReturnBillLines).length).toBe(2);
  await userEvent.keyboard('{F3}');
  await expect.element(screen.getByRole('alert')).toHaveTextContent('are still being read.');
  isLost = false;
  await expect.element(screen.getByRole('alert')).not.toBeInTheDocument();
  await userEvent.keyboard('{F3}');
  await expect
    .element(screen.getByRole('alert'))
    .toHaveTextContent('choose the bill that the goods come back from');
  await expect.element(field('Original bill, line 1')).toHaveFocus();
  await userEvent.selectOptions(field('Original bill, line 1'), 'later');
  await userEvent.keyboard('{F3}');
  await expect
    .poll(bought)
    .toMatchObject([{ items: [{ quantity: 2, included_unit_price: 236, original_invoice_number: 'S-2' }] }]);
});

test.each<[width: number, height: number, size: TextSizeId]>([
  // A laptop's and a large screen, less the tab strip and the system's own bar, each with the size recommended for it.
  [1366, 668, 'larger'],
  [1920, 950, 'huge'],
  [1536, 741, 'extra-large'],
  [1280, 612, 'larger'],
])(
  'at %i × %i with text "%s" the header, the last line, what is known of it and the net amount are in sight',
  async (...given) => {
    await readAt(...given);
    const { screen, field } = await openSale();
    await userEvent.keyboard('{F9}neem{Enter}3');
    for (const element of [
      field('Bill type'),
      field('Transport'),
      field('Units, line 1'),
      screen.getByRole('status', { name: 'This line' }),
      screen.getByText('Net amount'),
      screen.getByRole('button', { name: 'Save', exact: true }),
    ]) {
      await expect.poll(() => isInSight(element.element())).toBe(true);
    }
  },
);

test('the blank row on which an edit begins stays in sight when the header takes more room', async () => {
  await readAt(1366, 668, 'larger');
  const id = 'bill00000000001';
  const items = Array.from({ length: 8 }, (_, place) => sampleSavedLine({ id: `line${place}` }));
  const { screen, field } = await open(`/transactions/invoices/${id}/edit`, [
    answered(getInvoice, sampleSavedInvoice({ id, items })),
  ]);
  const blank = field('Item, line 9');
  await expect.element(blank).toHaveFocus();
  await expect.poll(() => isInSight(blank.element())).toBe(true);
  // As the party's balance does, which comes later.
  const late = document.createElement('div');
  late.style.height = '2.5rem';
  const grid = screen.getByRole('region', { name: 'Bill lines' }).element();
  const height = grid.clientHeight;
  grid.before(late);
  await expect.poll(() => grid.clientHeight).toBeLessThan(height);
  await expect.poll(() => isInSight(blank.element())).toBe(true);
  late.remove();
});

test('the batch of a purchase whose columns have no room is told below them, where typing moves nothing', async () => {
  await readAt(1366, 668, 'larger');
  const id = 'bill00000000001';
  const line = sampleSavedLine({
    product_id: 'neem1',
    batch_id: 'b7',
    batch_number: 'B7',
    manufactured: '2026-01-31',
    expiry: '2028-01-31',
  });
  const { screen, field } = await open(`/transactions/invoices/${id}/edit`, [
    answered(
      getInvoice,
      sampleSavedInvoice({ id, invoice_type: 'PIN', items: [line, { ...line, id: 'free' }] }),
    ),
  ]);
  await expect.element(field('Item, line 3')).toHaveFocus();
  const bar = screen.getByRole('status', { name: 'This line' });
  await userEvent.click(field('Units, line 2'));
  await expect.element(bar).toHaveTextContent(/Batch B7 ?Mfg\. 31\/01\/2026 ?Exp\. 31\/01\/2028/);
  await userEvent.click(field('Units, line 1'));
  await expect.element(bar).toHaveTextContent(/Batch B7 ?Mfg\. 31\/01\/2026 ?Exp\. 31\/01\/2028/);
  const expiry = bar.getByText('Exp.');
  const place = () => Math.round(expiry.element().getBoundingClientRect().left);
  const before = place();
  await userEvent.fill(field('Units, line 1'), '12345');
  await expect.element(bar).toHaveTextContent(/Line total [\d,]{8}/);
  expect(place()).toBe(before);
  await page.viewport(1920, 1000);
  await expect.element(expiry).not.toBeInTheDocument();
});

test('an item that is out of stock says so on the highlighted row too', async () => {
  const stocked = ITEMS.splice(0, 1, stockItem({ sale_price: 118, quantity_on_hand: 0 }));
  onTestFinished(() => void ITEMS.splice(0, 1, ...stocked));
  const { screen } = await openSale();
  await userEvent.keyboard('{F9}neem');
  const row = screen.getByRole('option', { name: /^Neem Oil/ });
  const stock = row.getByText('0', { exact: true });
  await expect.element(stock).toBeVisible();
  expect(getComputedStyle(stock.element()).color).toBe(getComputedStyle(row.element()).color);
});

test('a bill under entry follows what others sell of its batches', async () => {
  const stocked = (closing_stock: number) => {
    const dates = { manufacturing_date: '', expiry_date: '' };
    const batches = [{ id: 'b1', number: 'B1', ...dates, opening_stock: 0, closing_stock }];
    return stockItem({ sale_price: 118, quantity_on_hand: closing_stock, batches });
  };
  const before = ITEMS.splice(0, 1, stocked(50));
  onTestFinished(() => void ITEMS.splice(0, 1, ...before));
  const short_stock = [{ name: 'Neem Oil', batch_number: 'B1', units: 1 }];
  const { screen, field } = await openSale([answered(createOutwardInvoice, { ...SAVED, short_stock })]);
  await userEvent.keyboard('{F9}neem{Enter}3');
  const stock = (units: string) => screen.getByRole('region', { name: 'Bill lines' }).getByText(units);
  await expect.element(stock('50')).toBeVisible();
  ITEMS.splice(0, 1, stocked(2));
  refreshAnswers();
  await expect.element(stock('2')).toHaveAttribute('title', 'More than the stock on hand');
  await expect.element(field('Units, line 1')).toHaveAttribute('title', 'More than the stock on hand');
  await userEvent.keyboard('{F3}');
  const told = screen.getByText(/More was sold than there is: Neem Oil \(batch B1\) by 1\.$/);
  await expect.element(told.first()).toBeVisible();
});

test('a figure that is being typed when editing pauses is whole once it goes on', async () => {
  const { field, allowEditing } = await openSale();
  await userEvent.keyboard('{F9}neem{Enter}12');
  allowEditing(false);
  await expect.element(field('Units, line 1')).toBeDisabled();
  await userEvent.keyboard('3');
  allowEditing(true);
  await expect.element(field('Units, line 1')).toHaveValue('123');
});

test('a bill that begins while editing is paused has the focus once it goes on', async () => {
  const { field, allowEditing } = await openSale();
  allowEditing(false);
  reloadAccounting();
  await expect.element(field('Bill type')).toBeDisabled();
  allowEditing(true);
  await expect.element(field('Bill type')).toHaveFocus();
});

test('what keeps a bill from being saved stands under it, and the focus goes to the first of it', async () => {
  const { screen, field, asked } = await openSale();
  await userEvent.keyboard('{F9}neem{Enter}{F9}neem{Enter}{F9}neem{Enter}{F9}neem{Enter}{F9}neem{Enter}{F3}');
  const alert = screen.getByRole('alert');
  await expect.element(alert).toHaveTextContent(/Line 1 .*Line 2 .*Line 3 .*…and 2 more\.$/);
  await expect.element(field('Units, line 1')).toHaveFocus();
  expect(asked.some(({ method }) => method === 'POST')).toBe(false);
});

test('a bill that the books refuse stays as it was typed, and the focus in it', async () => {
  const { screen, field, drafts } = await openSale([
    answered(createOutwardInvoice, new Refusal(400, 'The year is closed.')),
  ]);
  await userEvent.keyboard('{F9}neem{Enter}3{F3}');
  await expect.element(screen.getByText('The year is closed.')).toBeVisible();
  await expect.element(field('Units, line 1')).toHaveFocus();
  await expect.element(field('Units, line 1')).toHaveValue('3');
  expect(drafts.drafts.size).toBe(1);
});

test('a bill that the books may have taken without a word is not called a draft', async () => {
  const { router, screen } = await openSale([answered(createOutwardInvoice, new Refusal(502, ''))]);
  await userEvent.keyboard('{F9}neem{Enter}3{F3}');
  await expect.element(screen.getByRole('alert')).toBeVisible();
  void router.navigate({ to: '/' });
  const told = () => document.body.textContent;
  await expect.poll(told).toContain('Look for it in the bill list before entering it again.');
  expect(told()).not.toContain('is kept in Drafts');
});

test('a credit bill takes its party from a saved account', async () => {
  const { screen, field } = await openSale();
  await userEvent.selectOptions(field('Payment'), 'Credit');
  await expect.element(field('GSTIN')).not.toBeInTheDocument();
  await expect.element(field('Place')).toBeDisabled();
  field('Customer').element().focus();
  await userEvent.keyboard('nobody{Enter}{Escape}ravi{Enter}');
  await expect.element(field('Customer')).toHaveValue('Ravi, Tenali');
  await expect.element(screen.getByText('₹1,250.50 Dr')).toBeVisible();
  await userEvent.selectOptions(field('Payment'), 'Cash');
  await userEvent.fill(field('GSTIN'), '37abcde1234f1z');
  await expect.element(field('GSTIN')).toHaveAttribute('aria-invalid', 'true');
  await expect.element(field('GSTIN')).toHaveAttribute('title', 'A GSTIN has 15 characters.');
});

test('a GSTIN that no taxpayer can have is taken by the second save alone', async () => {
  const { screen, field, sold } = await openSale();
  await userEvent.keyboard('{F9}neem{Enter}3');
  await userEvent.fill(field('GSTIN'), '37abcde1234f1z5');
  await userEvent.keyboard('{F3}{F3}');
  await expect.element(screen.getByRole('alert')).toHaveTextContent('37ABCDE1234F1Z5 has a slip');
  await expect.element(field('GSTIN')).toHaveFocus();
  expect(sold()).toEqual([]);
  await userEvent.keyboard('{Pause}{F3}');
  await expect.poll(sold).toHaveLength(1);
});

test('a type whose name nobody has typed is never taken for one', async () => {
  const types = ['Seeds purchase', 'Fertilizers purchase', 'Fertilizers purchase return'].map(name =>
    billBook(name, name.endsWith('return') ? 'PR' : 'PIN', name),
  );
  const { screen, field } = await open('/transactions/invoice-inward/new', [
    recorded('transaction_types', types),
  ]);
  const type = field('Bill type');
  await expect.element(type).toHaveFocus();
  await keysArrive();
  await userEvent.keyboard('fert return{Enter}');
  await expect.element(screen.getByRole('listbox')).toHaveTextContent('No choice begins with “fert return”.');
  await expect.element(type).toHaveValue('');
  await userEvent.keyboard('{Escape}fert{Enter}');
  await expect.element(type).toHaveValue('Fertilizers purchase');
  await expect.element(type).not.toHaveFocus();
});

test('a bill is not saved over a payment that nobody has typed so, though the hand has gone on', async () => {
  const { screen, field, sold } = await openSale();
  await userEvent.keyboard('{Enter}{Enter}{Enter}creditt{Enter}ravi{Enter}{F9}neem{Enter}3{F3}');
  await expect.element(field('Payment')).toHaveFocus();
  await expect.element(screen.getByRole('listbox')).toHaveTextContent('No choice begins with “ravi”.');
  expect(sold()).toEqual([]);
  await userEvent.keyboard('cash{Enter}{F3}');
  await expect.poll(sold).toMatchObject([{ payment_mode: 'cash' }]);
});

test.each([
  ['credit{Enter}ravi', 'The customer is called “credit”, and the bill is for cash.', 'Payment'],
  ['{Enter}ravi', '“ravi” is no listed place, and the bill has no name.', 'Customer'],
  ['ravi{Enter}36aabcg7712k1zi', '“36aabcg7712k1zi” stands in Place', 'Place'],
])('a name that one Enter too many has led astray is asked about: %s', async (typed, doubt, label) => {
  const { screen, field, sold } = await openSale();
  await userEvent.keyboard(`{Enter}{Enter}{Enter}{Enter}${typed}{Enter}{F9}neem{Enter}3{F3}`);
  await expect.element(screen.getByRole('alert')).toHaveTextContent(doubt);
  await expect.element(field(label)).toHaveFocus();
  expect(sold()).toEqual([]);
  await userEvent.keyboard('{Pause}{F3}');
  await expect.poll(sold).toHaveLength(1);
});

test('a buyer with a GSTIN whose name was only typed is asked about, and then chosen by keys', async () => {
  const addresses = RAVI.addresses.map(address => ({ ...address, gstin: '37ABCDE1234F1Z5' }));
  const accounts = [RAVI, sampleAccount({ id: 'agency', display_name: 'Ravi Agencies', addresses })];
  const { screen, field, sold } = await openSale([answered(listAccounts, accounts)]);
  await userEvent.keyboard('{Enter}{Enter}{Enter}{Enter}ravi agencies{Enter}{F9}neem{Enter}3{F3}');
  await expect.element(screen.getByRole('alert')).toHaveTextContent('is a saved account with a GSTIN.');
  await expect.element(field('Customer')).toHaveFocus();
  await userEvent.keyboard('{F2}ravi ag{Enter}{F3}');
  await expect.poll(sold).toMatchObject([{ payment_mode: 'cash', party: { account_id: 'agency' } }]);
});

test.each(['{F3}', '{F10}'])('%s takes the name that was typed last, however its list stands', async save => {
  const urea = stockItem({ id: 'urea1', name: 'Urea 45kg', sku: 'UR45' });
  const { field, sold } = await open(NEW_SALE, [answered(listItems, [...ITEMS, urea])]);
  await expect.element(field('Bill type')).toHaveFocus();
  await keysArrive();
  // One Enter too many opens the list of items under the last line.
  await userEvent.keyboard(`{F9}neem{Enter}3{F9}{Enter}${save}`);
  await expect.poll(sold).toHaveLength(1);
  await expect.element(field('Bill type')).toHaveFocus();
  await keysArrive();
  await userEvent.keyboard('{F9}neem{Enter}2{Escape}{Escape}/narsaiah{Enter}tena');
  await userEvent.keyboard(save);
  await expect.poll(sold).toHaveLength(2);
  expect(sold()[1]).toMatchObject({ party: { name: 'narsaiah' }, items: [{ quantity: 2 }] });
});

test('a bill that its supplier has in the books already is taken by the second save alone', async () => {
  const series = SERIES.map(one => ({ ...one, multi_key: '' }));
  const { screen, field, bought } = await open('/transactions/invoice-inward/new', [
    recorded('document_series', series),
    answered(listEnteredBills, ({ query }) => ({
      data: query.transaction_type === 'buy' ? [{ number: 'INV/900', date: '2026-04-02' }] : [],
    })),
  ]);
  await userEvent.selectOptions(field('Bill type'), 'Purchase');
  await expect.element(field('Book')).toHaveValue('B');
  await userEvent.fill(field('Supp. bill no.'), 'inv-900');
  field('Supplier').element().focus();
  await userEvent.keyboard('ravi{Enter}{F9}neem{Enter}3');
  await userEvent.fill(field('Rate incl., line 1'), '90');
  await userEvent.keyboard('{F3}');
  await expect
    .element(screen.getByRole('alert'))
    .toHaveTextContent('Bill INV/900 of 02-04-2026 from this supplier is already entered.');
  await expect.element(field('Supp. bill no.')).toHaveFocus();
  expect(bought()).toEqual([]);
  await userEvent.keyboard('{Pause}{F3}');
  await expect.poll(bought).toHaveLength(1);
});

test('a missing account is added on the way, and the bill goes on with it', async () => {
  const { router, field, accounts, path } = await openSale();
  await userEvent.keyboard('{F9}neem{Enter}3');
  await expect.element(field('Units, line 1')).toHaveValue('3');
  field('Customer').element().focus();
  await userEvent.keyboard('Sita{Alt>}n{/Alt}');
  await expect.poll(path).toBe('/accounts/add');
  const { entryReturn } = router.state.location.state;
  expect(entryReturn).toMatchObject({ target: { field: 'party' }, name: 'Sita', partyType: 'Customer' });
  accounts.push({ ...RAVI, id: 'sita00000000001', display_name: 'Sita, Guntur', addresses: [] });
  const added = { account: 'sita00000000001', target: { field: 'party' as const }, at: Date.now() };
  await router.navigate({ href: entryReturn?.href ?? '', state: { entryAdded: added }, replace: true });
  await expect.element(field('Customer')).toHaveValue('Sita, Guntur');
  await expect.element(field('Customer')).toHaveFocus();
  await expect.element(field('Units, line 1')).toHaveValue('3');
  expect(router.state.location.state.entryAdded).toBeUndefined();
});

test('whoever loses his bill for a missing account waits for no further try to keep it', async () => {
  const { screen, drafts, field, path } = await openSale();
  drafts.refuses = 507;
  await userEvent.keyboard('{F9}neem{Enter}3');
  field('Customer').element().focus();
  await userEvent.keyboard('Sita{Alt>}n{/Alt}');
  const leave = screen.getByRole('button', { name: 'Leave', exact: true });
  await expect.element(leave).toBeVisible();
  const late = lateAnswer();
  drafts.writesAfter = late.promise;
  onTestFinished(() => late.resolve());
  await userEvent.click(leave);
  await expect.poll(path).toBe('/accounts/add');
});

test.each([
  ['Customer', '/accounts/add'],
  ['Item, line 1', '/stock/groups/new'],
])('whoever leaves "%s" to add a record and adds none comes back to it', async (label, place) => {
  const { router, field, path } = await openSale();
  await userEvent.keyboard('{F9}neem{Enter}3');
  await expect.element(field('Units, line 1')).toHaveValue('3');
  field(label).element().focus();
  await userEvent.keyboard('{Alt>}n{/Alt}');
  await expect.poll(path).toBe(place);
  router.history.back();
  await expect.element(field('Units, line 1')).toHaveValue('3');
  await expect.element(field(label)).toHaveFocus();
});

test('a new bill from the list of drafts begins at its first field', async () => {
  const { screen, field } = await openSale();
  await userEvent.keyboard('{F9}neem{Enter}3{Shift>}{F7}{/Shift}');
  await expect.element(screen.getByRole('grid', { name: 'Drafts of bills' })).toHaveFocus();
  await userEvent.keyboard('{Enter}');
  await expect.element(field('Item, line 1')).toHaveValue('');
  await expect.element(field('Bill type')).toHaveFocus();
});

test('a bill that was left open overnight says which day it is dated on', async () => {
  const { drafts, router, screen, field } = await openSale();
  await userEvent.keyboard('{F9}neem{Enter}3');
  await expect.poll(() => drafts.drafts.size).toBe(1);
  const [draft] = drafts.drafts.values();
  const { invoice, ...bill } = Object(draft?.value);
  drafts.add('night0000000001', {
    ...draft,
    id: 'night0000000001',
    updated: '2026-04-30 20:15:00',
    value: { ...bill, invoice: { ...invoice, invoice_date: '2026-04-30' } },
  });
  await router.navigate({ href: `${NEW_SALE}?draft=night0000000001` });
  const word = screen.getByText(/still has the date on which it was typed, 30-04-2026/);
  await expect.element(word).toBeVisible();
  await userEvent.fill(field('Date'), '01-05-2026');
  await expect.element(word).not.toBeInTheDocument();
});

test('the discounts of a line are typed one after the other, and the focus comes back to the line', async () => {
  const { screen, field } = await openSale();
  await userEvent.keyboard('{F9}neem{Enter}10{F4}');
  await expect.element(field('Discount 1 %')).toHaveFocus();
  await userEvent.keyboard('10{Enter}{Enter}5{Enter}{Enter}{Enter}{Enter}');
  await expect.element(field('Units, line 1')).toHaveFocus();
  await expect.element(screen.getByText('10%+5% = 171.10')).toBeVisible();
  await userEvent.keyboard('{F4}');
  await expect.element(field('Discount 3 %')).toHaveFocus();
  await userEvent.keyboard('{Escape}');
  await expect.element(field('Units, line 1')).toHaveFocus();
});

test('clearing asks first, and a new bill begins', async () => {
  const { screen, field, drafts } = await openSale();
  await userEvent.keyboard('{F9}neem{Enter}3{Alt>}x{/Alt}');
  await expect.element(screen.getByRole('dialog')).toHaveTextContent('Clear this bill?');
  await userEvent.keyboard('{Tab}{Enter}');
  await expect.element(screen.getByText('Bill cleared').first()).toBeVisible();
  await expect.element(field('Bill type')).toHaveFocus();
  await expect.element(field('Item, line 1')).toHaveValue('');
  expect(drafts.drafts.size).toBe(0);
});

test('an alternative keeps the units, and a price that is taken away is asked about once before the save', async () => {
  const gold = stockItem({ id: 'gold', name: 'Neem Gold', sku: 'G1', sale_price: 295, quantity_on_hand: 50 });
  const { screen, field, sold } = await open(NEW_SALE, [
    answered(listItems, [...ITEMS, gold]),
    answered(listItemAlternatives, { data: [{ ...gold, match: 'same', shared: [] }] }),
  ]);
  await expect.element(field('Book')).toHaveValue('S');
  await keysArrive();
  await userEvent.keyboard('{F9}n1{Enter}3{Enter}{Alt>}a{/Alt}');
  await expect.element(screen.getByText('Neem Gold').first()).toBeVisible();
  await userEvent.keyboard('{Enter}3');
  await expect.element(field('Item, line 1')).toHaveValue('Neem Gold');
  await expect.element(field('Units, line 1')).toHaveValue('3');
  await expect.element(field('Gross, line 1')).toHaveValue('885.00');

  await userEvent.keyboard('{Enter}{Delete}{ArrowDown}{F3}');
  await expect
    .element(screen.getByRole('alert'))
    .toHaveTextContent('Line 1 (Neem Gold): it comes to ₹0.00. Enter its price, or save again to keep it.');
  await expect.element(field('Rate incl., line 1')).toHaveFocus();
  expect(sold()).toEqual([]);
  await userEvent.keyboard('{Pause}{F3}');
  await expect.poll(sold).toHaveLength(1);
});

test('whoever puts one doubtful line right is asked again about the other, though not by what others sell', async () => {
  let items = ITEMS;
  const { screen, field, sold } = await openSale([answered(listItems, () => items)]);
  await userEvent.keyboard('{F9}neem{Enter}3{Enter}{Delete}{F9}neem{Enter}4{Enter}{Delete}{F3}');
  const alert = screen.getByRole('alert');
  await expect.element(alert).toHaveTextContent(/Line 1 .*Line 2 /);
  await expect.element(field('Rate incl., line 1')).toHaveFocus();
  await userEvent.keyboard('118{F3}');
  await expect.element(field('Rate incl., line 2')).toHaveFocus();
  await expect.element(alert).toHaveTextContent(/^Line 2 /);
  expect(sold()).toEqual([]);

  const batch = { ...SAMPLE_BATCH, opening_stock: 0 };
  items = [stockItem({ sale_price: 118, quantity_on_hand: 10, batches: [batch] })];
  refreshAnswers();
  await expect.element(field('Batch, line 1')).toBeVisible();
  await userEvent.keyboard('{Pause}{F3}');
  await expect.poll(sold).toHaveLength(1);
});

test('a saved bill is asked about only where it has been changed', async () => {
  const id = 'bill00000000001';
  const free = sampleSavedLine({ excluded_unit_price: 0, included_unit_price: 0, taxable_amount: 0 });
  const items = [free, { ...free, id: 'other', position: 2 }];
  const { screen, field, sent } = await open(`/transactions/invoices/${id}/edit`, [
    answered(getInvoice, sampleSavedInvoice({ id, items })),
    answered(updateInvoice, SAVED),
  ]);
  await userEvent.fill(field('Units, line 2'), '7');
  await userEvent.keyboard('{F3}');
  await expect.element(screen.getByRole('alert')).toHaveTextContent(/^Line 2 /);
  expect(sent(updateInvoice)).toEqual([]);
  await userEvent.keyboard('{Pause}{F3}');
  await expect.poll(() => sent(updateInvoice)).toHaveLength(1);
});

test('who comes back to a bill of several books types its next item, and not over the customer', async () => {
  const expand = { transaction_type: { id: 'sale', invoice_type: 'SIN' } };
  const multi = sampleSeries({ ...SERIES[0], multi_key: 'shop', expand });
  const { router, path, field } = await open(`${NEW_SALE}-multi/shop`, [
    recorded('document_series', [multi]),
  ]);
  await expect.element(field('Customer')).toHaveFocus();
  await userEvent.keyboard('sita{F9}neem{Enter}3{Enter}');
  await expect.poll(path).toContain('draft=');
  await userEvent.keyboard('{F9}');
  await expect.element(field('Item, line 2')).toHaveFocus();
  await router.navigate({ href: '/transactions' });
  await expect.element(field('Customer')).not.toBeInTheDocument();
  router.history.back();
  await expect.element(field('Item, line 2')).toHaveFocus();
  await expect.element(field('Customer')).toHaveValue('sita');
});

test('a charge on a bill of several books gets its category by Enter, and the save asks for it where it is missing', async () => {
  const expand = { transaction_type: { id: 'sale', invoice_type: 'SIN' } };
  const charge = stockItem({ id: 'off', name: 'Round Off', entry_type: 'ADD' });
  const { field, sent } = await open(`${NEW_SALE}-multi/shop`, [
    recorded('document_series', [sampleSeries({ ...SERIES[0], multi_key: 'shop', expand })]),
    answered(listItems, [...ITEMS, charge]),
    answered(listCategories, [
      { id: 'f', name: 'Fertilizers' },
      { id: 't', name: 'Tools' },
    ]),
    answered(createMultiInvoice, { data: { invoiceIDs: ['new'] }, short_stock: [] }),
  ]);
  await expect.element(field('Customer')).toHaveFocus();
  await userEvent.keyboard('{F9}neem{Enter}3{Alt>}c{/Alt}round{Enter}0.50{Enter}');
  const category = field('Bill category, line 2');
  await expect.element(category).toHaveFocus();
  await userEvent.keyboard('{Escape}{F9}{F3}');
  await expect.element(category).toHaveFocus();
  await userEvent.keyboard('{Enter}{ArrowDown}{Enter}');
  await expect.element(field('Item, line 3')).toHaveFocus();
  await userEvent.keyboard('{F3}');
  await expect
    .poll(() => sent(createMultiInvoice))
    .toMatchObject([{ body: { items: [{}, { category_id: 'f' }] } }]);
});

test('a bill that was left at its first field goes on there', async () => {
  const { router, field } = await open('/transactions/invoice-inward/new');
  await expect.element(field('Bill type')).toHaveFocus();
  await userEvent.selectOptions(field('Bill type'), 'Purchase');
  await router.navigate({ href: '/transactions' });
  await expect.element(field('Bill type')).not.toBeInTheDocument();
  router.history.back();
  await expect.element(field('Bill type')).toHaveFocus();
});

test('a key that joins no sale books leads back', async () => {
  const { screen, path } = await open(`${NEW_SALE}-multi/buying`);
  await expect.element(screen.getByText('No sale bill books use this multi key.').first()).toBeVisible();
  await expect.poll(path).toBe('/transactions');
});

/** Whether a click on its middle would reach it. */
function isInSight(element: Element): boolean {
  const { left, top, width, height } = element.getBoundingClientRect();
  return element.contains(document.elementFromPoint(left + width / 2, top + height / 2));
}

test('whoever discards a change begins from the bill as another computer has left it', async () => {
  const id = 'bill00000000001';
  const savedWith = (quantity: number) => sampleSavedInvoice({ id, items: [sampleSavedLine({ quantity })] });
  let bill = savedWith(5);
  const { field } = await open(`/transactions/invoices/${id}/edit`, [answered(getInvoice, () => bill)]);
  await userEvent.fill(field('Units, line 1'), '7');
  bill = savedWith(6);
  await userEvent.keyboard('{Alt>}x{/Alt}');
  await userEvent.keyboard('{Tab}{Enter}');
  await expect.element(field('Units, line 1')).toHaveValue('6');
});

test('whoever takes goods off a bill that came back, dates it later or gives it to somebody else is asked first', async () => {
  const id = 'bill00000000001';
  const saved = sampleSavedInvoice({ id, items: [sampleSavedLine({ quantity: 5 })] });
  const date = addDays(saved.invoice_date, 1);
  const back = { id: 'back', number: 'PSR-1', date, year: '', party: 'Sri Rama Traders', amount: 730.75 };
  const { screen, field, sent } = await open(`/transactions/invoices/${id}/edit`, [
    answered(getInvoice, saved),
    answered(updateInvoice, { short_stock: [] }),
    answered(listBillReturns, { data: [{ ...back, goods: [{ product_id: 'item', quantity: 3 }] }] }),
  ]);
  const alert = screen.getByRole('alert');
  await userEvent.fill(field('Units, line 1'), '2');
  await userEvent.keyboard('{F3}');
  await expect
    .element(alert)
    .toHaveTextContent(
      'More of Urea 45 kg was returned than the bill has now. Return PSR-1 (Sri Rama Traders, ₹730.75) stays as it is.',
    );
  await expect.element(field('Units, line 1')).toHaveFocus();
  await userEvent.fill(field('Units, line 1'), '3');
  await userEvent.click(field('Date'));
  await userEvent.keyboard(`{Home}${formatDate(addDays(date, 1))}{F3}`);
  await expect
    .element(alert)
    .toHaveTextContent(/^Goods came back before the bill's new date\. Return PSR-1 /);
  await expect.element(field('Date')).toHaveFocus();
  field('Customer').element().focus();
  await userEvent.keyboard('ravi{Enter}{F3}');
  await expect.element(alert).toHaveTextContent(/^The bill goes to Ravi, Tenali now\. Return PSR-1 /);
  expect(sent(updateInvoice)).toEqual([]);
  await userEvent.keyboard('{Pause}{F3}');
  await expect.poll(() => sent(updateInvoice).map(({ body }) => body.party.account_id)).toEqual([RAVI.id]);
});

test('a bill that is deleted while it is changed stays on the screen, and its save says so', async () => {
  const id = 'bill00000000001';
  const saved = sampleSavedInvoice({ id, items: [sampleSavedLine({ quantity: 5 })] });
  const gone = new Refusal(404, 'There is no such bill.');
  let isDeleted = false;
  const { screen, field, sent, router } = await open(`/transactions/invoices/${id}/edit`, [
    answered(getInvoice, () => (isDeleted ? gone : saved)),
    answered(updateInvoice, gone),
  ]);
  await userEvent.fill(field('Units, line 1'), '7');
  await expect.poll(() => router.state.location.href).toContain('draft=');
  isDeleted = true;
  const reads = sent(getInvoice).length;
  refreshAnswers();
  await expect.poll(() => sent(getInvoice).length).toBeGreaterThan(reads);
  await userEvent.keyboard('{F3}');
  await expect.element(screen.getByText(/^This document isn't in the books any more/).first()).toBeVisible();
  await expect.element(field('Units, line 1')).toHaveValue('7');

  // Other books open in this tab, which never had it.
  const before = field('Units, line 1').element();
  reloadAccounting();
  await expect.poll(() => before.isConnected).toBe(false);
  await expect.element(field('Units, line 1')).toHaveValue('7');
});
