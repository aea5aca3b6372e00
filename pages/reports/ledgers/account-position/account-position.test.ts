/*
 * Checks how `buildAccountPosition` unfolds sections into rows and signs the closing balance,
 * using one position with a plain section, a section of goods and one of pending cheques.
 */
import { expect, test } from 'vitest';
import { buildAccountPosition } from './model';

const goods = { section: 'goods', date: '2025-04-02', reference: 'DC 7', quantity: 4, invoice_id: '' };
const position = {
  rows: [
    { id: 'opening', desc: 'Opening Balance', debit: 90, credit: 0 },
    { id: 'goods', desc: 'Received', debit: 0, credit: 100 },
    { id: 'pending_cheques', desc: 'Pending Cheques', debit: 5, credit: 0 },
  ],
  details: [{ ...goods, id: 'g1', item_name: 'Urea', amount: 100 }],
  pending_cheques: [
    { date: '2025-04-03', cheque_number: '12', voucher_number: '', narration: '', amount: 5 },
  ],
  closing_balance: 5,
  closing_balance_is_credit: true,
  notice: '',
};

test('open sections show their documents, each on the side of its section', () => {
  // Shortens each row to its label, debit and credit, so one string shows both the order and the
  // side.
  const told = (open: string[]) =>
    buildAccountPosition(position, open).rows.map(row => `${row.label} ${row.debit} ${row.credit}`);
  const [opening, received, cheques] = ['Opening Balance 90 0', 'Received 0 100', 'Pending Cheques 5 0'];
  // Opening a section that has no documents adds nothing.
  expect(told(['opening'])).toEqual([opening, received, cheques]);
  // The ids are given in reverse, yet the rows keep the order of the sections. The cheque has no
  // narration, so its number makes the label.
  expect(told(['pending_cheques', 'goods'])).toEqual([
    opening,
    received,
    'Urea 0 100',
    cheques,
    'Cheque 12 5 0',
  ]);
  // A closing of 5 in credit comes out as -5.
  expect(buildAccountPosition(position, []).closing).toBe(-5);
});
