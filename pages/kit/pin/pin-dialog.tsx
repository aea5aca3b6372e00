/*
 * Asks for the admin PIN in a dialog and passes what was typed to `onPin`, whose promise settles
 * the matter. If it fails, the form shows the error's text and empties the field for another try;
 * if it succeeds, the form leaves the closing to `onPin`. The busy flag belongs to the outer
 * component, because the dialog's own closing depends on it as much as the form does.
 */
import { ADMIN_PIN_PATTERN, WRONG_PIN_FORM } from '@zarvo/native-contract/books/admin-lock/admin-lock';
import { type SubmitEvent, useEffect, useId, useRef, useState } from 'react';
import { errorMessage } from '~/runtime/books/api-error';
import { Button } from '../fields/button';
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '../fields/dialog';
import { Field } from '../fields/field';
import { FieldErrorsContext } from '../fields/field-control';
import { TextInput } from '../fields/text-field';
import { KeyHint } from '../keyboard/key-hint';
import styles from './pin-dialog.module.css';
import { PinInput } from './pin-input';

interface PinDialogProps {
  open: boolean;
  why: string;
  /** The field takes the recovery code, too: for places where no screen may be open that gives a new PIN for it. */
  takesCode?: boolean;
  /** Closes the dialog once the PIN is right, and fails with a sentence where it is wrong. */
  onPin: (typed: string) => Promise<void>;
  onCancel: () => void;
}

export function PinDialog({ open, why, onCancel, ...form }: PinDialogProps) {
  const [busy, setBusy] = useState(false);
  // While `onPin` runs, Escape or a press outside must not close the dialog, so `onCancel` is
  // called only when nothing is pending.
  return (
    <Dialog open={open} onOpenChange={next => !next && !busy && onCancel()}>
      <DialogContent showCloseButton={false}>
        <DialogHeader>
          <DialogTitle>Admin PIN</DialogTitle>
          <DialogDescription className={styles.why ?? ''}>{why}</DialogDescription>
        </DialogHeader>
        <PinForm busy={busy} onBusy={setBusy} onCancel={onCancel} {...form} />
      </DialogContent>
    </Dialog>
  );
}

interface PinFormProps extends Pick<PinDialogProps, 'takesCode' | 'onPin' | 'onCancel'> {
  busy: boolean;
  onBusy: (busy: boolean) => void;
}

function PinForm({ busy, onBusy, takesCode, onPin, onCancel }: PinFormProps) {
  const field = useRef<HTMLInputElement>(null);
  // The submit button stands in the footer, outside the form element, and reaches it through this
  // id.
  const formId = useId();
  const [typed, setTyped] = useState('');
  const [message, setMessage] = useState('');

  // Runs on mount as well, so the field has the focus as soon as the form appears.
  useEffect(() => {
    // The field was disabled while the engine answered, and takes the focus again.
    if (!busy) field.current?.focus();
  }, [busy]);

  const submit = async (event: SubmitEvent) => {
    event.preventDefault();
    // A second submit during the wait would call `onPin` twice.
    if (busy) return;
    // A recovery code need not look like a PIN, so here only blank input is refused, and the
    // pattern is tested just where the field takes nothing but a PIN.
    if (takesCode && !typed.trim()) return setMessage('Type the PIN or the recovery code.');
    if (!takesCode && !ADMIN_PIN_PATTERN.test(typed)) return setMessage(WRONG_PIN_FORM);
    onBusy(true);
    try {
      await onPin(typed.trim());
    } catch (error) {
      setMessage(errorMessage(error));
      // Calls `setTyped` and not `change`, which would wipe the message set a line above.
      setTyped('');
    }
    // Reached after success and failure alike: it enables the field again, and the effect above
    // then focuses it.
    onBusy(false);
  };
  // A message is about the last attempt, so it goes with the first new keystroke.
  const change = (text: string) => {
    setTyped(text);
    setMessage('');
  };

  return (
    <>
      <form id={formId} onSubmit={submit}>
        <FieldErrorsContext value={{ pin: message }}>
          <Field label="PIN" name="pin">
            {takesCode ? (
              <TextInput
                ref={field}
                type="password"
                autoComplete="off"
                placeholder="or recovery code"
                maxLength={16}
                disabled={busy}
                value={typed}
                onChange={event => change(event.target.value)}
              />
            ) : (
              <PinInput ref={field} disabled={busy} value={typed} onValueChange={change} />
            )}
          </Field>
        </FieldErrorsContext>
      </form>
      <DialogFooter>
        <Button disabled={busy} onClick={onCancel}>
          Cancel <KeyHint job="back" />
        </Button>
        <Button type="submit" form={formId} look="primary" disabled={busy}>
          {busy ? 'Unlocking…' : 'Unlock'} <KeyHint job="next" />
        </Button>
      </DialogFooter>
    </>
  );
}
