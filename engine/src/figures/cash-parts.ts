/** Of a `voucher`: its document moves one of the cash accounts. */
export const MOVES_CASH = '(voucher.entry IN moving)';

type Side = 'debit' | 'credit';

/**
 * How much of what a typed voucher's row has on this side is cash, which moved on the other one. A voucher may move
 * other money at once: then its rows take their parts one after the other, up to what cash moved by, and what is left of
 * them balances. Cash from another cash account counts as received from that one, and comes last.
 */
export const cashOfVoucherRow = (side: Side, cashSide: Side) => `
  (SELECT max(0, min(row.${side}, sum(iif(account IN cash, ${cashSide}, 0))
      - sum(iif((account IN cash, position) < (row.account IN cash, row.position), ${side}, 0))))
    FROM ledger WHERE entry = row.entry)`;

/** The same of any row: all that a bill paid in cash posts is cash. */
const cashPart = (side: Side, cashSide: Side) => `
  CASE WHEN row.${side} = 0 OR NOT moves_cash THEN 0
    WHEN is_bill THEN iif(row.account IN cash, 0, row.${side})
    ELSE ${cashOfVoucherRow(side, cashSide)} END`;

/**
 * Begins a query over `part`: the rows of the documents of a period, with what of each was received or paid in cash.
 * The cash accounts are a JSON list, `@cash`; `documents` is a condition on the `voucher`. So is `summed`, for those that
 * the caller sums up: they are left out of `part`, and have `is_summed` in `document`.
 */
export const cashParts = (documents: string, summed = 'false') => `
  WITH cash AS MATERIALIZED (SELECT value FROM json_each(@cash)),
  moving AS MATERIALIZED (
    SELECT entry FROM ledger INDEXED BY ledger_by_account
    WHERE account IN cash AND date BETWEEN @start AND @end),
  document AS MATERIALIZED (
    SELECT entry, invoice IS NOT NULL AS is_bill, ${MOVES_CASH} AS moves_cash, ${summed} AS is_summed
    FROM journal_master voucher INDEXED BY vouchers_by_date
    WHERE date BETWEEN @start AND @end AND ${documents}),
  part AS MATERIALIZED (
    SELECT row.entry, row.position, row.account, row.debit, row.credit, row.date, row.narration,
      row.account IN cash AS is_cash,
      ${cashPart('credit', 'debit')} AS receipt, ${cashPart('debit', 'credit')} AS payment
    FROM document CROSS JOIN ledger row ON row.entry = document.entry WHERE NOT is_summed)`;
