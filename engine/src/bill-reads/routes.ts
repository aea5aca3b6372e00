import { readBill, reportBillRead } from '@zarvo/native-contract/books/bill-reads/bill-reads';
import { errandRoute, type WriteRoute, writeRoute } from '../writing/write-route';
import { matchBill } from './match-bill';
import { rememberItems } from './remember-items';

export const writes: WriteRoute[] = [
  // Not logged, and so never answered from the log: the control service keeps the answer under its key, and items
  // that the books have got since are found when it is asked for again.
  errandRoute(
    null,
    readBill,
    { asksPin: false },
    async ({ body: { kind: _, ...photos }, context: { database, online } }) => {
      const { id, result } = await online.readBill(photos);
      const answer = { id, result: matchBill(database, result, photos.qr?.seller_gstin) };
      return () => answer;
    },
  ),
  writeRoute('reportBillRead', reportBillRead, { asksPin: false }, ({ body, context: { change } }) =>
    rememberItems(change, body),
  ),
];
