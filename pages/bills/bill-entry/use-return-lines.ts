import { useQuery } from '@tanstack/react-query';
import { isReturnType } from '@zarvo/bill-model/bill-line';
import { listReturnBillLines } from '@zarvo/native-contract/books/bills/bill-lookups';
import type { BillParty, BillType } from '@zarvo/native-contract/books/document-fields';
import { useDeferredValue, useLayoutEffect, useMemo } from 'react';
import { callBooks } from '~/runtime/books/call-books';
import type { BillSheet } from './bill-sheet';
import { partyKey } from './header-changes';
import { withOriginals } from './line-list';

/** The least of a name that is asked about: two letters would find half of all parties. */
const TELLING_KEY = /[^|]{3}/;

const ASK_AGAIN_AFTER_MS = 3_000;

/** Which earlier books a return could look into. */
export interface ReturnBooks {
  previousYear: string;
  notice: string;
}

/**
 * Gives the lines of a return the earlier bill lines of the party that they can refer to. When these can't be read,
 * the lines stay as they are, and `isLost` tells so.
 */
export function useReturnLines(
  sheet: BillSheet,
  party: BillParty,
  docType: BillType,
  savedId: string,
): { returnBooks: ReturnBooks | undefined; isReading: boolean; isLost: boolean } {
  const typed = partyKey(party);
  const key = useDeferredValue(typed);
  const isReturn = isReturnType(docType);
  const type = docType === 'PR' ? 'PR' : 'SR';
  const isAsked = isReturn && TELLING_KEY.test(key);
  const { data, isError } = useQuery({
    queryKey: ['return-bill-lines', type, key, savedId],
    queryFn: asking => {
      const [account = '', ownGstin = '', ...names] = key.split('|');
      const party = { account, gstin: ownGstin, name: names.join('|') };
      return callBooks(listReturnBillLines, { query: { type, ...party, exclude: savedId }, asking });
    },
    enabled: isAsked,
    refetchInterval: ({ state }) => state.status === 'error' && ASK_AGAIN_AFTER_MS,
  });
  // An answer for an earlier return is still there after the bill has become another kind, and isn't for that.
  const answer = isReturn ? data?.data : undefined;
  useLayoutEffect(() => {
    sheet.know({ returnLines: answer?.lines ?? [] });
    if (!answer) return;
    sheet.fill(old => ({ ...old, lines: withOriginals(old.lines, answer.lines, old.tax, sheet.facts()) }));
  }, [sheet, answer]);
  const returnBooks = useMemo(
    () => answer && { previousYear: answer.previous_year, notice: answer.notice },
    [answer],
  );
  // On a busy computer the save key may come before the party's bills are even asked for: until then they count as
  // being read.
  const isKnown = typed === key && data !== undefined;
  return { returnBooks, isReading: isReturn && TELLING_KEY.test(typed) && !isKnown, isLost: isError };
}
