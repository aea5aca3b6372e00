import { formatIstDateTime } from '@zarvo/values/indian-time';
import { askQuestion } from '~/kit/question/question';
import { toast } from '~/kit/toast/toast';
import { controlSession } from '~/runtime/control/control-account';
import { actionState } from './action-state';
import { ENTER_AGAIN, removalQuestion, removeDeviceAction } from './device-actions';
import type { DecisionInput } from './open-decision';
import type { ActionContext } from './open-year';

// The books are open once this device has become the main one, and no sentence of the launcher is seen any more.

export const NOW_MAIN = 'This is now the main device.';

/** Says what a take-over leaves to be done, until the user has read it. */
export function tellTakenOver(context: ActionContext, { store, ledger }: DecisionInput): void {
  const taken = formatIstDateTime(ledger?.latest_backup?.captured_at ?? '');
  toast.warning(`${NOW_MAIN} Its books are the last backup${taken && `, of ${taken}`}. ${ENTER_AGAIN}`, {
    id: `taken-over-${store.store_id}`,
    durationMs: 0,
  });
  offerRemoval(context, store);
}

/** The old main device opens the books by itself, whoever has it now. */
function offerRemoval(context: ActionContext, store: DecisionInput['store']): void {
  const { primary_device_id: device, primary_label } = store.authority;
  if (!device) return;
  const name = primary_label || 'the old main device';
  const remove = async () => {
    const { title, body, action } = removalQuestion(store, name);
    if (!(await askQuestion(`${title} ${body}`, action))) return offerRemoval(context, store);
    // The sign-in may have been renewed since.
    const isRemoved = await removeDeviceAction(
      { ...context, session: controlSession() },
      store,
      device,
      name,
    );
    const { notice, error } = actionState();
    if (isRemoved) toast.success(notice);
    else {
      toast.error(error || 'Zarvo was busy with something else. Try again.');
      offerRemoval(context, store);
    }
  };
  toast.warning(`If ${name} was stolen or lost, remove it: until then it can open and edit these books.`, {
    id: `remove-${device}`,
    durationMs: 0,
    action: { label: 'Remove it…', run: () => void remove() },
  });
}
