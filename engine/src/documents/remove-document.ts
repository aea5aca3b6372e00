import { tuples, value } from '@zarvo/service/database';
import { dropDraftsOf } from '../entry-drafts/drafts';
import { unmoveStock } from '../journals/move-stock';
import { unpost } from '../journals/post';
import type { Change } from '../writing/change';
import { entriesOf, rejoinGoods } from './divide-goods';
import { removeLines } from './invoice-lines';
import { batchesOf, removeUnusedBatches } from './item-batch';
import { keepVersion } from './kept-versions';
import { refuseFiled } from './portal-status';

/**
 * Deletes a bill, note, other purchase or other sale with all that it posted and moved, as if it had never been
 * entered; only a copy is kept, and its number is not given again.
 */
export function removeDocument(change: Change, id: string, now: Date): void {
  refuseFiled(change.database, id);
  keepVersion(change, id, 'D', now);
  const batches = batchesOf(change.database, id);
  const goods = entriesOf(change, id);
  const entry = Number(value(change.database, 'SELECT entry FROM invoice_master WHERE id = ?', id));
  const [parties = []] = tuples<(string | null)[]>(
    change.database,
    'SELECT party, ship_to_party FROM invoice_master WHERE id = ?',
    id,
  );

  unpost(change, { kind: 'invoice', id });
  unmoveStock(change, { kind: 'invoice', id });
  removeLines(change, id);
  change.deleteWhere('irn_details', { invoice: id });
  change.delete('invoice_master', id);
  for (const party of parties) if (party) change.delete('invoice_party_details', party);
  rejoinGoods(change, entry, goods);
  removeUnusedBatches(change, batches);
  dropDraftsOf(change.database, id);
}
