/*
 * Reads the bill lines of a statement, kind by kind and in parts of the period, and merges them
 * into one list. The kinds are asked for at the same time, and each goes to the merging paired
 * with its own lines.
 */
import { getBillLines, readBillLines } from '@zarvo/native-contract/books/reports/lines/bill-lines';
import { type AskedPeriod, askInParts } from '~/kit/report/ask-in-parts';
import { booksQuery } from '~/runtime/books/call-books';
import type { AskingQuery } from '~/runtime/books/last-answer';
import type { BillLineStatementKind } from './kinds';
import { mergeBillLineKinds } from './model';

interface BillLinesChoice extends AskedPeriod {
  party?: string;
  match?: 'Dealer' | 'Farmer';
  payment_mode?: 'cash' | 'credit';
  registration?: 'registered' | 'unregistered';
}

/** The lines of a statement by date, also where it lists several kinds of bill. */
export function billLinesQuery({ kinds }: BillLineStatementKind, query: BillLinesChoice) {
  // The kinds stand in the key beside the query, which doesn't hold them. Otherwise two statements
  // with equal choices would share one answer.
  return {
    queryKey: [getBillLines.path, kinds, query],
    // If the reading of one kind fails, the whole statement fails, so it is never listed with a
    // kind left out.
    queryFn: async (asking?: AskingQuery) =>
      mergeBillLineKinds(
        await Promise.all(
          kinds.map(async kind => {
            // The part comes after the query so that its dates replace those of the whole period.
            const parts = await askInParts(query, part =>
              booksQuery(getBillLines, { query: { ...query, ...part, kind } }).queryFn(asking),
            );
            return [kind, parts.flatMap(({ data }) => readBillLines(data))] as const;
          }),
        ),
      ),
  };
}
