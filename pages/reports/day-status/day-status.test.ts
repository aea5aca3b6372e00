/*
 * Checks the sums behind the day status screen without drawing it: dayFigures over a set of
 * accounts, and stockAlerts over items for a fixed day. Each set mixes entries that count with
 * near misses that must stay out.
 */
import { expect, test } from 'vitest';
import { dayFigures } from './day-figures';
import { stockAlerts } from './stock-alerts';

/**
 * A positive figure is booked as debit and a negative one as credit; an opening balance is on the
 * credit side, so it lowers the result.
 */
const account = (account_type: string, debit: number, opening = 0) => ({
  account_type,
  opening_balance: opening,
  opening_balance_type: 'credit' as const,
  total_debit: Math.max(0, debit),
  total_credit: Math.max(0, -debit),
});

test('cash and bank stand together, and each party counts on the side of its balance', () => {
  const types = [
    { id: 'c', name: 'Cash' },
    { id: 'both', name: 'Customer - Supplier' },
  ];
  // Cash is 100.1 less 30.2, the second account being 30 plus an opening 0.2 in credit. To receive
  // is 10 + 2 + 3 and to pay is 4 + 6; a customer in credit, a supplier in debit and the rent
  // count in neither.
  const accounts = [
    account('c', 100.1),
    account('c', -30, 0.2),
    account('Bank', -50),
    account('Bank(L)', -2000),
    account('Customer', 10),
    account('Customer', -5),
    account('Farmer', 2),
    account('both', 3),
    account('both', -4),
    account('Supplier', -6),
    account('Supplier', 7),
    account('Rent', 900),
  ];
  // The loan stands apart, so the bank stays at -50 and not -2050.
  expect(dayFigures(accounts, types)).toEqual({
    cash: 69.9,
    bank: -50,
    bankLoans: -2000,
    receivable: 15,
    receivableCount: 3,
    payable: 10,
    payableCount: 2,
  });
});

test('stock that needs attention stands under its reason, the most pressing first', () => {
  const batch = (number: string, expiry_date: string, closing_stock = 2) => ({
    id: number,
    number,
    expiry_date,
    closing_stock,
  });
  const item = (name: string, changes: object) => ({
    id: name,
    entry_type: 'ITEM' as const,
    name,
    packing_label: ' 1 L ',
    quantity_on_hand: 2,
    sale_price: 5,
    alternate_sale_price: null,
    gst_rate: 18,
    batches: [],
    ...changes,
  });
  // 2026-08-30 is 90 days after the working day and still counts; the day after doesn't. The
  // sold-out batch, the one with a blank number and the ADD entry give no alert.
  const items = [
    item('Urea', {
      batches: [
        batch('today', '2026-06-01'),
        batch('gone', '2026-05-31 00:00'),
        batch('last day', '2026-08-30'),
        batch('later', '2026-08-31'),
        batch('sold', '2020-01-01', 0),
        batch(' ', '2020-01-01'),
        batch('undated', ''),
      ],
    }),
    item('Neem', { quantity_on_hand: -1 }),
    item('Amla', { quantity_on_hand: -4, sale_price: 0 }),
    item('Zinc', { sale_price: 0 }),
    item('Dap', { sale_price: 0, alternate_sale_price: 1250 }),
    item('Freight', { entry_type: 'ADD', quantity_on_hand: -9 }),
  ];
  // Flattens each row to one text, so that headings, lines and their order are compared together.
  const rows = stockAlerts(items, '2026-06-01').map(row =>
    row.kind === 'group' ? row.label : [row.name, row.batch, row.daysLeft, row.qty].join('|'),
  );
  // Amla has no price either but stands once, under its negative stock; Dap is left out because
  // its alternate price will do.
  expect(rows).toEqual([
    'Expired batches (1)',
    'Urea|gone|-1|2',
    'Expiring within 90 days (2)',
    'Urea|today|0|2',
    'Urea|last day|90|2',
    'Batches without expiry date (1)',
    'Urea|undated||2',
    'Below zero stock (2)',
    'Amla|||-4',
    'Neem|||-1',
    'In stock, no sale price (1)',
    'Zinc|||2',
  ]);
});
