/*
 * Turns the answer for a trading account, profit and loss statement or balance sheet into one
 * shape: lines with a side and an amount, a total for each side and their difference.
 * `readStatement` picks a builder by the answer's shape, then adds up the lines and puts them in
 * order. Builders round amounts to paise before the summing, so totals agree with the lines shown.
 * The side is held as `dr` or `cr` throughout, and `finalAccountsSides` gives it the word that
 * suits the statement.
 */
import type {
  FinalAccounts,
  FinalAccountsEntry,
  FinalAccountsEntryKind,
  ProfitAndLoss,
} from '@zarvo/native-contract/books/reports/financial/final-accounts';
import { roundToPaise } from '@zarvo/values/rounding';
import type { ListLine } from '~/kit/report/report-view';

export type StatementKind = 'trading' | 'profit-loss' | 'balance-sheet';
export type StatementSide = 'dr' | 'cr';

export type StatementLineKind =
  | 'account'
  | 'closing_stock'
  | 'gross_profit'
  | 'gross_loss'
  | 'net_profit'
  | 'net_loss'
  | 'sundry_debtors'
  | 'sundry_creditors'
  | 'other_debtors'
  | 'other_creditors';

export interface StatementLine extends ListLine {
  name: string;
  side: StatementSide;
  /** The amount on its side, and so never below zero. */
  amount: number;
  kind: StatementLineKind;
  /** The account's id; empty for a line that is no single account. */
  accountId: string;
  /**
   * The entry's category; profit and loss lines built from their own answer leave it empty.
   */
  group: string;
}

export interface FinalAccountsStatement {
  kind: StatementKind;
  lines: StatementLine[];
  totals: Record<StatementSide, number>;
  /** What the sides differ by: debits less credits. */
  difference: number;
}

/** The side that stands first, and what each is called. */
export const finalAccountsSides: Readonly<
  Record<StatementKind, { first: StatementSide } & Record<StatementSide, string>>
> = {
  trading: { first: 'dr', dr: 'Debit', cr: 'Credit' },
  'profit-loss': { first: 'dr', dr: 'Expenses', cr: 'Income' },
  'balance-sheet': { first: 'cr', dr: 'Assets', cr: 'Liabilities' },
};

/** The kinds of the entries that are no accounts. Every other entry is an account, in debit unless it has a credit. */
export const finalAccountsEntryKinds: Readonly<
  Partial<Record<FinalAccountsEntryKind, readonly [StatementLineKind, StatementSide]>>
> = {
  closing_stock: ['closing_stock', 'dr'],
  gross_profit: ['gross_profit', 'dr'],
  gross_loss: ['gross_loss', 'cr'],
  trade_debtors: ['sundry_debtors', 'dr'],
  other_debtors: ['other_debtors', 'dr'],
  trade_creditors: ['sundry_creditors', 'cr'],
  other_creditors: ['other_creditors', 'cr'],
};

export function readStatement(
  kind: StatementKind,
  answer: FinalAccounts | ProfitAndLoss,
): FinalAccountsStatement {
  // Only one of the two answers has `entries`, so its presence decides the builder and narrows the
  // type for both calls.
  const lines =
    'entries' in answer ? buildStatementLines(kind, answer.entries) : buildProfitLossLines(answer);
  return orderFinalAccountsLines(summariseFinalAccounts(kind, lines));
}

export function buildStatementLines(
  kind: StatementKind,
  entries: readonly FinalAccountsEntry[],
): StatementLine[] {
  return entries.flatMap((entry, place): StatementLine[] => {
    // `net_result` is not in the table either, so it passes as an account here and gets its real
    // kind further down.
    const [lineKind, usualSide] = finalAccountsEntryKinds[entry.kind] ?? ['account', 'dr'];
    const debit = roundToPaise(entry.debit);
    const credit = roundToPaise(entry.credit);
    // An account or closing stock of zero is dropped, but a zero gross result or party total keeps
    // its line.
    if (!debit && !credit && (lineKind === 'account' || lineKind === 'closing_stock')) return [];

    // The amount decides the side; the table's side counts only when both amounts are zero. A
    // `trade_creditors` entry with debit 50 thus stands in debit, and an empty one in credit.
    const side = debit ? 'dr' : credit ? 'cr' : usualSide;
    // A net result in credit is a profit and one in debit a loss: credit 500 gives `net_profit`.
    const net = side === 'cr' ? 'net_profit' : 'net_loss';
    // The place keeps ids apart for entries without an account. In the trading account closing
    // stock moves to credit whatever side it came on, so a debit of 1200 counts as 1200 in credit.
    return [
      {
        id: entry.account_id || `${entry.kind}:${place}`,
        name: entry.account_name,
        side: kind === 'trading' && lineKind === 'closing_stock' ? 'cr' : side,
        amount: debit || credit,
        kind: entry.kind === 'net_result' ? net : lineKind,
        accountId: entry.account_id,
        group: entry.category,
      },
    ];
  });
}

export function buildProfitLossLines(answer: ProfitAndLoss): StatementLine[] {
  const accounts = (side: StatementSide, entries: ProfitAndLoss['indirect_expenses']) =>
    entries.map(
      (entry, place): StatementLine => ({
        id: entry.account_id || `${side}:${place}`,
        name: entry.account_name || entry.particulars,
        side,
        amount: roundToPaise(entry.amount),
        kind: 'account',
        accountId: entry.account_id,
        group: '',
      }),
    );
  // Returns a list of one or none, so that spreading it leaves out a zero result. A net profit
  // stands with the expenses because it balances them: income 500 and expenses 300 need 200 more
  // in debit.
  const result = (kind: StatementLineKind, name: string, side: StatementSide, figure: number) => {
    const amount = roundToPaise(figure);
    return amount ? [{ id: kind, name, side, amount, kind, accountId: '', group: '' }] : [];
  };
  return [
    ...accounts('dr', answer.indirect_expenses),
    ...result('gross_loss', 'Gross Loss from Trading', 'dr', answer.gross_loss),
    ...result('net_profit', 'Net Profit', 'dr', answer.net_profit),
    ...accounts('cr', answer.indirect_incomes),
    ...result('gross_profit', 'Gross Profit from Trading', 'cr', answer.gross_profit),
    ...result('net_loss', 'Net Loss', 'cr', answer.net_loss),
  ];
}

export function summariseFinalAccounts(kind: StatementKind, lines: StatementLine[]): FinalAccountsStatement {
  const totals = { dr: 0, cr: 0 };
  // Rounding after each addition keeps binary fractions from piling up, as in 0.1 + 0.2.
  for (const { side, amount } of lines) totals[side] = roundToPaise(totals[side] + amount);
  return { kind, lines, totals, difference: roundToPaise(totals.dr - totals.cr) };
}

/**
 * The lines in their order. The trading account stays in that of its accounts; the others show one side below the
 * other.
 */
export function orderFinalAccountsLines(statement: FinalAccountsStatement): FinalAccountsStatement {
  const { kind, lines } = statement;
  if (kind === 'trading') return statement;
  const { first } = finalAccountsSides[kind];
  const isFirst = ({ side }: StatementLine) => side === first;
  // Filtering twice keeps the given order within each side.
  return { ...statement, lines: [...lines.filter(isFirst), ...lines.filter(line => !isFirst(line))] };
}

/** The name of the side with the larger total. */
export function heavierSide({ kind, difference }: FinalAccountsStatement): string {
  // A difference of zero also yields the credit name, so callers have to rule out zero first.
  return finalAccountsSides[kind][difference > 0 ? 'dr' : 'cr'];
}
