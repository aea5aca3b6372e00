import { sampleSavedInvoice } from '@zarvo/bill-model/sample-bill';
import { createOutwardInvoice, getInvoice } from '@zarvo/native-contract/books/bills/bills';
import { listItems } from '@zarvo/native-contract/books/items/items';
import { listPlaces } from '@zarvo/native-contract/books/places/places';
import {
  getQuickBill,
  NEW_QUICK_BILL,
  printQuickBill,
  type QuickBillSetup,
  saveQuickBill,
} from '@zarvo/native-contract/books/quick-bill/quick-bill';
import { readGodownStock } from '@zarvo/native-contract/books/stock-pools/stock-pools';
import { Refusal, wrongField } from '@zarvo/service/refusal';
import { afterEach, expect, onTestFinished, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import '~/app/page.css';
import { sampleSeries } from '~/entry/testing/sample-series';
import { queryClient } from '~/runtime/books/query-cache';
import { setControlSession } from '~/runtime/control/control-account';
import { itemMastersQuery } from '~/stock/stock-queries';
import { stockItem } from '~/stock/testing/stock-item';
import { accessibilityFaults } from '~/testing/accessibility';
import { answered, lateAnswer, recorded } from '~/testing/answered';
import { closeApp, openApp } from '~/testing/open-app';
import { billBook } from '../testing/bill-book';

afterEach(closeApp);

const batch = { manufacturing_date: '', expiry_date: '', opening_stock: 0, closing_stock: 5 };
const item = (id: string, name: string, sale_price: number) =>
  stockItem({
    ...{ id, name, sku: id, category: 'k1', sale_price, mrp: sale_price, quantity_on_hand: 5 },
    ...{ product_name: name, technical_name: '', company_name: '' },
    batches: [{ ...batch, id: `b${id}`, number: 'N1' }],
  });
const ITEMS = [
  item('i1', 'Neem Oil 500ml', 118),
  item('i2', 'Urea 45kg', 270),
  item('i3', 'Zinc 1kg', 60),
  item('i4', 'Boron 1kg', 90),
];

const SERIES = sampleSeries({ id: 's1', series: 'C-', current_number: 7, transaction_type: 't1' });
const BILL = sampleSavedInvoice({
  ...{ id: 'n1', invoice_number: 'C-7', series: '', series_number: 0, net_amount: 1260 },
});

async function openQuickBill(
  address: string,
  refusals: (string | Refusal)[] = [],
  books = [SERIES],
  mode?: 'connected_primary',
  itemsCome: Promise<void> = Promise.resolve(),
) {
  const setup: QuickBillSetup = { ...NEW_QUICK_BILL, items: ['i1', 'i2'] };
  const reading = { fails: false };
  const saving = { answer: Promise.resolve() };
  const balances = [{ product: 'i1', location: 'main', quantity: 5 }];
  const locations = [{ id: 'main', name: 'Main', code: '' }];
  const open = await openApp(address, {
    ...(mode && { mode }),
    answers: [
      answered(listItems, async () => {
        await itemsCome;
        return reading.fails ? new Refusal(502, 'The main device is away.') : ITEMS;
      }),
      answered(getQuickBill, () => setup),
      answered(saveQuickBill, ({ body }) => Object.assign(setup, body)),
      recorded('transaction_types', [billBook('t1', 'SIN', 'Retail')]),
      recorded('document_series', books),
      answered(readGodownStock, { data: { locations, balances, last_inward: {}, last_outward: {} } }),
      answered(listPlaces, { data: [{ id: 'p1', name: 'TENALI' }] }),
      answered(createOutwardInvoice, async () => {
        await saving.answer;
        const refusal = refusals.pop();
        if (refusal) return typeof refusal === 'string' ? new Refusal(400, refusal) : refusal;
        return { data: { invoiceID: 'n1' }, short_stock: [] };
      }),
      answered(getInvoice, BILL),
      answered(printQuickBill, { path: '/view', printer: '', printed: false }),
    ],
  });
  const bills = () => open.sent(createOutwardInvoice);
  return { ...open, bills, setup, reading, saving };
}

test('units and the save key make a cash bill; the next customer’s number is typed at once', async () => {
  const { screen, bills } = await openQuickBill('/transactions/quick-bill', ['The books are busy.']);
  const neem = screen.getByLabelText('Neem Oil 500ml units');
  await expect.element(neem).toHaveFocus();
  await expect.element(screen.getByText('C-7', { exact: true })).toBeVisible();
  await userEvent.keyboard('2{Enter}{Enter}+++-');
  await expect.element(screen.getByLabelText('Urea 45kg units')).toHaveValue('2');
  await expect.element(screen.getByText('Net amount ₹776.00')).toBeVisible();
  expect(await accessibilityFaults('main')).toEqual([]);

  await userEvent.keyboard('{F3}');
  await expect.element(screen.getByRole('alert')).toHaveTextContent('The books are busy.');
  await expect.element(neem).toHaveValue('2');
  // From the last field Enter leads to the button that saves.
  await userEvent.keyboard('{Enter}{Enter}');
  await expect.element(screen.getByRole('button', { name: 'Save', exact: true })).toHaveFocus();
  await userEvent.keyboard('{Enter}7{Enter}');
  await expect.element(screen.getByText('Bill C-7 saved')).toBeVisible();
  await expect.element(screen.getByText('₹1,260.00', { exact: true })).toBeVisible();
  await expect.element(neem).toHaveValue('7');
  await expect.element(screen.getByText('Stock 5 · 2 short')).toBeVisible();
  expect(bills()).toHaveLength(2);
  expect(bills()[1]?.body).toMatchObject({
    ...{ payment_mode: 'cash', document_series: 's1', transaction_type: 't1', party: { name: 'Cash' } },
    items: [
      { id: 'i1', quantity: 2, batch_id: 'bi1', stock_location: 'main' },
      { id: 'i2', quantity: 2, included_unit_price: 270 },
    ],
  });
});

test('who types before the items have come has typed their units', async () => {
  const items = lateAnswer();
  const address = '/transactions/quick-bill';
  const { screen, bills } = await openQuickBill(address, [], [SERIES], undefined, items.promise);
  await expect.element(screen.getByRole('status', { name: 'Loading…' })).toBeVisible();
  await userEvent.keyboard('12{Enter}{F3}');
  items.resolve();
  await expect.poll(bills).toMatchObject([{ body: { items: [{ id: 'i1', quantity: 12 }] } }]);
});

test('a name typed onto units or a rate changes neither, and a line without a price is asked about once a bill', async () => {
  const { screen, bills } = await openQuickBill('/transactions/quick-bill');
  const neem = screen.getByLabelText('Neem Oil 500ml units');
  const rate = screen.getByLabelText('Neem Oil 500ml rate including GST');
  await expect.element(neem).toHaveFocus();
  await userEvent.keyboard('2urea1{Enter}{Enter}ng1{Enter}{Enter}');
  await expect.element(neem).toHaveValue('2');
  await expect.element(rate).toHaveValue('118.00');
  for (const bill of [1, 2]) {
    await userEvent.fill(neem, '2');
    await userEvent.fill(rate, '0');
    neem.element().focus();
    await userEvent.keyboard('{F3}');
    await expect.element(screen.getByRole('alert')).toHaveTextContent('it comes to ₹0.00');
    await expect.element(rate).toHaveFocus();
    expect(bills()).toHaveLength(bill - 1);
    await userEvent.keyboard('{Pause}{F3}');
    await expect.poll(bills).toHaveLength(bill);
    await expect.element(neem).toHaveFocus();
  }
});

test('units that one Enter too many has brought onto a rate are told before the save', async () => {
  const { screen, bills } = await openQuickBill('/transactions/quick-bill');
  const alert = screen.getByRole('alert');
  await expect.element(screen.getByLabelText('Neem Oil 500ml units')).toHaveFocus();
  await userEvent.keyboard('{Enter}6{F3}');
  await expect.element(alert).toHaveTextContent('Add at least one item.');
  await userEvent.fill(screen.getByLabelText('Neem Oil 500ml rate including GST'), '118');
  screen.getByLabelText('Neem Oil 500ml units').element().focus();
  await userEvent.keyboard('2{Enter}{Enter}{Enter}6{F3}');
  await expect
    .element(alert)
    .toHaveTextContent(/^Urea 45kg has no units, but its rate was changed from ₹270.00 to ₹6.00\./);
  await expect.element(screen.getByLabelText('Urea 45kg rate including GST')).toHaveFocus();
  expect(bills()).toEqual([]);
  await userEvent.keyboard('{Pause}{F3}');
  await expect.poll(bills).toHaveLength(1);
});

test('a large bill leads to the fields for its buyer, also while they are hidden', async () => {
  const { screen } = await openQuickBill('/transactions/quick-bill');
  await expect.element(screen.getByLabelText('Neem Oil 500ml units')).toHaveFocus();
  await userEvent.keyboard('500');
  await expect.element(screen.getByText('More (F4) shows their fields.')).toBeVisible();
  await userEvent.keyboard('{F4}');
  await expect.element(screen.getByText('Type them above.')).toBeVisible();
});

test('a name typed one step too far back is the customer’s, whom no silent save leaves to the next bill', async () => {
  const { screen } = await openQuickBill('/transactions/quick-bill');
  await expect.element(screen.getByLabelText('Neem Oil 500ml units')).toHaveFocus();
  await userEvent.keyboard('{F4}');
  await userEvent.click(screen.getByLabelText('Customer'));
  await userEvent.keyboard('{Shift>}{Tab}{/Shift}');
  await expect.element(screen.getByRole('link', { name: 'Set up the quick bill' })).toHaveFocus();
  await userEvent.keyboard('narsimha{Enter}');
  await expect.element(screen.getByLabelText('Customer', { exact: true })).toHaveValue('narsimha');
  await expect.element(screen.getByLabelText('Mobile')).toHaveFocus();
  await userEvent.keyboard('{F3}');
  await expect.element(screen.getByRole('alert')).toHaveTextContent('Add at least one item.');
});

test('the menu for the next bill asks before it takes a typed one off the screen', async () => {
  const { screen, bills } = await openQuickBill('/transactions/quick-bill');
  const neem = screen.getByLabelText('Neem Oil 500ml units');
  await expect.element(neem).toHaveFocus();
  await userEvent.keyboard('4{Alt>}1{/Alt}qn');
  const question = screen.getByRole('alertdialog');
  await expect.element(question.getByRole('button', { name: 'Cancel' })).toHaveFocus();
  await expect.element(neem).toHaveValue('4');
  await userEvent.click(question.getByRole('button', { name: 'Leave' }));
  await expect.element(neem).toHaveValue('');
  await expect.element(neem).toHaveFocus();
  // A name alone is lost without a question, and the next customer doesn't get it.
  await userEvent.keyboard('{F4}');
  await userEvent.fill(screen.getByLabelText('Customer'), 'Ramulu');
  await userEvent.keyboard('{Alt>}1{/Alt}qn5{F3}');
  await expect.poll(bills).toMatchObject([{ body: { party: { name: 'Cash' }, items: [{ quantity: 5 }] } }]);
});

test('what was put right is complained about no longer', async () => {
  const { screen, bills } = await openQuickBill('/transactions/quick-bill');
  await expect.element(screen.getByLabelText('Neem Oil 500ml units')).toHaveFocus();
  await userEvent.keyboard('1{F4}');
  await userEvent.fill(screen.getByLabelText('Mobile'), '98480');
  await userEvent.keyboard('{F3}');
  await expect.element(screen.getByRole('alert')).toHaveTextContent('A mobile number has 10 digits.');
  await userEvent.fill(screen.getByLabelText('Mobile'), '+91 98480 22338');
  await expect.element(screen.getByRole('alert')).not.toBeInTheDocument();
  await userEvent.keyboard('{F3}');
  await expect.poll(bills).toMatchObject([{ body: { party: { phone: '9848022338' } } }]);
});

test('a bill that does not print says which one it is, and asks for another printer', async () => {
  const { screen } = await openQuickBill('/transactions/quick-bill');
  const print = vi.fn(async () => Promise.reject(new Error('The printer does not exist.')));
  vi.stubGlobal('zarvo', { ...window.zarvo, print, printers: async () => [] });
  await expect.element(screen.getByLabelText('Neem Oil 500ml units')).toHaveFocus();
  await userEvent.keyboard('1{F10}');
  await expect
    .element(screen.getByText('The bill was saved but did not print. The printer does not exist.').first())
    .toBeVisible();
  await expect.element(screen.getByText('C-7 · Sri Rama Traders · ₹1,260.00').first()).toBeVisible();
  await userEvent.click(screen.getByRole('button', { name: 'Choose printer', includeHidden: true }));
  await expect.poll(() => print.mock.calls).toHaveLength(2);
});

test('a bill that the main device still prints is not told as failed', async () => {
  const { screen } = await openQuickBill('/transactions/quick-bill', [], [SERIES], 'connected_primary');
  await expect.element(screen.getByLabelText('Neem Oil 500ml units')).toHaveFocus();
  await userEvent.keyboard('1{F10}');
  await expect
    .element(
      screen.getByText(
        'Bill C-7 saved. The main device is still printing it: see there whether it comes out.',
      ),
    )
    .toBeVisible();
});

test('what stands in the bill keeps its rate when the office changes prices; what is added next has the new one', async () => {
  const { screen } = await openQuickBill('/transactions/quick-bill');
  await expect.element(screen.getByLabelText('Neem Oil 500ml units')).toHaveFocus();
  await userEvent.keyboard('2');
  const before = ITEMS.splice(0, 2, item('i1', 'Neem Oil 500ml', 130), item('i2', 'Urea 45kg', 300));
  onTestFinished(() => void ITEMS.splice(0, 2, ...before));
  await queryClient.invalidateQueries();
  await expect.element(screen.getByLabelText('Urea 45kg rate including GST')).toHaveValue('300.00');
  await expect.element(screen.getByText('Net amount ₹236.00')).toBeVisible();
});

test('where only expired stock is left, the item says so and not that it is short', async () => {
  const [neem, ...others] = ITEMS;
  const expired = neem?.batches.map(batch => ({ ...batch, expiry_date: '2020-01-31' })) ?? [];
  const two = expired.flatMap(batch => [batch, { ...batch, id: 'b2', number: 'N2' }]);
  const before = ITEMS.splice(0, ITEMS.length, ...(neem ? [{ ...neem, batches: two }] : []), ...others);
  onTestFinished(() => void ITEMS.splice(0, ITEMS.length, ...before));
  const { screen, bills } = await openQuickBill('/transactions/quick-bill');
  await expect.element(screen.getByLabelText('Neem Oil 500ml units')).toHaveFocus();
  await userEvent.keyboard('3');
  await expect.element(screen.getByText('Stock 0 · only expired stock is left')).toBeVisible();
  await userEvent.keyboard('{F3}{Pause}{F3}');
  await expect.poll(() => bills()[0]?.body).toMatchObject({ items: [{ quantity: 3, batch_id: 'bi1' }] });
});

test('a bill whose save is refused takes no key of the next one, until its user has looked', async () => {
  const { screen, bills, saving } = await openQuickBill('/transactions/quick-bill', ['The books are busy.']);
  const neem = screen.getByLabelText('Neem Oil 500ml units');
  const hint = screen.getByText('Escape goes on with this one.');
  await expect.element(neem).toHaveFocus();
  const answer = lateAnswer();
  saving.answer = answer.promise;
  await userEvent.keyboard('2{F3}7{Enter}{Enter}4');
  answer.resolve();
  await expect.element(screen.getByRole('alert').first()).toHaveTextContent('The books are busy.');
  await expect.element(hint).toBeVisible();
  await expect.element(screen.getByText("What you typed after the save wasn't taken.").first()).toBeVisible();

  // He types on, and then rests between two bills.
  await userEvent.keyboard('9{Enter}{F3}{Pause}5{Enter}{F3}');
  await expect.element(hint).toBeVisible();
  await expect.element(neem).toHaveValue('2');
  expect(bills()).toHaveLength(1);

  await userEvent.keyboard('{Pause}{Pause}{Escape}');
  await expect.element(hint).not.toBeInTheDocument();
  await expect.element(neem).toHaveFocus();
  await userEvent.keyboard('3{F3}');
  await expect.element(screen.getByText('Bill C-7 saved')).toBeVisible();
  expect(bills()[1]?.body).toMatchObject({ items: [{ quantity: 3 }] });
});

test('a new sign-in ends a refusal that it mended', async () => {
  const paused = new Refusal(403, 'Your sign-in has run out.', 'EDITING_PAUSED');
  const { screen } = await openQuickBill('/transactions/quick-bill', [paused]);
  await expect.element(screen.getByLabelText('Neem Oil 500ml units')).toHaveFocus();
  await userEvent.keyboard('1{F3}');
  const told = screen.getByRole('alert').first();
  await expect.element(told).toHaveTextContent(paused.message);
  setControlSession(null);
  await expect.element(told).not.toBeInTheDocument();
});

test('a date that the books refuse gets the focus', async () => {
  const refusal = wrongField('book_date', '02-01-2027 is not in these books.');
  const { screen } = await openQuickBill('/transactions/quick-bill', [refusal]);
  await expect.element(screen.getByLabelText('Neem Oil 500ml units')).toHaveFocus();
  await userEvent.keyboard('1{F4}{F3}');
  await expect.element(screen.getByRole('alert')).toHaveTextContent('is not in these books.');
  await expect.element(screen.getByLabelText('Date', { exact: true })).toHaveFocus();
});

test('whoever leaves a bill that is being saved gets to the other screen with its save', async () => {
  const refusals = ['The books are busy.'];
  const { screen, saving, router, path } = await openQuickBill('/transactions/quick-bill', refusals);
  const neem = screen.getByLabelText('Neem Oil 500ml units');
  await expect.element(neem).toHaveFocus();
  const leave = async (save: string) => {
    const answer = lateAnswer();
    saving.answer = answer.promise;
    await userEvent.keyboard(save);
    void router.navigate({ to: '/accounts/places' });
    await userEvent.keyboard('Guntur{Enter}');
    expect(path()).toBe('/transactions/quick-bill');
    answer.resolve();
  };
  await leave('2{F3}');
  await expect.element(screen.getByRole('alert').first()).toHaveTextContent('The books are busy.');
  await expect.element(screen.getByText("What you typed after the save wasn't taken.").first()).toBeVisible();
  await expect.element(neem).toHaveValue('2');
  expect(path()).toBe('/transactions/quick-bill');

  await leave('{Pause}{F3}');
  await expect.poll(path).toBe('/accounts/places');
  await expect.element(screen.getByRole('gridcell', { name: 'GUNTUR' })).toBeVisible();
});

test.each([
  ['cash receipts', 'bn'],
  ['the next quick bill', 'qn'],
])('what is typed for %s stays out of a bill whose save was refused meanwhile', async (_, chosen) => {
  const { screen, bills, saving } = await openQuickBill('/transactions/quick-bill', ['Busy.']);
  const neem = screen.getByLabelText('Neem Oil 500ml units');
  await expect.element(neem).toHaveFocus();
  const answer = lateAnswer();
  saving.answer = answer.promise;
  await userEvent.keyboard(`2{F3}{Alt>}1{/Alt}${chosen}`);
  answer.resolve();
  await expect.element(screen.getByRole('alert').first()).toHaveTextContent('Busy.');
  await userEvent.keyboard('777{Enter}{F3}{Pause}5{Enter}{F3}');
  await expect.element(screen.getByText('Escape goes on with this one.')).toBeVisible();
  await expect.element(neem).toHaveValue('2');
  expect(bills()).toHaveLength(1);
  await userEvent.keyboard('{Pause}{Escape}4');
  await expect.element(neem).toHaveValue('4');
});

test('items that can’t be read anew take no bill from the screen', async () => {
  const { screen, reading } = await openQuickBill('/transactions/quick-bill');
  const neem = screen.getByLabelText('Neem Oil 500ml units');
  await expect.element(neem).toHaveFocus();
  await userEvent.keyboard('3');
  reading.fails = true;
  await queryClient.invalidateQueries();
  expect(queryClient.getQueryState(itemMastersQuery.queryKey)?.status).toBe('error');
  await userEvent.keyboard('1');
  await expect.element(neem).toHaveValue('31');
});

test('on credit the bill asks for a saved account, also where the set-up hides it', async () => {
  const { screen, bills } = await openQuickBill('/transactions/quick-bill');
  await expect.element(screen.getByLabelText('Neem Oil 500ml units')).toHaveFocus();
  await userEvent.keyboard('1{F4}');
  await userEvent.selectOptions(screen.getByLabelText('Payment'), 'credit');
  await userEvent.keyboard('{F4}');
  await expect.element(screen.getByLabelText('Customer')).toBeVisible();
  await expect.element(screen.getByLabelText('Date', { exact: true })).not.toBeInTheDocument();
  await userEvent.keyboard('{F3}');
  await expect.element(screen.getByRole('alert')).toBeVisible();
  await expect.element(screen.getByLabelText('Customer')).toHaveFocus();
  expect(bills()).toHaveLength(0);
});

test.each(['{F3}', '{F10}'])('%s saves what was typed last', async save => {
  const { screen, bills } = await openQuickBill('/transactions/quick-bill');
  await expect.element(screen.getByLabelText('Neem Oil 500ml units')).toHaveFocus();
  await userEvent.keyboard('1{F4}');
  await userEvent.click(screen.getByLabelText('Payment'));
  await userEvent.keyboard(`{Escape}crdit${save}`);
  await expect
    .element(screen.getByRole('listbox'))
    .toHaveTextContent('No choice begins with “crdit”. Go to a choice with ↓, or type its name.');
  expect(bills()).toHaveLength(0);
  await userEvent.keyboard('{Escape}');
  await userEvent.click(screen.getByLabelText('Customer'));
  await userEvent.keyboard(`narsimha${save}`);
  await expect
    .poll(() => bills()[0]?.body)
    .toMatchObject({ party: { name: 'narsimha' }, payment_mode: 'cash' });
});

test('a typed customer stays, though the first letter of "cash" leads past credit', async () => {
  const { screen } = await openQuickBill('/transactions/quick-bill');
  await expect.element(screen.getByLabelText('Neem Oil 500ml units')).toHaveFocus();
  await userEvent.keyboard('{F4}');
  await userEvent.click(screen.getByLabelText('Customer'));
  await userEvent.keyboard('narsimha{Enter}');
  const customer = screen.getByLabelText('Customer', { exact: true });
  const payment = screen.getByLabelText('Payment');
  await userEvent.click(payment);
  await userEvent.keyboard('{Escape}c');
  await expect.element(payment).toHaveValue('credit');
  await expect.element(customer).toHaveValue('');
  await userEvent.keyboard('ash');
  await expect.element(payment).toHaveValue('cash');
  await expect.element(customer).toHaveValue('narsimha');
});

test('a GSTIN of another state makes the tax IGST for as long as it stands there', async () => {
  const { screen } = await openQuickBill('/transactions/quick-bill');
  await expect.element(screen.getByLabelText('Neem Oil 500ml units')).toHaveFocus();
  await userEvent.keyboard('1{F4}');
  await userEvent.fill(screen.getByLabelText('GSTIN'), '36AAAPL1234C1ZT');
  const totals = screen.getByLabelText('Bill totals');
  await expect.element(totals).toHaveTextContent(/Units1IGST18.00/);
  await userEvent.clear(screen.getByLabelText('GSTIN'));
  await expect.element(totals).toHaveTextContent(/Units1GST18.00/);
});

test('a field that is hidden gives the focus back to the first units', async () => {
  const books = [SERIES, { ...SERIES, id: 's2', series: 'D-' }];
  const { screen } = await openQuickBill('/transactions/quick-bill', [], books);
  const neem = screen.getByLabelText('Neem Oil 500ml units');
  await expect.element(neem).toHaveFocus();
  // The bill can't be saved without its book.
  await userEvent.keyboard('1{F3}');
  await expect.element(screen.getByLabelText('Book')).toHaveFocus();
  await userEvent.keyboard('{Enter}{ArrowDown}{Enter}');
  await expect.element(screen.getByText('C-7', { exact: true })).toBeVisible();
  await expect.element(neem).toHaveFocus();
  await userEvent.keyboard('{F4}{Shift>}{Tab}{/Shift}{F4}2');
  await expect.element(neem).toHaveValue('2');
});

test('a book whose name is typed gets all of it, and the units stay', async () => {
  const books = [SERIES, { ...SERIES, id: 's2', series: 'C-B', current_number: 3 }];
  const { screen } = await openQuickBill('/transactions/quick-bill', [], books);
  const neem = screen.getByLabelText('Neem Oil 500ml units');
  await expect.element(neem).toHaveFocus();
  await userEvent.keyboard('2{F3}');
  await expect.element(screen.getByLabelText('Book')).toHaveFocus();
  await userEvent.keyboard('c-b{Enter}');
  await expect.element(screen.getByText('C-B3', { exact: true })).toBeVisible();
  await expect.element(neem).toHaveValue('2');
  await expect.element(neem).toHaveFocus();
});

test('the set-up adds, moves and takes off items, and is saved whole', async () => {
  const { screen, setup } = await openQuickBill('/transactions/quick-bill/setup');
  await expect.element(screen.getByRole('combobox', { name: 'Bill book' })).toHaveFocus();
  await userEvent.click(screen.getByLabelText('GST %'));
  await userEvent.click(screen.getByLabelText('Add item'));
  await userEvent.keyboard('zinc{Enter}{F3}');
  await expect.element(screen.getByText(/^Saved\. Every device/)).toBeVisible();
  await userEvent.keyboard('boron{Enter}');
  await expect.element(screen.getByText('4 of up to 20 items')).toBeVisible();
  expect(await accessibilityFaults('main')).toEqual([]);
  await userEvent.click(screen.getByRole('gridcell', { name: 'Zinc 1kg' }));
  await userEvent.keyboard('{ArrowLeft}1{Enter}');
  await userEvent.click(screen.getByRole('gridcell', { name: 'Urea 45kg' }));
  await userEvent.keyboard('{Control>}{Delete}{/Control}{F3}');
  await expect.element(screen.getByText(/^Saved\. Every device/)).toBeVisible();
  expect(setup).toMatchObject({ items: ['i3', 'i1', 'i4'], shown: ['gst'] });

  await userEvent.fill(screen.getByLabelText('Copies'), '1');
  // Somebody else changes it meanwhile.
  Object.assign(setup, { items: ['i3', 'i1', 'i4', 'i2'], copies: 3 });
  await userEvent.keyboard('{F3}');
  await expect
    .element(screen.getByText('Somebody had meanwhile set Copies to 3: what you typed stands now.'))
    .toBeVisible();
  expect(setup).toMatchObject({ items: ['i3', 'i1', 'i4', 'i2'], copies: 1 });
});
