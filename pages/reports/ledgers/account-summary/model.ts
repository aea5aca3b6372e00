import type { AccountSummary } from '@zarvo/native-contract/books/reports/ledgers/account-summary';
import { roundToPaise } from '@zarvo/values/rounding';
import { rowMatcher } from '~/kit/choose/fuzzy-search';
import type { ListLine, ReportModelResult } from '~/kit/report/report-view';
import { signedBalance } from '../ledger-answers';
import type { AccountSummarySearch, AccountSummarySide } from './route';

/**
 * A line of the summary: the opening, or an item of a document. The document itself stands on the first of its items.
 */
export interface AccountSummaryLine extends ListLine {
  kind: 'opening' | 'line';
  first: boolean;
  date: string;
  type: string;
  ref: string;
  particulars: string;
  units: number;
  price: number;
  gross: number;
  debit: number;
  credit: number;
  /** The balance after the document, above zero in debit. */
  balance: number;
  invoice: string;
  posting: string;
}

interface AccountSummaryView extends ReportModelResult<AccountSummaryLine> {
  opening: number;
  closing: number;
  documents: number;
}

/** The kinds of document that a side leaves out; money, journals and notes belong to both. */
export const accountSummaryExcludedKinds: Record<AccountSummarySide, readonly string[]> = {
  both: [],
  customer: ['PIN', 'PR'],
  supplier: ['SIN', 'SR'],
};

const NO_DOCUMENT = {
  date: '',
  type: '',
  ref: '',
  units: 0,
  price: 0,
  gross: 0,
  debit: 0,
  credit: 0,
  invoice: '',
  posting: '',
};

const matcher = rowMatcher(({ date, type, ref, particulars }: AccountSummaryLine) => [
  date,
  type,
  ref,
  particulars,
]);

/** The lines that Find shows. Sums and balances are those of every document on the chosen side. */
export function buildAccountSummaryLines(
  answer: Pick<AccountSummary, 'summary' | 'ledger'> | undefined,
  { side, q }: Pick<AccountSummarySearch, 'side' | 'q'>,
): AccountSummaryView {
  const { opening_balance = 0, opening_balance_is_credit = false } = answer?.summary ?? {};
  const opening = signedBalance(opening_balance / 100, opening_balance_is_credit);
  const totals = { debit: 0, credit: 0 };
  const all: AccountSummaryLine[] = [];
  let balance = opening;
  for (const entry of answer?.ledger ?? []) {
    if (accountSummaryExcludedKinds[side].includes(entry.voucher_type)) continue;
    const first = entry.line === 1;
    const debit = first && !entry.is_credit ? entry.amount : 0;
    const credit = first && entry.is_credit ? entry.amount : 0;
    balance = roundToPaise(balance + debit - credit);
    totals.debit = roundToPaise(totals.debit + debit);
    totals.credit = roundToPaise(totals.credit + credit);
    const particulars = entry.item_name || entry.narration;
    all.push({
      kind: 'line',
      id: `${entry.ledger_id}:${entry.line}`,
      first,
      date: entry.date,
      type: entry.voucher_type,
      ref: entry.voucher_reference,
      particulars,
      units: entry.units,
      price: entry.unit_price,
      gross: entry.gross_total,
      debit,
      credit,
      balance,
      invoice: entry.invoice_id,
      posting: entry.cash_book_id,
    });
  }
  const lines = all.filter(matcher(q));
  const brought: AccountSummaryLine = {
    ...NO_DOCUMENT,
    kind: 'opening',
    id: 'opening',
    first: true,
    particulars: 'Opening Balance',
    balance: opening,
  };
  return {
    rows: answer ? [brought, ...lines] : [],
    lines,
    totals: { ...totals, balance },
    count: lines.length,
    opening,
    closing: balance,
    documents: lines.filter(({ first }) => first).length,
  };
}
