/*
 * Tests notes, other purchases and other sales through the paths of a sample shop, from the typed
 * document to balances, stock and GST lines. Most tests start from LINE, fill in amounts and wrap
 * the result with creditNote, while those about entered bills use typedNote. Amounts sent and read
 * are in rupees, but balances come straight from the database in paise. Each test opens its own
 * shop, so numbers such as CNI-1 start afresh.
 */
import { BLANK_PARTY } from '@zarvo/bill-model/bill-draft';
import { blankNoteLine, inclusiveNoteLine, patchNoteLine } from '@zarvo/bill-model/note';
import type { EnteredBill } from '@zarvo/native-contract/books/bills/bill-lookups';
import type { SavedInvoice } from '@zarvo/native-contract/books/documents/saved-invoice';
import type { NoteDocument, NoteLine } from '@zarvo/native-contract/books/notes/notes';
import { run, value } from '@zarvo/service/database';
import { expect, test } from 'vitest';
import { type SampleShop, sampleShop } from '../../testing/sample-shop';
import { gstLines } from '../figures/gst-lines';
import { typedNote } from '../sample/save-invoice';

const DAY = '2025-09-12';

/**
 * A note that debits the account of its book and credits the first customer. Tests of other types
 * spread their own header and accounts over it.
 */
function creditNote({ masters }: SampleShop, items: NoteLine[]): NoteDocument {
  const book = masters.book('CNI', '');
  const account_id = masters.customers[0]?.account ?? '';
  return {
    ...{ invoice_type: 'CNI', invoice_number: '', document_series: book.series, payment_mode: 'credit' },
    ...{ invoice_date: DAY, due_date: DAY, delivery_date: '', settlement_account: '', self_details_id: '' },
    debit_account: book.account,
    credit_account: account_id,
    party: { ...BLANK_PARTY, account_id, name: 'Sri Rama Traders' },
    is_igst: false,
    items,
  };
}

/**
 * Has a rate but no amounts yet; the tests add those through patchNoteLine or inclusiveNoteLine.
 */
const LINE: NoteLine = { ...blankNoteLine(), name: 'Rate difference', tax_rate: 18 };

test('a note keeps the tax as it was typed, and moves money but no goods', async () => {
  const shop = sampleShop();
  const { books, balance, masters, database } = shop;
  // The typed CGST is a paisa more than 9 % of 100. Working the taxes out again would give 9 twice
  // and 118 in all, so the 118.01 expected below proves that the typed figure was kept.
  const typed = { ...inclusiveNoteLine(LINE, 118.01, false), cgst_amount: 9.01, taxable_amount: 100 };
  const note = creditNote(shop, [{ ...typed, quantity: 0 }]);
  const { data: id } = await books.write('POST', 'notes', note);
  const saved: SavedInvoice = await books.read(`invoice/${id}`);
  expect(saved).toMatchObject({
    invoice_number: 'CNI-1',
    cgst_amount: 9.01,
    sgst_amount: 9,
    net_amount: 118.01,
  });
  // Credits are negative and in paise: 118.01 credited to the customer is -11,801.
  expect(balance(masters.customers[0]?.account ?? '')).toBe(-11_801);
  expect(value(database, 'SELECT count(*) FROM stock_moves WHERE invoice = ?', id)).toBe(0);

  // Its posting has no code: that would make it a note outside GST.
  const posting = value(database, 'SELECT id FROM journal_master WHERE invoice = ?', id);
  expect(await books.read(`accounting-vouchers/${posting}`)).toMatchObject({ adjustment_type: '' });
});

test('tax typed on an other purchase is claimed, though the party has no GSTIN in the books', async () => {
  const shop = sampleShop();
  const { database, masters, books, balance } = shop;
  const book = masters.book('OPN', '');
  // 18 % on 100 is split into CGST and SGST of 9 each, hence the 900 paise on the input CGST
  // account at the end.
  const line = patchNoteLine(LINE, { taxable_amount: 100, entered_amount: 100 }, false);
  const sides = { debit_account: book.account, credit_account: masters.customers[0]?.account };
  const header = { invoice_type: 'OPN', invoice_number: 'B/7', document_series: book.series };
  // The later spreads win, so type, number, series and accounts of the other purchase replace
  // those of the credit note.
  const note = { ...creditNote(shop, [line]), ...header, ...sides, posting_date: DAY };
  await books.write('POST', 'other-purchases', note);
  expect(balance(book.account)).toBe(10_000);
  const inputTax = "SELECT account FROM gst_accounts WHERE direction = 'input' AND tax = 'cgst'";
  expect(balance(String(value(database, inputTax)))).toBe(900);
});

test("a supplier's bill without goods is known as entered, and its number can be corrected", async () => {
  const { books, masters } = sampleShop();
  const [party] = masters.suppliers;
  if (!party) throw new Error('The sample has no supplier.');
  const note = (type: 'OPN' | 'CNR', number: string) =>
    typedNote(masters, {
      type,
      number,
      party,
      date: DAY,
      amounts: [{ amount: 100, name: 'Electricity', tax_rate: 18 }],
    });
  // Gives only the numbers, so that the expectations below show which bills are known for a kind
  // of paper.
  const entered = async (paper: string) => {
    const { data } = await books.read(`entered-bills?paper=${paper}&account=${party.account}`);
    return data.map((bill: EnteredBill) => bill.number);
  };
  const { data: id } = await books.write('POST', 'other-purchases', note('OPN', ''));
  await books.write('POST', 'notes', note('CNR', 'CN/88'));
  // An other purchase is found when asked for as PIN, and later as OPN, too. Notes received are
  // kept apart: CNR finds its own and DNR finds none.
  expect([await entered('PIN'), await entered('CNR'), await entered('DNR')]).toEqual([
    ['OPN-1'],
    ['CN/88'],
    [],
  ]);
  // The order matters. The bill starts as OPN-1, so the typed number has to go in first for the
  // return to OPN-1 to show anything.
  for (const [number, known] of Object.entries({ 'EB/4711': 'EB/4711', '': 'OPN-1' })) {
    await books.write('PUT', `other-purchases/${id}`, note('OPN', number));
    // A list of exactly one number shows that the former number is no longer known and that the
    // change made no second bill.
    expect(await entered('OPN')).toEqual([known]);
  }
});

test('a bill is known as entered on any account that has the GSTIN of its supplier', async () => {
  const { books, masters } = sampleShop();
  const [party, other] = masters.suppliers;
  if (!party || !other) throw new Error('The sample has too few suppliers.');
  const bill = { type: 'OPN', number: 'INV/900', party, date: DAY } as const;
  const gstin = '37AAAPL1111A1ZP';
  const note = typedNote(masters, { ...bill, amounts: [{ amount: 100, name: 'Goods', tax_rate: 18 }] });
  // The GSTIN is put on the note's party alone; the account asked about below is that of another
  // supplier.
  await books.write('POST', 'other-purchases', { ...note, party: { ...note.party, gstin } });
  const entered = async (asked: string) =>
    (await books.read(`entered-bills?account=${other.account}&gstin=${asked}`)).data;
  expect(await entered(gstin)).toEqual([{ number: 'INV/900', date: DAY }]);
  // The same account without the GSTIN finds nothing, so it was the GSTIN that led to the bill
  // above.
  expect(await entered('')).toEqual([]);
});

test('a price difference is credited once, and again after its note is gone', async () => {
  const shop = sampleShop();
  const { books, page } = shop;
  const bill: SavedInvoice = await books.read(
    `invoice/${await page.save(await page.plainBill('SIN', DAY, 5))}`,
  );
  const line = patchNoteLine(LINE, { taxable_amount: 20, entered_amount: 20 }, false);
  // The line points to the line of the sale bill whose price it corrects; that link is what may be
  // used by one note at a time.
  const note = creditNote(shop, [{ ...line, rate_difference_source: bill.items[0]?.id }]);
  const { data: id } = await books.write('POST', 'notes', note);
  // The very same note is sent again, and the refusal names the note that already holds the link.
  await expect(books.write('POST', 'notes', note)).rejects.toThrow('already credited by note CNI-1');
  // The note itself stays. Its new line has no link to the bill, which frees the bill's line for
  // the note saved next.
  await books.write('PUT', `notes/${id}`, { ...note, items: [line] });
  await books.write('POST', 'notes', note);
});

test('a note has the code of the goods whose price it settles, and one saved without it counts with it', async () => {
  const shop = sampleShop();
  const { books, database, page } = shop;
  const bill: SavedInvoice = await books.read(
    `invoice/${await page.save(await page.plainBill('SIN', DAY, 5))}`,
  );
  const [sold] = bill.items;
  // The code is set on the groups after the bill was saved, and the bill's own lines lose theirs.
  // 31021000 can therefore come only from the goods as they are now.
  run(database, "UPDATE stock_groups SET hsn = '31021000'");
  run(database, "UPDATE invoice_items SET hsn = ''");
  const line = patchNoteLine(
    { ...LINE, tax_rate: sold?.tax_rate ?? 0 },
    { taxable_amount: 20, entered_amount: 20 },
    false,
  );
  const named = { ...line, original_invoice_number: bill.invoice_number };
  // Four ways to a code: by the product, by the number of the bill, by a code of the line's own,
  // which wins over the bill, and by neither, which leaves the line without one.
  const items = [{ ...line, product_id: sold?.product_id ?? '' }, named, { ...named, hsn: '9983' }, line];
  const { data: id } = await books.write('POST', 'notes', creditNote(shop, items));
  const saved: SavedInvoice = await books.read(`invoice/${id}`);
  expect(saved.items.map(({ hsn }) => hsn)).toEqual(['31021000', '31021000', '9983', '']);

  // Takes the codes off the saved note, so that gstLines has to find them itself when it reads.
  run(database, "UPDATE invoice_items SET hsn = '' WHERE invoice = ?", id);
  const year = { period: { start: '2025-04-01', end: '2026-03-31' }, purchaseDate: 'posting' } as const;
  const filed = gstLines<{ code: string }>(
    database,
    year,
    'hsn_code AS code',
    'AND invoice = @id ORDER BY position',
    { id },
  );
  // The third line now has the code of the goods, since its own 9983 was wiped with the others.
  expect(filed.map(({ code }) => code)).toEqual(['31021000', '31021000', '31021000', '']);
});

// Each row gives a path, what is changed on an otherwise good credit note, and a part of the
// message. The first changes nothing: a CNI is merely sent to the path of other sales.
test.each([
  ['a type that the path is not for', 'other-sales', {}, 'Check the invoice type'],
  ['a series of another type', 'notes', { invoice_type: 'DNI' }, 'Choose the bill type'],
  ['the same account on both sides', 'notes', { debit_account: 'x', credit_account: 'x' }, 'must differ'],
])('refuses %s', async (_, path, changes, reason) => {
  const shop = sampleShop();
  const line = patchNoteLine(LINE, { taxable_amount: 20, entered_amount: 20 }, false);
  await expect(shop.books.write('POST', path, { ...creditNote(shop, [line]), ...changes })).rejects.toThrow(
    reason,
  );
});
