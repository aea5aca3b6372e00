import type { VoucherCode } from '@zarvo/native-contract/books/vouchers/vouchers';
import { type BooksDatabase, rows, value, values } from '@zarvo/service/database';
import { expect, test } from 'vitest';
import { Change } from '../change';
import type { DraftLine } from '../sample/line-figures';
import type { Party } from '../sample/masters';
import { openSample } from '../sample/open-sample';
import { deleteInvoice, type InvoiceDraft, saveInvoice } from '../sample/save-invoice';
import { saveVoucher } from '../sample/save-voucher';
import type { InvoiceType } from '../schema/invoice-type';
import { moneyRows, type VoucherRow } from './post';

const { database, masters } = openSample();
const [item] = masters.items;
if (!item) throw new Error('The sample has no item.');
const category = item.category;
const local = { ...masters.customers[0], gstin: '37AAAAA0000A1Z5' } as Party;
const inState = { ...local, town: { ...local.town, state_code: '37' } };
const otherState = { ...local, town: { ...local.town, state_code: '36' } };

const goods = (price: number, units: number, tax_rate: number, discountPercent = 0): DraftLine => ({
  line_type: 'ITEM',
  name: 'Goods',
  item,
  quantity: units * 1000,
  price,
  tax_rate,
  discountPercent,
});

const charge = (line_type: 'ADD' | 'LESS', name: 'hamali' | 'roundOff', price: number): DraftLine => ({
  line_type,
  name,
  account: masters.chargeAccounts[name],
  quantity: 1000,
  price,
  tax_rate: 0,
  discountPercent: 0,
});

const draft = (
  type: InvoiceType,
  party: Party,
  lines: DraftLine[],
  payment: InvoiceDraft['payment'] = 'credit',
) => ({
  type,
  category,
  date: '2025-06-02',
  payment,
  party,
  lines,
});

const partyName = String(
  value(database, 'SELECT display_name FROM accounts_master WHERE id = ?', local.account),
);

/** "Dr Cash 5.00" for each row, with the party's ledger as "Party". */
function postings(books: BooksDatabase, column: 'id' | 'invoice', id: string): string[] {
  const found = rows<{ account: string; debit: number; credit: number }>(
    books,
    `SELECT display_name AS account, debit, credit FROM ledger JOIN accounts_master ON accounts_master.id = account
       WHERE entry = (SELECT entry FROM journal_master WHERE ${column} = ?) ORDER BY position`,
    id,
  );
  return found.map(({ account, debit, credit }) => {
    const name = account === partyName ? 'Party' : account;
    return `${credit ? 'Cr' : 'Dr'} ${name} ${((debit || credit) / 100).toFixed(2)}`;
  });
}

const sale = [goods(251.3, 10, 18, 4), charge('ADD', 'hamali', 60), charge('ADD', 'roundOff', 0.28)];

test.each<[string, InvoiceDraft, string[]]>([
  [
    'a sale on credit',
    draft('SIN', inState, sale),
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
    draft('SIN', inState, [goods(100.2, 1, 0), charge('LESS', 'roundOff', 0.2)], 'cash'),
    ['Dr Cash 100.00', 'Cr Sales 100.20', 'Dr Round Off 0.20'],
  ],
  [
    'a sale paid by card',
    draft('SIN', otherState, [goods(100, 1, 5)], 'card'),
    ['Dr Canara Bank 105.00', 'Cr Sales 100.00', 'Cr Output IGST 5.00'],
  ],
  [
    'a purchase return to a supplier of another state',
    draft('PR', otherState, [goods(180, 4, 12)]),
    ['Dr Party 806.40', 'Cr Purchase Returns 720.00', 'Cr Input IGST 86.40'],
  ],
  [
    'a purchase return to a supplier without GSTIN: no credit was taken for the tax',
    draft('PR', { ...otherState, gstin: '' }, [goods(180, 4, 12)]),
    ['Dr Party 806.40', 'Cr Purchase Returns 806.40'],
  ],
  [
    'a purchase',
    draft('PIN', inState, [goods(180, 4, 12), charge('ADD', 'hamali', 10)]),
    [
      'Cr Party 816.40',
      'Dr Purchases 720.00',
      'Dr Input CGST 43.20',
      'Dr Input SGST 43.20',
      'Dr Hamali 10.00',
    ],
  ],
  [
    'a charge below zero, which changes sides and joins the row there',
    draft('SIN', inState, [
      goods(100, 1, 0),
      charge('ADD', 'roundOff', -0.3),
      charge('LESS', 'roundOff', 0.2),
    ]),
    ['Dr Party 99.50', 'Cr Sales 100.00', 'Dr Round Off 0.50'],
  ],
  [
    'a bill over nothing, which still names its party',
    draft('SIN', inState, [goods(0, 1, 18)]),
    ['Dr Party 0.00'],
  ],
  [
    'a credit note issued',
    draft('CNI', inState, [{ ...goods(50, 1, 18), account: masters.expenses[0] ?? '' }]),
    ['Cr Party 59.00', 'Dr Rent 50.00', 'Dr Output CGST 4.50', 'Dr Output SGST 4.50'],
  ],
])('%s', (_, document, expected) => {
  const id = saveInvoice(new Change(database), masters, document);
  expect(postings(database, 'invoice', id)).toEqual(expected);
});

test('only bills and returns name their posting, since a note code there means a financial note', () => {
  const code = (type: InvoiceType) => {
    const id = saveInvoice(new Change(database), masters, draft(type, inState, [goods(10, 1, 0)]));
    return value(database, 'SELECT adjustment_type FROM journal_master WHERE invoice = ?', id);
  };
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
  const id = saveInvoice(new Change(database), masters, draft('SIN', inState, sale));
  const [party, trading] = ids(id);

  const edit = new Change(database);
  saveInvoice(edit, masters, draft('SIN', inState, [goods(90, 1, 0)]), id);
  expect(postings(database, 'invoice', id)).toEqual(['Dr Party 90.00', 'Cr Sales 90.00']);
  expect(ids(id)).toEqual([party, trading]);
  const noted = edit.notes.filter(note => note.table === 'ledger').map(note => [note.op, note.ids.size]);
  expect(noted).toEqual([
    ['changed', 2],
    ['deleted', 4],
  ]);

  const before = value(database, 'SELECT count(*) FROM ledger');
  deleteInvoice(new Change(database), id);
  expect(value(database, 'SELECT count(*) FROM ledger')).toBe(Number(before) - 2);
  expect(postings(database, 'invoice', id)).toEqual([]);
});

test('typed vouchers post their rows, and receipts and payments move cash or bank against one account', () => {
  const save = (type: VoucherCode, rows: VoucherRow[]) => {
    const id = saveVoucher(new Change(database), masters, { type, date: '2025-06-02', narration: '', rows });
    return postings(database, 'id', id);
  };
  const [rent = '', salaries = ''] = masters.expenses;
  const party = { account: local.account, amount: 500_00 };
  expect(save('CR', moneyRows('receipt', masters.cash, party))).toEqual([
    'Dr Cash 500.00',
    'Cr Party 500.00',
  ]);
  expect(save('BP', moneyRows('payment', masters.bank, party))).toEqual([
    'Dr Party 500.00',
    'Cr Canara Bank 500.00',
  ]);
  const journal = [
    { account: rent, debit: 20_000_00, credit: 0 },
    { account: local.account, debit: 0, credit: 18_000_00 },
    { account: salaries, debit: 0, credit: 2_000_00 },
  ];
  expect(save('JV', journal)).toEqual(['Dr Rent 20000.00', 'Cr Party 18000.00', 'Cr Salaries 2000.00']);
  expect(() => save('JV', journal.slice(0, 2))).toThrow('not equal');
});
