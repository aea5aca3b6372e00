import { ADMIN_PIN_PATTERN } from '@zarvo/native-contract/books/admin-lock/admin-lock';
import { type SubmitEvent, useEffect, useId, useRef, useState } from 'react';
import { Button } from '~/kit/fields/button';
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '~/kit/fields/dialog';
import { Field } from '~/kit/fields/field';
import { FieldErrorsContext } from '~/kit/fields/field-control';
import { KeyHint } from '~/kit/keyboard/key-hint';
import { errorMessage } from '~/runtime/books/api-error';
import { unlock, WRONG_PIN_FORM } from './admin-lock';
import styles from './admin-lock.module.css';
import { PinInput } from './pin-input';

interface AdminPinDialogProps {
  open: boolean;
  /** Gets the unlock's token, or null when the user cancels. */
  onClose: (token: string | null) => void;
}

export function AdminPinDialog({ open, onClose }: AdminPinDialogProps) {
  const [busy, setBusy] = useState(false);
  return (
    <Dialog open={open} onOpenChange={next => !next && !busy && onClose(null)}>
      <DialogContent showCloseButton={false}>
        <DialogHeader>
          <DialogTitle>Admin PIN</DialogTitle>
          <DialogDescription className={styles.muted ?? ''}>
            Changing or deleting saved work, or changing setup, needs the admin PIN.
          </DialogDescription>
        </DialogHeader>
        <PinForm busy={busy} onBusy={setBusy} onUnlocked={onClose} onCancel={() => onClose(null)} />
      </DialogContent>
    </Dialog>
  );
}

interface PinFormProps {
  busy: boolean;
  onBusy: (busy: boolean) => void;
  onUnlocked: (token: string) => void;
  onCancel: () => void;
}

function PinForm({ busy, onBusy, onUnlocked, onCancel }: PinFormProps) {
  const field = useRef<HTMLInputElement>(null);
  const formId = useId();
  const [pin, setPin] = useState('');
  const [message, setMessage] = useState('');
  useEffect(() => {
    // A field that was disabled while the engine answered takes the focus again.
    if (!busy) field.current?.focus();
  }, [busy]);

  const submit = async (event: SubmitEvent) => {
    event.preventDefault();
    if (busy) return;
    if (!ADMIN_PIN_PATTERN.test(pin)) return setMessage(WRONG_PIN_FORM);
    onBusy(true);
    try {
      onUnlocked(await unlock(pin));
    } catch (error) {
      setMessage(errorMessage(error));
      setPin('');
    }
    onBusy(false);
  };
  return (
    <>
      <form id={formId} onSubmit={submit}>
        <FieldErrorsContext value={{ pin: message }}>
          <Field label="PIN" name="pin">
            <PinInput
              ref={field}
              disabled={busy}
              value={pin}
              onValueChange={value => {
                setPin(value);
                setMessage('');
              }}
            />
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
