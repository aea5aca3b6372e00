/*
 * Checks without a browser how an address is read into a search and which cheques that search
 * shows, in which order and under which headings. The addresses go through the same parser that
 * the route uses, so its defaults are tested along with the rows.
 */
import type { ChequeStatus, ListedCheque } from '@zarvo/native-contract/books/issued-cheques/issued-cheques';
import { expect, test } from 'vitest';
import { chequeColumns } from './columns';
import { buildIssuedChequeRows } from './model';
import { parseIssuedChequesSearch } from './route';

/**
 * The account is made of name and number, so two cheques of one payee name have different accounts
 * and still have to fall into one group.
 */
const cheque = (number: string, payee_name: string, issued_date: string, amount = 10): ListedCheque => ({
  ...{ id: number, cheque_number: number, payee_name, payee_account: `${payee_name}-${number}` },
  ...{ issued_date, amount, status: 'pending', bank_account: 'b', bank_name: 'Canara', cheque_date: '' },
  ...{ narration: '', cleared_date: '', cancelled_date: '', payment_voucher: '', payment: null },
});

/**
 * By number these are 12, 9 and 100, by date the first, third and second. Added as plain floating
 * point numbers, 0.1 and 0.2 would not give exactly 0.3.
 */
const cheques = [
  cheque('CHQ-000012', 'Sita', '2025-06-01', 0.1),
  cheque('9', 'Ravi', '2025-06-03'),
  cheque('000100', 'Sita', '2025-06-02', 0.2),
];

test.each([
  [{ view: 'register' }, 'CHQ-000012 000100 9'],
  [{ view: 'register', from: '2025-06-02', to: '2025-06-02' }, '000100'],
  [{ view: 'pending' }, '[Ravi 1 10] 9 [Sita 2 0.3] CHQ-000012 000100'],
  [{ view: 'list', from_no: 'CHQ-00012' }, 'CHQ-000012 000100'],
  [{ view: 'list', to_no: '99' }, '9 CHQ-000012'],
])('with %o the register has %s', (address, expected) => {
  const { rows } = buildIssuedChequeRows(
    cheques,
    parseIssuedChequesSearch(address),
    chequeColumns('pending'),
  );
  // A heading is written as [payee, count, sum], a cheque as its number.
  const shown = rows.map(row =>
    row.kind === 'group' ? `[${row.label} ${row.count} ${row.figures.amount}]` : row.cheque.cheque_number,
  );
  expect(shown.join(' ')).toBe(expected);
});

test.each<[Record<string, string>, ChequeStatus | '']>([
  [{}, 'pending'],
  [{ status: '' }, ''],
  [{ view: 'clearance', status: 'cleared' }, 'pending'],
  [{ view: 'list' }, ''],
  [{ view: 'list', status: 'pending' }, 'pending'],
])('an address with %o asks for "%s"', (address, status) => {
  // A missing status takes the default of the view, while an empty one asks for all. Clearance
  // stays with pending whatever the address says.
  expect(parseIssuedChequesSearch(address).status).toBe(status);
});
