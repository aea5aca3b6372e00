/** Bills stand on this side of a party's account, and what pays them on the other. */
export type OwedSide = 'debit' | 'credit';

/** So much of a posting, in paise; without a row it is the balance brought forward. */
interface Part<Row> {
  row: Row | null;
  amount: number;
}

export interface OwedItem<Row> extends Part<Row> {
  settledBy: Part<Row>[];
  /** What is still owed of it. */
  rest: number;
}

export interface Settlement<Row> {
  /** Oldest first. */
  owed: OwedItem<Row>[];
  /** What was paid beyond all that is owed. */
  advances: Part<Row>[];
}

/**
 * Settles an account's bills by its receipts, the oldest first; a payment made before any bill settles the next one.
 * Customers owe their debits, suppliers are owed their credits. The rests less the advances are the closing balance.
 */
export function settle<Row extends { debit: number; credit: number }>(
  statement: { opening: number; rows: readonly Row[] },
  side: OwedSide,
): Settlement<Row> {
  const owed: OwedItem<Row>[] = [];
  const settling: Part<Row>[] = [];
  const add = (row: Row | null, amount: number) => {
    if (amount > 0) owed.push({ row, amount, settledBy: [], rest: amount });
    if (amount < 0) settling.push({ row, amount: -amount });
  };
  const sign = side === 'debit' ? 1 : -1;
  add(null, sign * statement.opening);
  for (const row of statement.rows) add(row, sign * (row.debit - row.credit));

  const advances: Part<Row>[] = [];
  let oldest = 0;
  for (const { row, amount } of settling) {
    let left = amount;
    for (let item = owed[oldest]; item && left > 0; item = owed[oldest]) {
      const paid = Math.min(left, item.rest);
      item.settledBy.push({ row, amount: paid });
      item.rest -= paid;
      left -= paid;
      if (item.rest === 0) oldest++;
    }
    if (left > 0) advances.push({ row, amount: left });
  }
  return { owed, advances };
}
