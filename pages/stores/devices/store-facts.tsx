import { formatIstDateTime } from '@zarvo/values/indian-time';
import type { RefObject } from 'react';
import { Button } from '~/kit/fields/button';
import { classNames } from '~/kit/theme/class-names';
import { useActiveSession } from '~/runtime/session/active-session';
import { useRuntime } from '~/runtime/session/runtime-provider';
import { useActionState } from '../action-state';
import { canManageStore, isMovingAway, keeperStatusText, moveStatusText } from '../main-device';
import { cancelMove } from '../main-device-actions';
import type { DecisionInput } from '../open-decision';
import type { AfterOpen } from '../open-year';
import { backupInfo } from '../restore-points';
import type { StoreDirectory } from '../store-directory';
import styles from './devices.module.css';
import { Fact } from './fact';

interface StoreFactsProps {
  account: StoreDirectory;
  input: DecisionInput;
  onOpened: AfterOpen;
}

export function StoreFacts({ account, input }: Omit<StoreFactsProps, 'onOpened'>) {
  const { store, ledger, deviceId, now, native } = input;
  const shown = useShownBackup(input);
  const latestAt = ledger?.latest_backup?.captured_at;
  return (
    <dl className={styles.facts}>
      <Fact label="Main device">{keeperStatusText(store.authority, deviceId, now)}</Fact>
      {native && <Fact label="This device">{thisDeviceText(account, input)}</Fact>}
      {shown?.at && (
        <Fact label="Shown here" className={classNames(shown.older && styles.older)}>
          {formatIstDateTime(shown.at)}
          {shown.older && ' (older backup)'}
        </Fact>
      )}
      {latestAt && <Fact label="Latest backup">{formatIstDateTime(latestAt)}</Fact>}
    </dl>
  );
}

/** The backup that the open copy of this very year shows. */
export function useShownBackup({ store, ledger }: DecisionInput) {
  const session = useActiveSession();
  const copy =
    session?.mode === 'managed_readonly' &&
    session.storeId === store.store_id &&
    session.ledgerId === ledger?.ledger_id;
  return copy ? backupInfo(session, ledger) : null;
}

function thisDeviceText(account: StoreDirectory, { store, deviceId }: DecisionInput): string {
  const known = store.devices.find(({ device_id }) => device_id === deviceId)?.label;
  const label = known || account.deviceFor(store)?.label;
  if (account.registering(store)) return 'Setting up…';
  if (account.checking(store)) return '…';
  return label || 'Not set up';
}

interface MoveBandProps extends StoreFactsProps {
  /** An element that stays, for the focus to go to: the button goes with the move that it ends. */
  focusWhenDone: RefObject<HTMLElement | null>;
}

/** How a move of the main device goes, and the way back. */
export function MoveBand({ account, input, onOpened, focusWhenDone }: MoveBandProps) {
  const { store, deviceId, now, native } = input;
  const { busy } = useActionState();
  const session = useActiveSession();
  const { permissions } = useRuntime();
  const text = moveStatusText(store, deviceId, now);
  if (!text) return null;
  // The band under the header says the same already.
  const saidAbove = session?.storeId === store.store_id && !permissions.includes('accounting.write');
  const canCancel = native && canManageStore(store) && store.authority.handoff?.handoff_id;
  if (saidAbove && !canCancel) return null;
  const cancel = () => {
    focusWhenDone.current?.focus();
    void cancelMove(account, input, onOpened);
  };
  return (
    <div className={styles.banner}>
      {!saidAbove && <span>{text}</span>}
      {canCancel && (
        <Button size="small" disabled={busy !== ''} onClick={cancel}>
          {isMovingAway(store.authority, deviceId) ? 'Keep the books here' : 'Cancel the move'}
        </Button>
      )}
    </div>
  );
}
