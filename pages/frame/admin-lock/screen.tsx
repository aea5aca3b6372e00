import { useQuery, useQueryClient } from '@tanstack/react-query';
import type { AdminLockState } from '@zarvo/native-contract/books/admin-lock/admin-lock';
import { type KeyboardEvent, useLayoutEffect, useRef, useState } from 'react';
import { Button } from '~/kit/fields/button';
import { Field } from '~/kit/fields/field';
import { TextField } from '~/kit/fields/text-field';
import { EntryForm, FieldRows, saveOnEnter } from '~/kit/form/entry-form';
import { focusWhen } from '~/kit/keyboard/focus-rules';
import { hasModifier, isOpenKey } from '~/kit/keyboard/key-event';
import { KeyHint, shortcutProps } from '~/kit/keyboard/key-hint';
import { nextFrameDrawn } from '~/kit/keyboard/next-frame';
import { mainContent } from '~/kit/keyboard/page-elements';
import { useScreenKeys } from '~/kit/keyboard/screen-keys';
import { focusMainStart } from '~/kit/keyboard/screen-start';
import { KeyLegend } from '~/kit/legend/key-legend';
import { PinInput } from '~/kit/pin/pin-input';
import { WorkbenchHeader } from '~/kit/screen/workbench-header';
import { errorMessage } from '~/runtime/books/api-error';
import { keyText } from '~/runtime/keyboard/key-text';
import { PageTitle } from '~/runtime/page-title';
import { isReadOnlyRuntime } from '~/runtime/session/runtime-config';
import { useRuntime } from '~/runtime/session/runtime-provider';
import { adminLockStatus, newPinProblem, removePin, repeatProblem, setPin } from './admin-lock';
import styles from './admin-lock.module.css';

const TITLE = 'Admin Lock';
const STATUS_KEY = ['admin-lock'];
const EMPTY = { current: '', pin: '', repeat: '' };

export function Screen() {
  const readOnly = isReadOnlyRuntime(useRuntime());
  const { data: state, error } = useQuery({
    queryKey: STATUS_KEY,
    queryFn: adminLockStatus,
    enabled: !readOnly,
  });
  return (
    <>
      <PageTitle title={TITLE} />
      <WorkbenchHeader title={TITLE} help={<Help />} />
      <p className={styles.note}>Status: {readOnly ? 'Read-only copy' : state && statusText(state)}</p>
      {error && (
        <p role="alert" className={styles.problem}>
          {errorMessage(error)}
        </p>
      )}
      {state && !readOnly && <PinForm isSet={state.pin_set} />}
      <KeyLegend keys={['next', 'move', 'edit', 'stopEdit', 'save', 'back']} />
    </>
  );
}

function statusText({ pin_set, unlocked }: AdminLockState): string {
  if (!pin_set) return 'No PIN: anyone can change and delete saved work';
  return unlocked ? 'PIN set: unlocked in this window' : 'PIN set: changes and deletes ask for it';
}

type Outcome =
  { kind: 'set'; recoveryCode: string } | { kind: 'removed' } | { kind: 'failed'; sentence: string };

function PinForm({ isSet }: { isSet: boolean }) {
  const [fields, setFields] = useState(EMPTY);
  const [outcome, setOutcome] = useState<Outcome | null>(null);
  const [removing, setRemoving] = useState(false);
  const queries = useQueryClient();
  const { current, pin, repeat } = fields;
  const currentField = useProblem(current.trim() ? '' : 'Type the current PIN or the recovery code.');
  const pinField = useProblem(newPinProblem(pin));
  const repeatField = useProblem(repeatProblem(pin, repeat));

  const change = (changes: Partial<typeof EMPTY>) => {
    setFields({ ...fields, ...changes });
    setOutcome(null);
  };
  const showChange = async (change: Outcome) => {
    setFields(EMPTY);
    setOutcome(change);
    await queries.invalidateQueries({ queryKey: STATUS_KEY });
    // The form now has another first field, which takes the focus once it was drawn.
    await nextFrameDrawn();
  };
  const save = async () => {
    setOutcome(null);
    const recoveryCode = await setPin(pin, current.trim());
    await showChange({ kind: 'set', recoveryCode });
  };
  const remove = async () => {
    if (removing || !currentField.current?.reportValidity()) return;
    setRemoving(true);
    try {
      await removePin(current.trim());
      await showChange({ kind: 'removed' });
      focusMainStart();
    } catch (error) {
      setOutcome({ kind: 'failed', sentence: errorMessage(error) });
    }
    setRemoving(false);
  };
  useScreenKeys({
    delete: {
      run: () => void remove(),
      label: 'Remove PIN',
      when: focusWhen.outsideFields,
      enabled: isSet && !removing,
    },
  });

  return (
    <>
      <EntryForm
        startsOver
        saveLabel={isSet ? 'Change PIN' : 'Set PIN'}
        onSave={save}
        actions={
          isSet && (
            <Button disabled={removing} onClick={() => void remove()} {...shortcutProps('delete')}>
              Remove PIN <KeyHint job="delete" />
            </Button>
          )
        }
      >
        <FieldRows>
          {isSet && (
            <TextField
              ref={currentField}
              name="current"
              type="password"
              label="Current PIN"
              placeholder="or recovery code"
              maxLength={16}
              data-autofocus=""
              value={current}
              onChange={event => change({ current: event.target.value })}
              onKeyDown={leaveByEscape}
            />
          )}
          <Field name="pin" label={isSet ? 'New PIN' : 'PIN'}>
            <PinInput
              ref={pinField}
              data-autofocus={isSet ? undefined : ''}
              value={pin}
              onValueChange={value => change({ pin: value })}
            />
          </Field>
          <Field name="repeat" label="Repeat PIN">
            <PinInput
              ref={repeatField}
              value={repeat}
              onValueChange={value => change({ repeat: value })}
              onKeyDown={saveOnEnter}
            />
          </Field>
        </FieldRows>
      </EntryForm>
      {outcome && <OutcomeNote outcome={outcome} />}
    </>
  );
}

/**
 * Lets one Escape leave a PIN's field, so that the key that removes the PIN works. A text that nobody sees isn't
 * edited, which would take an Escape of its own.
 */
function leaveByEscape(event: KeyboardEvent): void {
  if (event.key !== 'Escape' || !isOpenKey(event) || hasModifier(event)) return;
  event.preventDefault();
  mainContent()?.focus({ preventScroll: true });
}

/** Gives a field what the form then finds wrong with it. */
function useProblem(sentence: string) {
  const field = useRef<HTMLInputElement>(null);
  useLayoutEffect(() => field.current?.setCustomValidity(sentence));
  return field;
}

function OutcomeNote({ outcome }: { outcome: Outcome }) {
  switch (outcome.kind) {
    case 'failed':
      return (
        <p role="alert" className={styles.problem}>
          {outcome.sentence}
        </p>
      );
    case 'removed':
      return (
        <p role="status" className={styles.note}>
          Admin PIN removed: anyone can change and delete saved work.
        </p>
      );
    case 'set':
      return (
        <div role="status" className={styles.note}>
          Admin PIN saved. Every window is locked until the PIN is typed.
          <strong className={styles.code}>Recovery code {outcome.recoveryCode}</strong>
          Write it down now and keep it away from the counter: it is not shown again.
        </div>
      );
  }
}

function Help() {
  return (
    <>
      <p>
        An admin PIN of 4 to 8 digits, for all years of the company. While one is set, changing or deleting a
        saved bill, note, other purchase, voucher or stock entry, cancelling an e-invoice or e-way bill,
        merging or regrouping accounts, deleting a record, and changing Company Details, Bill Books & Series,
        charges, footer messages, the T.B. order or this lock ask for it. So do changing what an account or an
        item opens with (its opening balance, opening stock or opening price), the packing of an item that has
        stock or bills, or an account’s type, statement or group, and restoring a backup. New entries, drafts,
        prints, reports and viewing never do.
      </p>
      <p>
        To change the PIN, type the current one and the new one twice, and save ({keyText('save')}). To remove
        it, type the current PIN and choose Remove PIN ({keyText('delete')} once Esc has left the field).
      </p>
      <p>
        The PIN unlocks one window until it is left unused for 15 minutes, the app restarts or Lock in the
        company band ({keyText('adminLock')}) locks it again.
      </p>
      <p>
        Setting a PIN shows a recovery code once: keep it on paper away from the counter. It changes or
        removes a forgotten PIN here, typed as the current PIN. Without the PIN or the code, only whoever
        looks after the computer that keeps the books can remove it, with the app closed.
      </p>
    </>
  );
}
