/*
 * Draws the screen on which a user picks a company, looks after its devices or its restore points,
 * and can make this device the main one. The outer component settles which store is shown; a keyed
 * inner screen holds the other state, so that year, active row, form and question start afresh
 * with another company. What is shown is derived at each render from account.input. Actions that
 * need consent go into one question state, which the confirmation dialog shows and runs. Both
 * views share one grid ref, to which the focus returns.
 */
import type { ControlDevice, ControlStore } from '@zarvo/native-contract/control/stores';
import { useEffect, useRef, useState } from 'react';
import { SelectField } from '~/kit/fields/select';
import { ReportGrid } from '~/kit/grid/report-grid';
import { focusWhen } from '~/kit/keyboard/focus-rules';
import { type ScreenKeyBindings, useScreenKeys } from '~/kit/keyboard/screen-keys';
import { KeyLegend } from '~/kit/legend/key-legend';
import { WorkbenchHeader } from '~/kit/screen/workbench-header';
import { activeSession } from '~/runtime/session/active-session';
import { useActionState } from '../action-state';
import { backUpNow, removalQuestion, removeDeviceAction, renameDevice } from '../device-actions';
import { canManageStore, isMainDeviceHere } from '../main-device';
import { becomeMainDevice } from '../main-device-actions';
import { mainDeviceOffer } from '../open-decision';
import type { AfterOpen } from '../open-year';
import { byTradeName } from '../picker/store-rows';
import { rememberedLauncherStore } from '../remembered';
import { noCompanyText } from '../sign-in-need';
import type { StoreDirectory } from '../store-directory';
import { yearLabel, yearsNewestFirst } from '../years';
import { Confirmation, type Question } from './confirmation';
import { canRemoveDevice, deviceColumns } from './device-columns';
import styles from './devices.module.css';
import { mainDevicePlan, planLine } from './plan';
import { RenameForm } from './rename-form';
import { RestorePointsList } from './restore-points-list';
import { PlanLine, StatusLine } from './status-lines';
import { StepBanner } from './step-banner';
import { MoveBand, StoreFacts } from './store-facts';

interface DevicesAndBackupsProps {
  account: StoreDirectory;
  /** The company to begin with; otherwise that of the open books, else the one opened last. */
  storeId?: string | undefined;
  onBack?: (() => void) | undefined;
  /** Called when an action has opened books. */
  onOpened: AfterOpen;
}

const TITLE = 'Devices and Backups';

/** Which device keeps a company's books, which others may open them, and what they can be restored to. */
export function DevicesAndBackups({ account, storeId, onBack, onOpened }: DevicesAndBackupsProps) {
  // Settled once, on the first render: a later change of the storeId prop or of the active session
  // does not switch the company.
  const [chosen, setChosen] = useState(
    () => storeId || activeSession()?.storeId || rememberedLauncherStore(),
  );
  // A chosen id that is not in the list falls back to the first store, so store is undefined only
  // when the account has none.
  const store = account.stores.find(({ store_id }) => store_id === chosen) ?? account.stores[0];
  if (!store) {
    // Loading comes before an error, and an error before the general text, so an account that is
    // still loading never shows a failure here.
    const reason = account.loading ? 'Loading…' : account.error || noCompanyText(account.signInNeed);
    return <NoStore reason={reason} onBack={onBack} />;
  }
  return (
    <StoreScreen
      key={store.store_id}
      account={account}
      store={store}
      onStore={setChosen}
      onBack={onBack}
      onOpened={onOpened}
    />
  );
}

function NoStore({ reason, onBack }: { reason: string; onBack: (() => void) | undefined }) {
  // The Back key works here too, so that an account without a company is no dead end; without
  // onBack there is no such key.
  useScreenKeys({ back: onBack && { run: onBack, label: 'Back' } });
  return (
    <>
      <WorkbenchHeader title={TITLE} />
      <p className={styles.plain}>{reason}</p>
      <KeyLegend keys={[]} />
    </>
  );
}

/**
 * The storeId is left out because the choice is already made: the store itself comes in, and
 * onStore reports another pick to the parent, which then mounts a new screen.
 */
interface StoreScreenProps extends Omit<DevicesAndBackupsProps, 'storeId'> {
  store: ControlStore;
  onStore: (storeId: string) => void;
}

function StoreScreen({ account, store, onStore, onBack, onOpened }: StoreScreenProps) {
  const { native } = account;
  const { busy } = useActionState();
  const grid = useRef<HTMLDivElement>(null);
  const [view, setView] = useState<'devices' | 'backups'>('devices');
  // Only the wish of the user. The Year field shows the ledger that account.input returns for it,
  // which need not be this id, as there may be no active session to begin with.
  const [yearId, setYearId] = useState(() => activeSession()?.ledgerId);
  // The row that the grid last reported as active. Until it reports one, this is undefined and the
  // keys for renaming and removing are disabled.
  const [device, setDevice] = useState<ControlDevice>();
  const [renaming, setRenaming] = useState<ControlDevice | null>(null);
  const [question, setQuestion] = useState<Question | null>(null);

  const input = account.input(store, yearId);
  const { ledger, deviceId, now, checking } = input;
  const manages = canManageStore(store);
  const isMain = isMainDeviceHere(store.authority, deviceId);
  const years = yearsNewestFirst(store.ledgers);
  const offer = mainDeviceOffer(input);

  // biome-ignore lint/correctness/useExhaustiveDependencies: each view has a grid of its own.
  useEffect(() => grid.current?.focus(), [view]);

  // Only asks; nothing is removed until the user agrees in the dialog.
  const remove = ({ device_id, label }: ControlDevice) =>
    setQuestion({
      ...removalQuestion(store, label),
      // The promise is dropped on purpose: the dialog is told to close before the action starts
      // and does not wait for its outcome.
      run: () => void removeDeviceAction(account, store, device_id, label),
    });
  // Serves both a cancel and a successful save. The field that had the focus goes away with the
  // form, so the grid takes it over.
  const endRenaming = () => {
    setRenaming(null);
    grid.current?.focus();
  };
  // This device is renamed in every company that knows it, another device in this company only.
  // When the renaming fails, the form stays open with the typed name.
  const rename = async ({ device_id }: ControlDevice, name: string) => {
    const renamed =
      device_id === deviceId
        ? await renameHere(account, name)
        : await renameDevice(account, store, device_id, name);
    if (renamed) endRenaming();
  };
  // Nothing is asked when there is no offer, or when the offer is one to wait, for which the plan
  // is null.
  const askForPlan = () => {
    const plan = offer && mainDevicePlan(offer, input);
    if (!plan) return;
    // Each paragraph is plain text, then the loss in strong type, then the rest. The first text is
    // the React key, so no two paragraphs of a plan may begin with the same text.
    const body = plan.body.map(([text, loss, rest]) => (
      <p key={text}>
        {text}
        {loss && <strong className={styles.loss}>{loss}</strong>}
        {rest}
      </p>
    ));
    // The body has to come after the spread, since it replaces the tuples of the plan with
    // rendered paragraphs.
    setQuestion({ ...plan, body, run: () => void becomeMainDevice(account, input, onOpened) });
  };

  const onDevices = view === 'devices';
  // The keys follow the view. Renaming and removing act on the active row, while backing up is
  // offered only on the main device and only when there is a ledger to back up.
  const viewKeys: ScreenKeyBindings = onDevices
    ? {
        change: {
          run: () => device && setRenaming(device),
          label: 'Rename',
          when: focusWhen.list,
          enabled: device !== undefined && manages && !busy,
        },
        delete: {
          run: () => device && remove(device),
          label: 'Remove',
          when: focusWhen.list,
          // Until this device's own id is known, any row may stand for it, so none can be removed.
          enabled: device !== undefined && !checking && canRemoveDevice(store, device, deviceId) && !busy,
        },
      }
    : {
        new:
          isMain && ledger
            ? { run: () => void backUpNow(account, store, ledger), label: 'Back up now', enabled: !busy }
            : undefined,
      };
  // While the rename form is open the screen binds no keys of its own, so typing a name cannot set
  // one off and Escape is left to the form.
  useScreenKeys(
    renaming
      ? {}
      : {
          ...viewKeys,
          view: native
            ? {
                // This key is the only way to change the view, so restore points can be reached
                // only where native holds. The effect above then moves the focus into the grid of
                // the new view.
                run: () => setView(onDevices ? 'backups' : 'devices'),
                label: onDevices ? 'Restore points' : 'Devices',
              }
            : undefined,
          back: onBack && { run: onBack, label: 'Back' },
        },
  );

  return (
    <>
      <WorkbenchHeader title={TITLE}>
        {account.stores.length > 1 && (
          <SelectField
            label="Company"
            value={store.store_id}
            options={account.stores
              .toSorted(byTradeName)
              .map(({ store_id, trade_name }) => ({ value: store_id, label: trade_name }))}
            onValueChange={onStore}
          />
        )}
        {!onDevices && ledger && (
          <SelectField
            label="Year"
            value={ledger.ledger_id}
            options={years.map(year => ({ value: year.ledger_id, label: yearLabel(year) }))}
            onValueChange={setYearId}
          />
        )}
      </WorkbenchHeader>
      <StoreFacts account={account} input={input} />
      <MoveBand account={account} input={input} onOpened={onOpened} focusWhenDone={grid} />
      <StepBanner account={account} input={input} onOpened={onOpened} />
      {renaming && (
        <RenameForm
          label={renaming.label}
          here={renaming.device_id === deviceId}
          busy={busy !== ''}
          onSave={name => void rename(renaming, name)}
          onCancel={endRenaming}
        />
      )}
      <div data-autofocus="" className={styles.list}>
        {onDevices ? (
          <ReportGrid
            label="Devices"
            gridRef={grid}
            columns={deviceColumns(store, deviceId, now)}
            rows={store.devices.filter(({ revoked }) => !revoked)}
            rowKey={deviceKey}
            jumpText={deviceLabel}
            rowClass={({ device_id }) =>
              device_id === store.authority.primary_device_id ? styles.strong : undefined
            }
            selected={new Set([deviceId ?? ''])}
            activeKey={deviceId ?? ''}
            showTotals={false}
            emptyText="No devices yet."
            belowRem={2}
            onActiveChange={setDevice}
          />
        ) : (
          <RestorePointsList
            account={account}
            input={input}
            gridRef={grid}
            onOpened={onOpened}
            onQuestion={setQuestion}
          />
        )}
      </div>
      <StatusLine registerError={account.registerError(store)} />
      {offer && <PlanLine {...planLine(offer)} busy={busy !== ''} onAsk={askForPlan} />}
      <KeyLegend
        keys={
          onDevices ? ['move', 'jump'] : [['open', isMain ? 'Restore' : 'Show this backup'], 'move', 'jump']
        }
      />
      <Confirmation question={question} onClose={() => setQuestion(null)} focusWhenDone={grid} />
    </>
  );
}

/**
 * Kept outside the component, so the grid gets the same function at each render.
 */
const deviceKey = (device: ControlDevice) => device.device_id;
const deviceLabel = (device: ControlDevice) => device.label;

/** Names this computer, which has one name in every company that it opens. */
async function renameHere(account: StoreDirectory, name: string): Promise<boolean> {
  // Goes one by one and stops at the first failure. With three companies and a failure in the
  // second, the first keeps the new name, the third is not tried and the result is false; saving
  // again starts over from the first.
  for (const store of account.stores) {
    // A company in which this computer has no device is skipped and does not count as a failure.
    const device = account.deviceFor(store);
    if (device && !(await renameDevice(account, store, device.id, name))) return false;
  }
  return true;
}
