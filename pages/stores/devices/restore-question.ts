import type { ControlLedger } from '@zarvo/native-contract/control/stores';
import { isKeeperOnline } from '../main-device';
import type { DecisionInput } from '../open-decision';
import { yearLabel } from '../years';

/** What is asked before a restore. The main device restores in place; any other one only looks at its own copy. */
export function restoreQuestion(
  { store, now }: DecisionInput,
  ledger: ControlLedger,
  taken: string,
  isMain: boolean,
): { title: string; body: string; action: string } {
  const year = yearLabel(ledger);
  if (isMain) {
    const others = store.authority.open_elsewhere?.includes(ledger.ledger_id)
      ? ' Others have these books open at this moment: what they save until then is replaced, too.'
      : '';
    return {
      title: `Restore ${year} to ${taken}?`,
      body: `The current data is backed up first and kept, unless it is damaged or missing. Then this backup replaces it.${others}`,
      action: 'Restore',
    };
  }
  const { authority } = store;
  const keeper = authority.primary_label || 'The main device';
  const missing =
    authority.primary_device_id && !isKeeperOnline(authority, now)
      ? ` ${keeper} is offline: work saved on it since its last backup is in no backup yet, so it is not in this copy.`
      : '';
  return {
    title: `Show ${year} as at ${taken}?`,
    body: `This device's read-only copy shows the books as they were then.${missing}`,
    action: 'Show',
  };
}
