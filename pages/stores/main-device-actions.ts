/*
 * Carries out the changes of a company's main device: becoming it, cancelling a move, accepting
 * moved books, enrolling existing data and resuming a transfer. Each function checks its
 * preconditions, returns false if they are not met, and otherwise does its work inside
 * `runStoreAction`. Where backups must be acknowledged, the ids are collected first, so a year
 * without one stops the action before any request. Accepting a move also uses stored tries, keyed
 * by handoff id, which hold the next permitted time and the number of failures.
 */
import type { ControlStore } from '@zarvo/native-contract/control/stores';
import { toast } from '~/kit/toast/toast';
import { cancelHandoff, enrollStore, startHandoff } from '~/runtime/control/control-client';
import { actionState, runStoreAction, showActionNotice } from './action-state';
import { refreshStores } from './directory/store-queries';
import { isMainDevice } from './main-device';
import { type DecisionInput, mainDeviceOffer, setupStep } from './open-decision';
import { type ActionContext, type AfterOpen, openAsNewMain, openLedgerSession } from './open-year';
import { forgetCreatedStore, type MoveTries, readMoveTries, writeMoveTries } from './remembered';
import { NOW_MAIN, tellTakenOver } from './taken-over';
import { yearLabel } from './years';

/** For how long other tabs keep from taking over the same books. */
const HOLD_MS = 60_000;
/**
 * Shorter than the hold itself, so a renewal that comes one interval late still finds the hold in
 * force.
 */
const HOLD_AGAIN_MS = 20_000;
const FIRST_PAUSE_MS = 30_000;
const LONGEST_PAUSE_MS = 600_000;
/**
 * Counted from an entry's `next` time, not from when it was written.
 */
const FORGET_AFTER_MS = 86_400_000;
/**
 * As a `next` time it lies beyond any real clock value, which marks a move as accepted.
 */
const NEVER = Number.MAX_SAFE_INTEGER;

/** Makes this device the main device, or asks the present one to hand over its books. */
export async function becomeMainDevice(
  context: ActionContext,
  input: DecisionInput,
  afterOpen: AfterOpen,
): Promise<boolean> {
  // No offer, or one that says to wait, ends here without an action, as does a missing bridge or
  // device id.
  const offer = mainDeviceOffer(input);
  const { bridge, base, session } = context;
  const { store, deviceId } = input;
  const { store_id: storeId, authority } = store;
  if (!offer || offer.kind === 'wait' || !bridge || !deviceId) return false;
  if (offer.kind === 'move') {
    return runStoreAction('move', async () => {
      // This only asks for the handover. The books are taken over later, through `acceptMove`,
      // when the final backups are there.
      await startHandoff(base, session?.token ?? '', storeId, deviceId, authority.epoch);
      await refreshStores();
    });
  }
  const recovers = offer.kind === 'recover';
  return runStoreAction(offer.kind, async () => {
    // A recovery differs from a plain activation in its action name and in the explicit
    // acknowledgement of data loss.
    const result = await bridge.deviceAction({
      storeId,
      action: recovers ? 'recovery-activate' : 'activate',
      body: {
        device_id: deviceId,
        ack_backups: latestVerifiedBackups(store),
        ...(recovers && { acknowledge_data_loss: true }),
      },
    });
    // Reached only after the device action has succeeded, so a failed activation keeps the record
    // of the created store.
    forgetCreatedStore();
    await openAsNewMain(context, input, afterOpen, result);
    if (recovers) tellTakenOver(context, input);
    else toast.success(NOW_MAIN);
  });
}

export async function cancelMove(
  context: ActionContext,
  input: DecisionInput,
  afterOpen: AfterOpen,
): Promise<boolean> {
  const { bridge, base, session } = context;
  const { store, ledger, deviceId } = input;
  const { handoff, primary_label } = store.authority;
  if (!session || !handoff) return false;
  return runStoreAction('cancel-move', async () => {
    // The returned authority is the state after the cancellation; the one in `input` still
    // describes the move.
    const authority = await cancelHandoff(base, session.token, store.store_id, handoff.handoff_id);
    await refreshStores();
    const staysHere = isMainDevice(authority, deviceId);
    toast.success(
      staysHere
        ? 'The move was cancelled. This is still the main device.'
        : `The move was cancelled. ${primary_label || 'The main device'} keeps the books.`,
    );
    // The books reopen for local work only where this device stays the main one and a year is
    // chosen. The new authority replaces the old one in the store that is passed on.
    if (staysHere && bridge && ledger) {
      await openLedgerSession(context, { ...store, authority }, ledger, 'local', afterOpen);
    }
  });
}

/** Takes over the books that have been moved to this device. */
async function acceptMove(
  context: ActionContext,
  input: DecisionInput,
  afterOpen: AfterOpen,
  asMoveError = false,
): Promise<boolean> {
  const { bridge } = context;
  const { store } = input;
  const { handoff } = store.authority;
  if (!bridge || !handoff) return false;
  return runStoreAction(
    'accept-move',
    async () => {
      // Each year takes its own final backup, or else the single one of the handoff. With years A
      // and B, `final_backups` of only A and a single id b9, B is acknowledged with b9; with no
      // single id, B raises the error.
      const ackBackups = backupOfEveryYear(
        store,
        ({ ledger_id }) => handoff.final_backups[ledger_id] || handoff.final_backup_id,
        year => `The final backup of ${year} is not available.`,
      );
      const result = await bridge.deviceAction({
        storeId: store.store_id,
        action: 'handoff-ack',
        body: { handoff_id: handoff.handoff_id, ack_backups: ackBackups },
      });
      await openAsNewMain(context, input, afterOpen, result);
      toast.success(NOW_MAIN);
    },
    asMoveError,
  );
}

/** Takes over moved books as soon as that is possible; after each failure it waits longer. */
export async function autoAcceptMove(
  context: ActionContext,
  input: DecisionInput,
  afterOpen: AfterOpen,
  now = Date.now(),
): Promise<boolean> {
  const { handoff } = input.store.authority;
  const step = setupStep(input);
  if (!handoff || step?.id !== 'accept-move' || !step.ready || actionState().busy) return false;
  // A move without an entry counts as 0 and may start at once.
  if ((readMoveTries()[handoff.handoff_id]?.next ?? 0) > now) return false;
  return tryAcceptMove(context, input, afterOpen, handoff.handoff_id, true);
}

/**
 * Starts without regard to the stored waiting time, but a failure still lengthens the pause before
 * the next automatic try.
 */
export async function acceptMoveNow(
  context: ActionContext,
  input: DecisionInput,
  afterOpen: AfterOpen,
): Promise<boolean> {
  const { handoff } = input.store.authority;
  return handoff ? tryAcceptMove(context, input, afterOpen, handoff.handoff_id, false) : false;
}

async function tryAcceptMove(
  context: ActionContext,
  input: DecisionInput,
  afterOpen: AfterOpen,
  moveId: string,
  asMoveError: boolean,
): Promise<boolean> {
  if (actionState().busy) return false;
  const failures = readMoveTries()[moveId]?.failures ?? 0;
  // Each call moves the hold to 60 seconds from that moment. The failure count stays as it was,
  // since holding is not failing.
  const hold = () => keepMoveTry(moveId, Date.now() + HOLD_MS, failures);
  hold();
  const holding = setInterval(hold, HOLD_AGAIN_MS);
  const accepted = await acceptMove(context, input, afterOpen, asMoveError);
  // The timer must stop before the outcome is written, or a later renewal would overwrite it with
  // a short hold.
  clearInterval(holding);
  // The pause doubles with each earlier failure: 30 s after the first, 60 s after the second, and
  // from the sixth on 600 s, because 30 · 2^5 = 960 s exceeds the limit.
  const pause = Math.min(FIRST_PAUSE_MS * 2 ** failures, LONGEST_PAUSE_MS);
  if (accepted) keepMoveTry(moveId, NEVER, failures);
  else keepMoveTry(moveId, Date.now() + pause, failures + 1);
  return accepted;
}

function keepMoveTry(moveId: string, next: number, failures: number): void {
  // The new entry is added after the filtering, so even one marked `NEVER` is stored.
  writeMoveTries({ ...withoutOldTries(readMoveTries(), Date.now()), [moveId]: { next, failures } });
}

/**
 * Drops accepted moves and those whose next time passed a day or more ago, which keeps the stored
 * record small.
 */
function withoutOldTries(tries: MoveTries, now: number): MoveTries {
  return Object.fromEntries(
    Object.entries(tries).filter(([, { next }]) => next < NEVER && next > now - FORGET_AFTER_MS),
  );
}

/** Takes in the books of the older application. */
export function enrollExistingData({ base, session }: ActionContext, store: ControlStore): Promise<boolean> {
  return runStoreAction('enroll', async () => {
    await enrollStore(base, session?.token ?? '', store.store_id, latestVerifiedBackups(store));
    await refreshStores();
    showActionNotice('Existing data is ready.');
  });
}

/**
 * Needs the native bridge, and a successful call does not mean that the uploads have ended, as the
 * notice says.
 */
export async function resumeTransferAction({ bridge }: ActionContext, store: ControlStore): Promise<boolean> {
  if (!bridge) return false;
  return runStoreAction('resume-transfer', async () => {
    await bridge.resumeTransfer({ storeId: store.store_id });
    await refreshStores();
    showActionNotice('Final backups are uploading. Keep this device connected until every year is verified.');
  });
}

function latestVerifiedBackups(store: ControlStore): Record<string, string> {
  return backupOfEveryYear(
    store,
    year => year.latest_verified_backup_id,
    year => `${year} has no verified backup yet.`,
  );
}

/**
 * Maps each ledger id to a backup id, all or nothing: the first year without one throws its
 * message. A store without ledgers gives an empty record.
 */
function backupOfEveryYear(
  { ledgers }: ControlStore,
  find: (ledger: ControlStore['ledgers'][number]) => string,
  missing: (year: string) => string,
): Record<string, string> {
  return Object.fromEntries(
    ledgers.map(ledger => {
      const backup = find(ledger);
      if (!backup) throw new Error(missing(yearLabel(ledger)));
      return [ledger.ledger_id, backup];
    }),
  );
}
