import type { BillReturn } from '@zarvo/native-contract/books/bills/bill-lookups';
import { formatMoney } from '@zarvo/values/format';

/** Names what came back of a bill, which doesn't change with it; empty where nothing did. */
export function returnsStay(returns: readonly BillReturn[]): string {
  const named = returns.map(
    ({ number, year, party, amount }) =>
      `${number}${year && ` of ${year}`} (${party}, ${formatMoney(amount)})`,
  );
  if (named.length < 2) return named.length ? `Return ${named[0]} stays as it is.` : '';
  return `Returns ${named.slice(0, -1).join(', ')} and ${named.at(-1)} stay as they are.`;
}
