import { yearBounds } from '../figures/year-bounds';
import { presentRecord } from '../present-record';
import { LAST_PURCHASES, type LastPurchase, lastPurchaseRates } from '../reports/stock/last-purchase-rates';
import { carriedKind } from './carried-kind';

/** What each item cost when it was last bought, in whichever year that was: it counts until the item is bought again. */
export const carriedLastPurchases = carriedKind<LastPurchase>({
  name: LAST_PURCHASES,
  closed: ({ database }) => lastPurchaseRates(database, yearBounds(database).end),
  // Earlier versions brought nothing of this over.
  opened: () => new Map(),
  carry(carried, { change: { database } }) {
    for (const purchase of carried) {
      if (purchase.item) continue;
      purchase.item = presentRecord(database, 'item', purchase.record);
      // An item may come over only later, when last year has some of it again.
      purchase.isChanged ||= purchase.item !== null;
    }
  },
});
