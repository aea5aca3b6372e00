import type { Authority } from '@zarvo/native-contract/authority';
import { Refusal } from '@zarvo/service/refusal';
import { type Control, timeText } from '../control';
import { newId } from '../secrets';
import { changeAuthority, type Store } from '../stores';
import { NO_MOVE, requirePrimary } from './primary';

// Moving the main device: asked for ("pending"), stopped on the old one ("frozen"), then taken over or cancelled.

export function startHandoff(control: Control, storeId: string, target: string, epoch: number): Authority {
  return changeAuthority(control, storeId, store => {
    if (store.status !== 'active' || store.epoch !== epoch) {
      throw new Refusal(409, 'The main device of this company has changed. Refresh and try again.');
    }
    const device = store.devices.find(({ device_id }) => device_id === target);
    if (!device || device.revoked) throw new Refusal(409, 'The device to move to is not registered here.');
    if (target === store.primaryDevice) throw new Refusal(409, 'This device is the main device already.');
    return {
      ...NO_MOVE,
      status: 'pending',
      handoff: newId(),
      handoffTarget: target,
      handoffStartedAt: timeText(control),
    };
  });
}

/** Stops the old main device: from now on its lease is no longer renewed and runs out. */
export function freezeHandoff(
  control: Control,
  storeId: string,
  device: string,
  handoff: string,
  epoch: number,
): Authority {
  return changeAuthority(control, storeId, store => {
    requirePrimary(store, device, epoch);
    requireHandoff(store, handoff);
    return { status: 'frozen' };
  });
}

/** Cancels a move. The old main device keeps its epoch, or it would take its own newer books for outdated ones. */
export function cancelHandoff(control: Control, storeId: string, handoff: string): Authority {
  return changeAuthority(control, storeId, store => {
    requireHandoff(store, handoff);
    return { ...NO_MOVE, status: 'active' };
  });
}

function requireHandoff(store: Store, handoff: string): void {
  if (!store.handoff || store.handoff !== handoff) {
    throw new Refusal(409, 'The main device has changed meanwhile. Refresh and try again.');
  }
}
