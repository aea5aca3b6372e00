import type { BillReadOutcome } from '@zarvo/native-contract/books/bill-reads/bill-reads';
import { track } from '../analytics/events';
import { errorMessage } from '../books/api-error';
import { billReadsApi } from './bill-reads-api';
import { traceBillRead } from './trace';

/** Tells the books how a saved bill differs from what was read. The bill is saved whatever becomes of it. */
export function reportBillReadOutcome(outcome: BillReadOutcome): void {
  traceBillRead('outcome reported (what was saved against what was read)', outcome);
  billReadsApi
    .outcome(outcome)
    .catch(error => console.warn('The bill read outcome was not recorded:', errorMessage(error)));
  const { header, lines, changes } = outcome;
  const fields = [...new Set(changes.map(({ field }) => field))];
  track('bill_read_saved', { header, lines, changed: changes.length, fields });
}
