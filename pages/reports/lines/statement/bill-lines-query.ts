import { getBillLines, readBillLines } from '@zarvo/native-contract/books/reports/lines/bill-lines';
import { callBooks } from '~/runtime/books/call-books';
import type { BillLineStatementKind } from './kinds';
import { mergeBillLineKinds } from './model';

interface BillLinesChoice {
  start_date: string;
  end_date: string;
  party?: string;
  match?: 'Dealer' | 'Farmer';
  payment_mode?: 'cash' | 'credit';
  registration?: 'registered' | 'unregistered';
}

/** The lines of a statement by date, also where it lists several kinds of bill. */
export function billLinesQuery({ kinds }: BillLineStatementKind, query: BillLinesChoice) {
  return {
    queryKey: [getBillLines.path, kinds, query],
    queryFn: async () =>
      mergeBillLineKinds(
        await Promise.all(
          kinds.map(async kind => {
            const { data } = await callBooks(getBillLines, { query: { ...query, kind } });
            return [kind, readBillLines(data)] as const;
          }),
        ),
      ),
  };
}
