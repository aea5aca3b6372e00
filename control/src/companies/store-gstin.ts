import { run } from '@zarvo/service/database';
import { Refusal, wrongField } from '@zarvo/service/refusal';
import { gstinDoubt } from '@zarvo/values/gstin';
import { type Control, inOneStep } from '../control';
import { settlePortalLogins } from '../gst-portal/gst-portal';
import { readStore } from '../stores';

/**
 * Corrects a company's GSTIN. The same number again is no change, so that a correction whose answer was lost can be
 * repeated.
 */
export async function correctGstin(control: Control, id: string, gstin: string): Promise<void> {
  await settlePortalLogins(control);
  inOneStep(control, () => {
    const { gstin: before, ledgers } = readStore(control, id);
    if (gstin === before) return;
    if (!gstinDoubt(before)) {
      throw new Refusal(409, `Zarvo's service knows this company by ${before}, which cannot be changed.`);
    }
    const state = before.slice(0, 2);
    if (ledgers.length > 1 && !gstin.startsWith(state)) {
      throw wrongField(
        'gstin',
        `The company's other years were taxed in state ${state}: begin with these digits.`,
      );
    }
    run(control.database, 'UPDATE stores SET gstin = ? WHERE id = ?', gstin, id);
  });
}
