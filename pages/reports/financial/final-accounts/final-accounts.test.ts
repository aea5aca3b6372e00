/*
 * Checks the final accounts without a screen: how entries become statement lines, how those lines
 * are laid out on paper, and what is kept of an address. Small entries and a hand-reckoned profit
 * and loss serve as input, so the expected sides and totals can be followed by eye.
 */
import type {
  FinalAccountsEntry,
  FinalAccountsEntryKind,
  ProfitAndLoss,
} from '@zarvo/native-contract/books/reports/financial/final-accounts';
import { expect, test } from 'vitest';
import {
  buildStatementLines,
  readStatement,
  type StatementKind,
  type StatementLine,
  summariseFinalAccounts,
} from './model';
import { balanceSheetPrintSections, pairProfitLossRows } from './print';
import { parseFinalAccountsSearch } from './route';

/**
 * The kind also serves as the name, as the tests using it look at the kind, side and amount alone.
 */
function entry(kind: FinalAccountsEntryKind, debit: number, credit = 0): FinalAccountsEntry {
  return { kind, account_id: '', account_name: kind, category: '', debit, credit };
}

// Zero is treated by kind: an empty closing stock, net result or account gives no line, while
// gross profit and gross loss keep theirs, each on its fixed side. A net result is named by its
// side, so 70 in credit is a profit and 70 in debit a loss. Amounts are rounded, 12.345 to 12.35.
test.each<[StatementKind, FinalAccountsEntry, string | undefined]>([
  ['trading', entry('closing_stock', 0), undefined],
  ['trading', entry('closing_stock', 500), 'closing_stock cr 500'],
  ['balance-sheet', entry('closing_stock', 500), 'closing_stock dr 500'],
  ['trading', entry('gross_profit', 0), 'gross_profit dr 0'],
  ['trading', entry('gross_loss', 0), 'gross_loss cr 0'],
  ['balance-sheet', entry('net_result', 0, 70), 'net_profit cr 70'],
  ['balance-sheet', entry('net_result', 70), 'net_loss dr 70'],
  ['balance-sheet', entry('net_result', 0), undefined],
  ['balance-sheet', entry('other_creditors', 0, 12.345), 'other_creditors cr 12.35'],
  ['balance-sheet', entry('account', 0), undefined],
])('in a statement of the kind %s, %j gives %s', (kind, given, expected) => {
  // One entry gives at most one line. A dropped entry leaves it undefined, which is what the table
  // expects there.
  const [line] = buildStatementLines(kind, [given]);
  expect(line && `${line.kind} ${line.side} ${line.amount}`).toBe(expected);
});

const account = (name: string, amount: number) => ({
  account_id: name,
  account_name: name,
  particulars: '',
  amount,
});

/**
 * Both sides come to 920: 900 gross profit and 20 income against 350 of expenses and 570 net
 * profit.
 */
const profitAndLoss: ProfitAndLoss = {
  indirect_expenses: [account('Rent', 100), account('Wages', 200), account('Fuel', 50)],
  indirect_incomes: [account('Hamali', 20)],
  gross_profit: 900,
  gross_loss: 0,
  net_profit: 570,
  net_loss: 0,
  closing_stock: 0,
};

test('on paper, expenses stand beside incomes and the net result below both', () => {
  const statement = readStatement('profit-loss', profitAndLoss);
  expect(statement.totals).toEqual({ dr: 920, cr: 920 });
  // The shorter side is filled up with blanks, and an empty row sets the net result apart.
  const rows = pairProfitLossRows(statement);
  expect(rows.map(({ expense, income }) => `${expense?.name ?? ''}|${income?.name ?? ''}`)).toEqual([
    'Rent|Hamali',
    'Wages|Gross Profit from Trading',
    'Fuel|',
    '|',
    'Net Profit|',
  ]);
});

test('a balance sheet shows liabilities and then assets, each with its total, though one side be empty', () => {
  const asset: StatementLine = {
    id: 'cash',
    name: 'Cash',
    side: 'dr',
    amount: 250,
    kind: 'account',
    accountId: 'cash',
    group: 'Cash',
  };
  const rows = balanceSheetPrintSections(summariseFinalAccounts('balance-sheet', [asset]));
  expect(rows.map(row => (row.type === 'line' ? row.line.name : row.label))).toEqual([
    'LIABILITIES',
    'Total Liabilities',
    'ASSETS',
    'Cash',
    'Total Assets',
  ]);
  // The side without lines still has its total, printed as 0.
  expect(rows.flatMap(row => (row.type === 'total' ? row.amount : []))).toEqual([0, 250]);
});

test('an address keeps what a statement knows, and never marks or sorts it', () => {
  const search = {
    tax_mode: 'net',
    closing_stock: '1,25,000.456',
    hide: ['group', 'dr'],
    sel: ['a'],
    q: 'x',
  };
  // The month 13 and the unknown tax mode fall back to their defaults, and dr is dropped from hide
  // because an amount column can't be hidden. Marks and search text are emptied.
  expect(parseFinalAccountsSearch({ ...search, as_on_date: '2025-13-01' })).toEqual({
    as_on_date: undefined,
    tax_mode: 'inclusive',
    closing_stock: 125000.46,
    hide: ['group'],
    sel: [],
    fold: [],
    q: '',
    sort: '',
    at: '',
  });
});
