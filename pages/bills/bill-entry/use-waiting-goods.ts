import { useQuery } from '@tanstack/react-query';
import type { BillDraft } from '@zarvo/bill-model/bill-draft';
import type { BillType } from '@zarvo/native-contract/books/document-fields';
import {
  type ListedInventoryMovement,
  listInventoryMovements,
} from '@zarvo/native-contract/books/goods-movements/inventory-movements';
import { groupBy } from '@zarvo/values/group-by';
import { useMemo } from 'react';
import { booksQuery } from '~/runtime/books/call-books';

const NO_GOODS: readonly ListedInventoryMovement[] = [];

/** Delivery notes by item. */
export type WaitingGoods = ReadonlyMap<string, readonly ListedInventoryMovement[]>;

/**
 * The goods that came before the bill that is under entry. A purchase that forgets them counts them twice: those of its
 * supplier and of nobody named. So does a return on credit, whose account has brought them back.
 */
export function useWaitingGoods(
  docType: BillType,
  bill: Pick<BillDraft, 'party' | 'payment_mode'> | undefined,
  savedId: string,
): { waitingGoods: WaitingGoods; isReading: boolean; isKnown: boolean } {
  const account = bill?.party.account_id ?? '';
  const isReturn = docType === 'SR' && bill?.payment_mode !== 'cash' && account !== '';
  const asks = isReturn || (docType === 'PIN' && bill !== undefined);
  const { data, isFetching } = useQuery({
    ...booksQuery(listInventoryMovements, {
      query: { unbilled_of: account || 'nobody', exclude_invoice: savedId },
    }),
    enabled: asks,
  });
  // The answer for a purchase may still be there after the bill has become another kind.
  const goods = (asks && data?.data) || NO_GOODS;
  const waitingGoods = useMemo(() => {
    const came = goods.filter(
      ({ movement_type, party_account }) =>
        movement_type === 'receipt' && (!isReturn || party_account !== ''),
    );
    return groupBy(came, ({ product }) => product);
  }, [goods, isReturn]);
  return { waitingGoods, isReading: asks && isFetching, isKnown: asks && data !== undefined };
}
