/*
 * Checks how a photo bill fills itself in from a QR code or a read answer, and what
 * photoBillFromState then makes of it. Most tests start with settled, which repeats
 * settledPhotoBill over the small set of books in BOOKS until nothing changes. Some then change
 * the party, a line or a field as a user would and settle or convert the bill again. The amounts
 * are chosen so that a change of tax, or a total off by paise, shows in the result.
 */
import type { EinvoiceQr } from '@zarvo/bill-model/bill-read/read-entries';
import { sampleRead, sampleReadLine, sampleStockItem } from '@zarvo/bill-model/bill-read/sample-read';
import { godownStockMap } from '@zarvo/bill-model/line-godowns';
import type { BillReadResult } from '@zarvo/native-contract/books/bill-reads/bill-reads';
import { expect, test } from 'vitest';
import { blankAddress } from '~/masters/account-addresses';
import { sampleAccount } from '~/masters/testing/sample-account';
import { emptyPhotoBill, type PhotoBillState } from '~/runtime/photo-bill/photo-bill';
import { partyFromAccount, partyOptions } from '../bill-party';
import { photoBillFromState } from './photo-bill-from-state';
import { type PhotoBillBooks, settledPhotoBill, withParty } from './read-bill';

/**
 * The first two digits of a GSTIN are its state. With companyState 37, the first is a supplier in
 * the same state, taxed with CGST and SGST, and the second one from another state, taxed with
 * IGST.
 */
const [HERE, ELSEWHERE] = ['37ABCDE1234F1ZV', '29ABCDE1234F1ZW'];
const account = (id: string, gstin: string) => {
  const address = { ...blankAddress, id: `${id}-home`, account: id, gstin, state_code: gstin.slice(0, 2) };
  return sampleAccount({ id, display_name: id, addresses: [address] });
};
/**
 * The third account has no GSTIN and so no state code either; no supplier GSTIN leads to it, and
 * tests have to choose it by hand.
 */
const [near, far, unregistered] = [account('near', HERE), account('far', ELSEWHERE), account('small', '')];

/**
 * One type and two books, but booksOfType drops the one with a multi_key, so just one is left to
 * take. The list of items sold before is undefined, which means not come yet, unlike an empty
 * list.
 */
const BOOKS: PhotoBillBooks = {
  companyState: '37',
  parties: partyOptions([near, far, unregistered]),
  items: [sampleStockItem({ id: 'item', gst_rate: 18 })],
  gstRates: [0, 5, 18],
  types: [{ id: 'buy', invoice_type: 'PIN', description: 'Purchase', item_categories: [] }],
  series: [
    { id: 'many', multi_key: 'all' },
    { id: 'book', multi_key: '' },
  ].map(book => ({
    ...book,
    series: 'B-',
    current_number: 1,
    accounting_transaction_type: '',
    transaction_type: 'buy',
  })),
  bought: undefined,
};
const QR: EinvoiceQr = {
  sellerGstin: HERE,
  buyerGstin: '',
  number: 'QR/1',
  type: 'INV',
  date: '2026-05-01',
  total: 118,
  items: 1,
  mainHsn: '',
  irn: '',
  irnDate: '',
};

/** The bill after all steps that nobody has to choose, taken as the screen takes them: one after the other. */
function settled(bill: Partial<PhotoBillState>, books = BOOKS): PhotoBillState {
  let state: PhotoBillState = { ...emptyPhotoBill, ...bill };
  // Stops by identity, so settledPhotoBill must return the very same object when nothing is left
  // to do; a fresh copy each time would loop forever. One pass may not be enough: books are
  // offered by the type already in the fields, so the book can only follow in the pass after the
  // type.
  for (let next = settledPhotoBill(state, books); next !== state; next = settledPhotoBill(state, books)) {
    state = next;
  }
  return state;
}

/**
 * The overrides come last, so a test can replace the supplier or the lines.
 */
const read = (result: Partial<BillReadResult> = {}) =>
  sampleRead({ supplier_gstin: HERE, lines: [sampleReadLine({ gst_rate: 18 })], ...result });

test('a QR code alone says whose bill it is, and the only type and book are taken', () => {
  expect(settled({ qr: QR })).toMatchObject({
    header: { source: 'qr', supplierGstin: HERE },
    party: { account_id: 'near' },
    fields: {
      invoice_number: 'QR/1',
      invoice_date: '2026-05-01',
      transaction_type: 'buy',
      document_series: 'book',
      payment_mode: 'credit',
    },
  });
});

test('an answer waits for the items, and then the party and what was typed stay with the same supplier', () => {
  const answered = read();
  // Without items the answer can't be matched, so it has to stay in place untouched for a later
  // pass.
  expect(settled({ answered }, { ...BOOKS, items: undefined }).answered).toBe(answered);

  const first = settled({ answered });
  expect(first).toMatchObject({
    answered: null,
    read: answered,
    party: { account_id: 'near' },
    lines: [{ match: 'model', line: { net_amount: 1180 } }],
    record: { reads: ['read'], party: 'near' },
  });
  // Stands for a user who chose another account, typed a number and emptied the date.
  const typed = {
    ...first,
    party: partyFromAccount(unregistered),
    fields: first.fields && { ...first.fields, invoice_number: 'MY/1', invoice_date: '' },
  };
  // The header's GSTIN is compared, not that of the chosen account, so the choice survives a
  // second read of the same supplier. The typed number wins over KA/13, while the empty date is
  // filled from the read.
  expect(settled({ ...typed, answered: read({ invoice_number: 'KA/13' }) })).toMatchObject({
    party: { account_id: 'small' },
    fields: { invoice_number: 'MY/1', invoice_date: '2026-04-10' },
  });
  // Another GSTIN drops both the chosen account and the typed fields, and the line moves from CGST
  // and SGST to IGST.
  expect(settled({ ...typed, answered: read({ supplier_gstin: ELSEWHERE }) })).toMatchObject({
    party: { account_id: 'far' },
    fields: { invoice_number: 'KA/12' },
    lines: [{ line: { igst_rate: 18, cgst_rate: 0 } }],
  });
});

test('another supplier changes the tax of the lines, never what the bill comes to', () => {
  // 18% of 1001 is 180.18, so the net is 1181.18, whether it is split into two halves of 90.09 or
  // charged as one IGST amount.
  const bill = settled({ answered: read({ lines: [sampleReadLine({ gst_rate: 18, gross: 1001 })] }) });
  const facts = { companyState: '37', selfDetails: 'us' };
  const [option] = far.addresses;
  const igst = withParty(bill, partyFromAccount(far, option), '37');
  expect(igst.lines[0]?.line).toMatchObject({ igst_amount: 180.18, cgst_amount: 0 });
  for (const party of [null, partyFromAccount(unregistered), partyFromAccount(far, option)]) {
    expect(photoBillFromState(withParty(bill, party, '37'), facts).totals.net).toBe(1181.18);
  }
});

test('a bill whose GSTIN the photo does not show is priced for whoever it turns out to be from', () => {
  // With no GSTIN read, the printed CGST and SGST of 90 each are what makes photoBillTax treat the
  // supplier as registered. Choosing the near account later must then leave the price at 100.
  const totals = { taxable: 1000, cgst: 90, sgst: 90, igst: 0, net: 1180 };
  const lines = [sampleReadLine({ gst_rate: null })];
  const bill = settled({ answered: read({ supplier_gstin: '', lines, totals }) });
  const [home] = near.addresses;
  for (const party of [null, partyFromAccount(near, home)]) {
    expect(withParty(bill, party, '37').lines[0]?.line).toMatchObject({ unit_price: 100, net_amount: 1180 });
  }
});

test('the bill comes to its printed total, also where its last item is chosen by hand', () => {
  const roundOff = sampleStockItem({ id: 'up', name: 'Round off', entry_type: 'ADD', gst_rate: 0 });
  const items = [...(BOOKS.items ?? []), roundOff];
  // The line comes to 1180 and the bill prints 1180.02, so a charge of 0.02 on the round-off item
  // has to close the gap.
  const totals = { taxable: 1000, cgst: 90.01, sgst: 90.01, igst: 0, net: 1180.02 };
  const facts = { companyState: '37', selfDetails: 'us' };
  const whole = settled({ answered: read({ totals }) }, { ...BOOKS, items });
  expect(photoBillFromState(whole, facts).totals.net).toBe(1180.02);

  // A line of low confidence gets no item by itself, so there is no round-off yet. Once the line
  // is put in, the next settling has to add it, though the answer was used up long before.
  const lines = [sampleReadLine({ gst_rate: 18, confidence: 'low' })];
  const open = settled({ answered: read({ lines, totals }) }, { ...BOOKS, items });
  expect(open.charges).toEqual([]);
  const chosen = open.lines.map(entry => ({ ...entry, line: whole.lines[0]?.line ?? null }));
  const done = settled({ ...open, lines: chosen }, { ...BOOKS, items });
  expect(photoBillFromState(done, facts).totals.net).toBe(1180.02);
});

test('what the supplier sold before is written into the record when it comes', () => {
  const bill = settled({ answered: read() });
  // The record starts with an empty list, as no party was known before the answer came. A single
  // pass is enough to copy the ids in.
  expect(settledPhotoBill(bill, { ...BOOKS, bought: ['item'] }).record?.bought).toEqual(['item']);
});

test('the books get the lines that have their item; Drafts keep the printed name of the others', () => {
  // One line for each case: matched to its item, left without one, and skipped below by its id,
  // which counts from 1.
  const lines = [
    sampleReadLine(),
    sampleReadLine({ description: 'NEEM 1L', confidence: 'low', batch: 'nb1', expiry_date: '2027-02' }),
    sampleReadLine({ description: 'LEFT OUT' }),
  ];
  const bill = settled({ answered: read({ lines }) });
  // Due before it is posted, on purpose: the draft is expected to move the due date up to the
  // posting date.
  const early = bill.fields && { ...bill.fields, posting_date: '2026-04-20', due_date: '2026-04-01' };
  const some = {
    ...bill,
    fields: early,
    lines: bill.lines.map(line => ({ ...line, skipped: line.id === '3' })),
  };
  const stock = {
    ...{ locations: [{ id: 'main', name: 'Main', code: '' }], balances: [] },
    ...{ last_inward: { item: 'main' }, last_outward: {} },
  };
  const godowns = { stock, map: godownStockMap(stock) };
  const { lines: sent, draft } = photoBillFromState(some, { companyState: '37', selfDetails: 'us', godowns });
  // Only the matched line is sent, with the godown where its item last came in. The draft also
  // keeps the unmatched line, with its batch in capitals and its expiry of 2027-02 as the last day
  // of that month. The skipped line is in neither, yet the stored read still has all three.
  expect(sent).toMatchObject([{ id: '1', stock_location: 'main' }]);
  expect(draft).toMatchObject({
    summary: { kind: 'PIN', party: 'near', number: 'KA/12', lines: 2 },
    value: {
      invoice: { due_date: '2026-04-20', delivery_date: '2026-04-20', self_details_id: 'us' },
      lines: [
        { id: '1', stock_location: 'main' },
        { id: '2', name: 'NEEM 1L', batch_number: 'NB1', expiry: '2027-02-28' },
      ],
      read: { lines: [{}, {}, {}] },
    },
  });
  // With neither a party nor own details there is no draft at all.
  expect(
    photoBillFromState({ ...some, party: null }, { companyState: '37', selfDetails: '' }).draft,
  ).toBeUndefined();
});
