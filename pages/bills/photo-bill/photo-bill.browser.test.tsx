import { sampleRead, sampleReadCharge, sampleReadLine } from '@zarvo/bill-model/bill-read/sample-read';
import { sampleSavedInvoice } from '@zarvo/bill-model/sample-bill';
import { listAccounts } from '@zarvo/native-contract/books/accounts/accounts';
import { readBill, reportBillRead } from '@zarvo/native-contract/books/bill-reads/bill-reads';
import {
  type EnteredBill,
  listEnteredBills,
  listReturnBillLines,
} from '@zarvo/native-contract/books/bills/bill-lookups';
import { createInwardInvoice, getInvoice } from '@zarvo/native-contract/books/bills/bills';
import { listInventoryMovements } from '@zarvo/native-contract/books/goods-movements/inventory-movements';
import { listGstRates, listItems } from '@zarvo/native-contract/books/items/items';
import { afterEach, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import '~/app/page.css';
import { sampleSeries } from '~/entry/testing/sample-series';
import { blankAddress } from '~/masters/account-addresses';
import { sampleAccount } from '~/masters/testing/sample-account';
import {
  keepPhotoBill,
  photoBillState,
  resetPhotoBill,
  updatePhotoBill,
} from '~/runtime/photo-bill/photo-bill-store';
import { photoFromFile } from '~/runtime/photo-bill/photos';
import { stockItem } from '~/stock/testing/stock-item';
import { accessibilityFaults } from '~/testing/accessibility';
import { type Answered, answered, lateAnswer, recorded } from '~/testing/answered';
import { DraftBooks } from '~/testing/draft-books';
import { closeApp, openApp } from '~/testing/open-app';
import { billBook } from '../testing/bill-book';
import { goodsEntry } from '../testing/goods-entry';

afterEach(async () => {
  resetPhotoBill();
  await keepPhotoBill();
  await closeApp();
});

const GSTIN = '29ABCDE1234F1ZW';
const KAVERI = sampleAccount({
  id: 'kaveri000000001',
  display_name: 'Kaveri Agro',
  addresses: [
    { ...blankAddress, id: 'home', account: 'kaveri', gstin: GSTIN, state_code: '29', place: 'Hubli' },
  ],
});
const ITEMS = [
  stockItem({ id: 'freight', name: 'Freight', entry_type: 'ADD', gst_rate: 0 }),
  stockItem({
    ...{ id: 'urea', name: 'Urea 45kg', gst_rate: 5, purchase_price: 90 },
    ...{ quantity_conversion_factor: 45, converted_unit: 'kg' },
  }),
  stockItem({ id: 'neem', name: 'Neem Oil 1ltr', purchase_price: 200 }),
];
const SHOP = [
  recorded('transaction_types', [billBook('buy', 'PIN', 'Purchase')]),
  recorded('document_series', [sampleSeries({ id: 'B', series: 'B-', transaction_type: 'buy' })]),
  answered(listItems, ITEMS),
  answered(listGstRates, { data: [0, 5, 18] }),
  answered(listEnteredBills, { data: [] }),
  answered(listInventoryMovements, { data: [] }),
  answered(createInwardInvoice, { invoiceID: 'saved' }),
  answered(reportBillRead, undefined),
  answered(getInvoice, sampleSavedInvoice()),
];
const READ = sampleRead({
  lines: [
    sampleReadLine({ item_id: 'urea' }),
    sampleReadLine({ description: 'NEEM 1L', item_id: 'neem', confidence: 'low', gst_rate: 18 }),
  ],
  totals: { taxable: 2000, cgst: 0, sgst: 0, igst: 230, net: 2230 },
});

/** Books with these accounts, in which these bills of the supplier with the same kind of goods are entered already. */
async function open(
  accounts = [KAVERI],
  entered: EnteredBill[] = [],
  read = READ,
  more: readonly Answered[] = [],
) {
  const drafts = new DraftBooks();
  const history = { lines: [], previous_year: '', notice: '' };
  const app = await openApp('/transactions/invoice-inward/photos', {
    answers: [
      ...more,
      ...drafts.answers,
      answered(readBill, read),
      answered(listReturnBillLines, ({ query }) => ({
        data: { ...history, entered: query.transaction_type === 'buy' ? entered : [] },
      })),
      answered(listAccounts, () => accounts),
      ...SHOP,
    ],
  });
  return {
    ...app,
    drafts,
    field: (label: string) => app.screen.getByLabelText(label, { exact: true }),
    button: (name: string) => app.screen.getByRole('button', { name }),
  };
}

async function addPhoto(): Promise<void> {
  const canvas = new OffscreenCanvas(60, 80);
  canvas.getContext('2d')?.fillRect(0, 0, 5, 5);
  const photo = await photoFromFile(await canvas.convertToBlob());
  updatePhotoBill(bill => ({ ...bill, photos: [...bill.photos, photo] }));
}

type OpenPhotos = Awaited<ReturnType<typeof open>>;

/** The photos are read, and the focus is where the lines begin. */
async function readPhoto({ button, screen }: OpenPhotos): Promise<void> {
  await addPhoto();
  await expect.element(button('Read the bill')).toBeEnabled();
  await button('Read the bill').click();
  await expect.element(screen.getByRole('heading', { name: /lines? read/ })).toHaveFocus();
}

async function openRead(read = READ, more: readonly Answered[] = []): Promise<OpenPhotos> {
  const app = await open([KAVERI], [], read, more);
  await readPhoto(app);
  return app;
}

test('a read bill is finished and saved by keys alone, and the books learn what its lines are', async () => {
  const { screen, field, drafts, sent, button } = await openRead();
  await expect.poll(() => [...drafts.drafts.values()]).toMatchObject([{ party: 'Kaveri Agro', lines: 2 }]);
  const [draft] = drafts.drafts.values();
  expect(await accessibilityFaults('main')).toEqual([]);

  await userEvent.keyboard('{F3}');
  await expect.element(screen.getByRole('alert')).toHaveTextContent('Line 2 (NEEM 1L): choose its item.');
  await expect.element(field('Item, line 2')).toHaveFocus();
  await userEvent.keyboard('{Tab}{Enter}');
  await expect.element(field('Units, line 2')).toHaveFocus();
  await expect.element(screen.getByRole('alert')).not.toBeInTheDocument();
  await userEvent.keyboard('8{F3}');

  await expect
    .poll(() => sent(createInwardInvoice))
    .toMatchObject([
      {
        request: { url: `${createInwardInvoice.path}?finishes_draft=${draft?.id}.1` },
        body: {
          invoice_number: 'KA/12',
          invoice_date: '2026-04-10',
          document_series: 'B',
          party: { account_id: KAVERI.id },
          items: [
            { id: 'urea', quantity: 10, excluded_unit_price: 100 },
            { id: 'neem', quantity: 8, excluded_unit_price: 100 },
          ],
        },
      },
    ]);
  await expect
    .poll(() => sent(reportBillRead))
    .toMatchObject([
      {
        body: {
          reads: ['read'],
          items: [
            { item_id: 'urea', changed: false },
            { description: 'NEEM 1L', item_id: 'neem', changed: true },
          ],
        },
      },
    ]);
  await expect.element(button('Photograph the bill')).toHaveFocus();
});

test('a read bill whose goods came before it is saved by the second key alone, however late that is known', async () => {
  const read = sampleRead({ lines: [sampleReadLine({ item_id: 'urea' })] });
  const came = goodsEntry({ product: 'urea', document_reference: '55', pending_quantity: 10 });
  const goods = lateAnswer<{ data: (typeof came)[] }>();
  const { screen, sent } = await openRead(read, [answered(listInventoryMovements, () => goods.promise)]);
  await userEvent.keyboard('{F3}');
  await expect.element(screen.getByText('Looking up what the bill is checked against…')).toBeVisible();
  expect(sent(createInwardInvoice)).toEqual([]);
  goods.resolve({ data: [came] });
  await expect
    .element(screen.getByRole('alert'))
    .toHaveTextContent(/10 Urea .* aren't linked\. .* Save the bill as a draft to link them there\.$/);
  expect(sent(createInwardInvoice)).toEqual([]);
  await userEvent.keyboard('{Pause}{F3}');
  await expect.poll(() => sent(createInwardInvoice)).toHaveLength(1);
});

test('a credit note is saved as a purchase only by a second key, and a part of a pack is marked on its line', async () => {
  const says = "This says CREDIT NOTE: it's no purchase bill.";
  const line = sampleReadLine({ item_id: 'urea', units: 4.25, gross: 425, taxable: 425 });
  const read = sampleRead({ lines: [line], other_paper: 'CREDIT NOTE', checks: [says] });
  const { screen, field, sent } = await openRead(read);
  await expect.element(screen.getByText('CREDIT NOTE', { exact: true })).toBeVisible();
  await expect.element(screen.getByText(/^4\.25 packs of 45 KG aren't whole ones/)).toBeVisible();
  await userEvent.keyboard('{F3}');
  await expect.element(screen.getByRole('alert')).toHaveTextContent(`${says} Save again to take it as one.`);
  await expect.element(field('Bill no.')).toHaveFocus();
  expect(sent(createInwardInvoice)).toEqual([]);
  await userEvent.keyboard('{Pause}{F3}');
  await expect.poll(() => sent(createInwardInvoice)).toHaveLength(1);
});

test('the focus goes to the field of a read bill that is wrong', async () => {
  const { screen, field } = await openRead(
    sampleRead({ invoice_number: '', lines: [sampleReadLine({ item_id: 'urea' })] }),
  );
  await userEvent.keyboard('{F3}');
  await expect.element(screen.getByRole('alert')).toHaveTextContent(/bill number/i);
  await expect.element(field('Bill no.')).toHaveFocus();
});

test('a bill that is entered already is stopped before it is read', async () => {
  const { screen, field, button, sent } = await open([KAVERI], [{ number: 'ka-12 ', date: '2026-04-10' }]);
  await addPhoto();
  await expect.element(button('Read the bill')).toBeEnabled();
  const qr = { sellerGstin: GSTIN, buyerGstin: '', number: 'KA/12', type: 'INV', date: '2026-04-10' };
  updatePhotoBill(bill => ({
    ...bill,
    qr: { ...qr, total: 2230, items: 2, mainHsn: '3102', irn: 'irn', irnDate: '' },
  }));
  await expect.element(button('Read the bill')).toBeDisabled();
  const reason = 'Bill KA/12 from this supplier is already entered.';
  await expect.element(screen.getByText(reason).first()).toBeVisible();
  await expect.element(field('Supplier')).toHaveValue('Kaveri Agro');
  // A misread number is put right by hand.
  await userEvent.fill(field('Bill no.'), 'KA/13');
  await expect.element(button('Read the bill')).toBeEnabled();
  expect(sent(readBill)).toEqual([]);
});

test('held in Drafts, the bill is finished on the bill screen, with the item that it lacked', async () => {
  const { screen, field, button, sent, path } = await openRead();
  await screen.getByRole('button', { name: 'Leave out' }).first().click();
  await userEvent.keyboard('{F7}');
  await expect.element(button('Photograph the bill')).toBeVisible();
  await expect.poll(() => photoBillState().draft).toBeNull();
  await button('Open').click();
  await expect.element(field('Item, line 1')).toHaveValue('NEEM 1L');
  expect(path()).toMatch(/^\/transactions\/invoice-inward\/new\?draft=/);

  await userEvent.keyboard('{F3}');
  await expect.element(screen.getByRole('alert')).toHaveTextContent('Line 1 (NEEM 1L): choose its item.');
  // The photos aren't here, and the cell may cut the name.
  const printed = screen.getByRole('status', { name: 'This line' });
  await expect.element(printed).toHaveTextContent(/^NEEM 1L ?Quantity 10 BAG ?Rate 100.00/);
  await userEvent.fill(field('Item, line 1'), 'neem');
  await userEvent.keyboard('{Enter}');
  // What the user adds takes no printed line's place.
  await userEvent.fill(field('Item, line 2'), 'urea');
  await userEvent.keyboard('{Enter}5{F3}');
  await expect
    .poll(() => sent(reportBillRead))
    .toMatchObject([
      {
        body: {
          items: [{ item_id: '' }, { description: 'NEEM 1L', item_id: 'neem' }],
          // With the figures that were read, not with what neem usually costs.
          saved: {
            lines: [
              { read: 2, units: 10, rate: 100, gst: 18 },
              { read: 0, item_id: 'urea' },
            ],
          },
        },
      },
    ]);
});

test('a supplier whom the books lack is made from what was read of him', async () => {
  const accounts: (typeof KAVERI)[] = [];
  const { screen, field, button, path, router } = await open(accounts);
  await addPhoto();
  await button('Read the bill').click();
  await expect.element(screen.getByText(`No account has GSTIN ${GSTIN}.`)).toBeVisible();
  await expect.element(button('Save as draft')).toBeDisabled();
  await button('New supplier: Kaveri Agro').click();
  await expect.poll(path).toBe('/accounts/add');
  expect(router.state.location.state.entryReturn).toMatchObject({
    partyType: 'Supplier',
    party: { gstin: GSTIN, state_code: '29', pan: 'ABCDE1234F', trade_name: 'Kaveri Agro' },
  });
  accounts.push(KAVERI);
  await router.navigate({
    to: '/transactions/invoice-inward/photos',
    state: { entryAdded: { account: KAVERI.id, target: { field: 'party' }, at: Date.now() } },
  });
  await expect.element(field('Supplier')).toHaveValue('Kaveri Agro');
  await expect.element(button('Save as draft')).toBeEnabled();
  // He is in another state.
  await expect.element(field('IGST %, line 1')).toHaveValue('5');
});

test('a line tells how it came to its item, and a charge is chosen or left out', async () => {
  const read = sampleRead({
    lines: [sampleReadLine({ item_id: 'urea', taxable: 1200 })],
    charges: [sampleReadCharge({ label: 'LORRY', amount: 40 })],
    totals: { ...READ.result.totals, net: 1090 },
  });
  const { screen, field, button } = await openRead(read);
  await expect.element(screen.getByText('Matched')).toBeVisible();
  await expect.element(screen.getByText('bill 1,200.00')).toBeVisible();
  await userEvent.fill(field('Item, line 1'), 'neem');
  await userEvent.keyboard('{Enter}');
  await expect.element(screen.getByText('Chosen')).toBeVisible();
  await userEvent.fill(field('Item, line 1'), 'urea');
  await userEvent.keyboard('{Enter}');
  await expect.element(screen.getByText('Matched')).toBeVisible();

  const stop = screen.getByText('Charge LORRY: choose its charge, or leave it out.');
  await expect.element(stop).toBeVisible();
  await button('Leave out').last().click();
  await expect.element(stop).not.toBeInTheDocument();
  await button('Put back').click();
  await userEvent.selectOptions(field('Charge for LORRY'), 'Freight');
  await expect.element(field('Amount of LORRY')).toHaveValue('40.00');
  await expect.element(screen.getByText('₹1,090.00', { exact: true }).last()).toBeVisible();
  await expect.element(screen.getByText(/The bill's total/)).not.toBeInTheDocument();
  await userEvent.fill(field('Units, line 1'), '9');
  await expect.element(screen.getByText(/^The bill's total is ₹1,090.00/)).toBeVisible();
});

test('a bill that is started over takes along its draft and why it was not saved', async () => {
  const app = await openRead();
  const { screen, drafts, button } = app;
  await expect.poll(() => drafts.drafts.size).toBe(1);
  await userEvent.keyboard('{F3}');
  await expect.element(screen.getByRole('alert')).toHaveTextContent('The bill was not saved');
  await userEvent.keyboard('{Alt>}x{/Alt}');
  await expect.element(button('Cancel')).toHaveFocus();
  await userEvent.keyboard('{Tab}{Enter}');
  await expect.element(button('Photograph the bill')).toBeVisible();
  expect(drafts.drafts.size).toBe(0);
  await readPhoto(app);
  await expect.element(screen.getByRole('alert')).not.toBeInTheDocument();
});
