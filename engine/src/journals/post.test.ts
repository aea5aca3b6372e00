/*
 * Saves bills, notes and typed vouchers in one sample database and compares the ledger rows that
 * come out, written as short texts such as "Dr Cash 100.00". The small builders make drafts with
 * fixed defaults, saveInvoice or saveVoucher stores them, and postings reads the rows back through
 * their journal_master entry. The tests share the database and leave rows behind, so each looks up
 * its own document by id or compares a count with the one taken just before.
 */
import { isNoteOrOtherType } from '@zarvo/bill-model/note';
import type { BillType } from '@zarvo/native-contract/books/document-fields';
import type { NoteDocumentType } from '@zarvo/native-contract/books/notes/notes';
import type { VoucherCode } from '@zarvo/native-contract/books/vouchers/vouchers';
import { type BooksDatabase, rows, value, values } from '@zarvo/service/database';
import { expect, test } from 'vitest';
import type { Party } from '../sample/masters';
import { openSample } from '../sample/open-sample';
import { type BillToType, deleteInvoice, type InvoiceDraft, saveInvoice } from '../sample/save-invoice';
import { saveVoucher, type VoucherDraft } from '../sample/save-voucher';
import type { ChargeLine, GoodsLine } from '../sample/typed-lines';
import type { InvoiceType } from '../schema/invoice-type';
import { Change } from '../writing/change';
import { post } from './post';

const { database, masters } = openSample();
const [item] = masters.items;
if (!item) throw new Error('The sample has no item.');
const local = { ...masters.customers[0], gstin: '37AAAAA0000A1Z5' } as Party;
/**
 * Both parties keep the account and the GSTIN of local and differ in the town's state code alone.
 * Code 37 is expected to give CGST and SGST and 36 to give IGST, so the town decides how the tax
 * is split, not the first digits of the GSTIN.
 */
const inState = { ...local, town: { ...local.town, state_code: '37' } };
const otherState = { ...local, town: { ...local.town, state_code: '36' } };

/**
 * Batch and discounts are left out of the line when there are none. With a discount, goods(251.3,
 * 10, 18, 4) is 10 × 251.30 less 4%, which is 2412.48 before tax.
 */
const goods = (rate: number, units: number, gst_rate: number, discount = 0): GoodsLine => ({
  item,
  rate,
  units,
  gst_rate,
  ...(item.batches[0] && { batch: item.batches[0] }),
  ...(discount && { discounts: [{ basis: 'percent', value: discount }] }),
});

/**
 * The amount is positive for both roundings: roundUp is expected as a credit to Round Off on a
 * sale, roundDown as a debit.
 */
const charge = (name: keyof typeof masters.charges, amount: number): ChargeLine => ({
  charge: masters.charges[name],
  amount,
});

const bill = (
  type: BillType,
  party: Party,
  lines: BillToType['lines'],
  payment: BillToType['payment'] = 'credit',
): BillToType => ({ type, date: '2025-06-02', payment, party, lines });

/**
 * Each tuple becomes one amount of the note. An amount may be negative, and the account is left
 * out where a test doesn't care about it.
 */
const note = (
  type: NoteDocumentType,
  ...amounts: [amount: number, tax_rate: number, account?: string | undefined][]
): InvoiceDraft => ({
  type,
  date: '2025-06-02',
  party: inState,
  amounts: amounts.map(([amount, tax_rate, account]) => ({
    name: 'Rate difference',
    amount,
    tax_rate,
    ...(account && { account }),
  })),
});

/**
 * One name is enough, since the copies of this party all keep its account.
 */
const partyName = String(
  value(database, 'SELECT display_name FROM accounts_master WHERE id = ?', local.account),
);

/** "Dr Cash 5.00" for each row, with the party's ledger as "Party". */
function postings(books: BooksDatabase, column: 'id' | 'invoice', id: string): string[] {
  // The column name becomes part of the SQL text, so its type allows just these two; the id is
  // bound. After a deletion the inner SELECT gives NULL, which equals no entry, and the result is
  // empty.
  const found = rows<{ account: string; debit: number; credit: number }>(
    books,
    `SELECT display_name AS account, debit, credit FROM ledger JOIN accounts_master ON accounts_master.id = account
       WHERE entry = (SELECT entry FROM journal_master WHERE ${column} = ?) ORDER BY position`,
    id,
  );
  // The ledger holds paise: 290700 is written as 2907.00. A row with zero on both sides counts as
  // a debit, which gives "Dr Party 0.00" for the bill over nothing.
  return found.map(({ account, debit, credit }) => {
    const name = account === partyName ? 'Party' : account;
    return `${credit ? 'Cr' : 'Dr'} ${name} ${((debit || credit) / 100).toFixed(2)}`;
  });
}

/**
 * 2412.48 for the goods, 18% tax as two halves of 217.12, 60.00 hamali and 0.28 rounding make an
 * even 2907.00.
 */
const sale = [goods(251.3, 10, 18, 4), charge('hamali', 60), charge('roundUp', 0.28)];

// The order of the expected rows counts, because they are read by position: the party or the money
// account first, then the goods or expenses, the taxes and the charges.
test.each<[string, InvoiceDraft, string[]]>([
  [
    'a sale on credit',
    bill('SIN', inState, sale),
    [
      'Dr Party 2907.00',
      'Cr Sales 2412.48',
      'Cr Output CGST 217.12',
      'Cr Output SGST 217.12',
      'Cr Hamali 60.00',
      'Cr Round Off 0.28',
    ],
  ],
  [
    'a cash sale with a deduction',
    bill('SIN', inState, [goods(100.2, 1, 0), charge('roundDown', 0.2)], 'cash'),
    ['Dr Cash 100.00', 'Cr Sales 100.20', 'Dr Round Off 0.20'],
  ],
  [
    'a sale paid by card',
    bill('SIN', otherState, [goods(100, 1, 5)], 'card'),
    ['Dr Canara Bank 105.00', 'Cr Sales 100.00', 'Cr Output IGST 5.00'],
  ],
  [
    'a purchase return to a supplier of another state',
    bill('PR', otherState, [goods(180, 4, 12)]),
    ['Dr Party 806.40', 'Cr Purchase Returns 720.00', 'Cr Input IGST 86.40'],
  ],
  [
    'a purchase return to a supplier without GSTIN: no credit was taken for the tax',
    bill('PR', { ...otherState, gstin: '' }, [goods(180, 4, 12)]),
    ['Dr Party 806.40', 'Cr Purchase Returns 806.40'],
  ],
  [
    'a purchase',
    bill('PIN', inState, [goods(180, 4, 12), charge('hamali', 10)]),
    [
      'Cr Party 816.40',
      'Dr Purchases 720.00',
      'Dr Input CGST 43.20',
      'Dr Input SGST 43.20',
      'Dr Hamali 10.00',
    ],
  ],
  [
    'a note that raises one account and lowers another, which changes sides',
    note('CNI', [100, 0, masters.expenses[0]], [-30, 0, masters.expenses[1]]),
    ['Cr Party 70.00', 'Dr Rent 100.00', 'Cr Salaries 30.00'],
  ],
  [
    'a bill over nothing, which still names its party',
    bill('SIN', inState, [goods(0, 1, 18)]),
    ['Dr Party 0.00'],
  ],
  [
    'a credit note issued',
    note('CNI', [50, 18, masters.expenses[0]]),
    ['Cr Party 59.00', 'Dr Rent 50.00', 'Dr Output CGST 4.50', 'Dr Output SGST 4.50'],
  ],
])('%s', (_, document, expected) => {
  // Saved without an id, the draft becomes a new document, and its posting voucher is found by the
  // invoice column.
  const id = saveInvoice(new Change(database), masters, document);
  expect(postings(database, 'invoice', id)).toEqual(expected);
});

test('only bills and returns name their posting, since a note code there means a financial note', () => {
  const code = (type: InvoiceType) => {
    // The two builders accept different type codes, so this check narrows the type as well as
    // choosing the builder.
    const draft = isNoteOrOtherType(type) ? note(type, [10, 0]) : bill(type, inState, [goods(10, 1, 0)]);
    const id = saveInvoice(new Change(database), masters, draft);
    return value(database, 'SELECT adjustment_type FROM journal_master WHERE invoice = ?', id);
  };
  // The expected list below follows this order: the first four name their posting, the other six
  // leave it empty.
  const types = ['SIN', 'PIN', 'SR', 'PR', 'CNI', 'CNR', 'DNI', 'DNR', 'OPN', 'OSL'] as const;
  expect(types.map(code)).toEqual(['SIN', 'PIN', 'SR', 'PR', '', '', '', '', '', '']);
});

test('an edit keeps the ids of rows that stay, and a deletion leaves nothing', () => {
  const ids = (invoice: string) =>
    values(
      database,
      'SELECT id FROM ledger WHERE entry = (SELECT entry FROM journal_master WHERE invoice = ?) ORDER BY position',
      invoice,
    );
  const id = saveInvoice(new Change(database), masters, bill('SIN', inState, sale));
  // The first two of six rows are the party's debit and the credit to Sales. The edited bill has
  // the same accounts on the same sides, which is how a row sent without an id finds its old one.
  const [party, trading] = ids(id);

  // Kept in a variable because its notes are read after the save.
  const edit = new Change(database);
  saveInvoice(edit, masters, bill('SIN', inState, [goods(90, 1, 0)]), id);
  expect(postings(database, 'invoice', id)).toEqual(['Dr Party 90.00', 'Cr Sales 90.00']);
  expect(ids(id)).toEqual([party, trading]);
  // Six rows become two. Both that stay have a new amount, 90.00, and are noted as changed; the
  // two taxes, Hamali and Round Off are noted as deleted, and nothing as created.
  const noted = edit.notes.filter(note => note.table === 'ledger').map(note => [note.op, note.ids.size]);
  expect(noted).toEqual([
    ['changed', 2],
    ['deleted', 4],
  ]);

  // After the edit the bill has two rows left, so the count must fall by exactly two.
  const before = value(database, 'SELECT count(*) FROM ledger');
  deleteInvoice(new Change(database), id);
  expect(value(database, 'SELECT count(*) FROM ledger')).toBe(Number(before) - 2);
  expect(postings(database, 'invoice', id)).toEqual([]);
});

test('typed vouchers post their rows, and receipts and payments move cash or bank against one account', () => {
  // A typed voucher is found by its own id, as no invoice stands behind it.
  const save = (type: VoucherCode, rows: VoucherDraft['rows']) => {
    const id = saveVoucher(new Change(database), masters, { type, date: '2025-06-02', rows });
    return postings(database, 'id', id);
  };
  const [rent = '', salaries = ''] = masters.expenses;
  const party = { account: local.account };
  // One typed row gives two in the ledger, since the cash or bank side is added to it. The debit
  // comes first for a receipt and for a payment.
  expect(save('CR', [{ ...party, credit: 500 }])).toEqual(['Dr Cash 500.00', 'Cr Party 500.00']);
  expect(save('BP', [{ ...party, debit: 500 }])).toEqual(['Dr Party 500.00', 'Cr Canara Bank 500.00']);
  const journal = [
    { account: rent, debit: 20_000 },
    { account: local.account, credit: 18_000 },
    { account: salaries, credit: 2_000 },
  ];
  expect(save('JV', journal)).toEqual(['Dr Rent 20000.00', 'Cr Party 18000.00', 'Cr Salaries 2000.00']);
  // No voucher has this id, and post looks for the voucher before it compares the sums. The lone
  // debit of 5 would otherwise be refused with the message about unequal debits and credits.
  expect(() =>
    post(new Change(database), { kind: 'voucher', id: '', rows: [{ account: rent, debit: 5, credit: 0 }] }),
  ).toThrow('meanwhile');
});
