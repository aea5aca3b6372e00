/*
 * Asks for a reason and a remark in a dialog, then has the portal cancel what the target names.
 * CancelAtIrpAction holds the open and running states, since the dialog must refuse to close while
 * a request is under way; CancelForm holds what is typed and sends it. The form reports back
 * through callbacks: onRunning brackets the request, and onCancelled follows only on success,
 * closing the dialog and refreshing the answers. After a failure the answers are refreshed too,
 * but the dialog stays open.
 */
import {
  formatIrpTime,
  IRP_CANCEL_REASONS,
  IRP_REMARK_LIMITS,
  type IrpCancelReason,
} from '@zarvo/bill-model/irp';
import { useRef, useState } from 'react';
import { toolbarButtonClass } from '~/kit/document/toolbar-button';
import { Button } from '~/kit/fields/button';
import { Dialog, DialogContent, DialogDescription, DialogHeader, DialogTitle } from '~/kit/fields/dialog';
import { SelectField } from '~/kit/fields/select';
import { TextField } from '~/kit/fields/text-field';
import { EntryForm, FieldRows } from '~/kit/form/entry-form';
import { focusWhen } from '~/kit/keyboard/focus-rules';
import { isPlainEnter } from '~/kit/keyboard/key-event';
import { KeyHint, shortcutProps } from '~/kit/keyboard/key-hint';
import { pageHeading } from '~/kit/keyboard/page-elements';
import { useScreenKeys } from '~/kit/keyboard/screen-keys';
import { toast } from '~/kit/toast/toast';
import { cancelAtIrp } from '~/runtime/bills/portal-actions';
import { refreshAnswers } from '~/runtime/books/query-cache';
import styles from './irp.module.css';
import type { CancelTarget } from './model';

interface CancelAtIrpActionProps {
  id: string;
  target: CancelTarget;
}

/** Cancels the e-way bill, or once there is none the e-invoice, as long as the portal allows it. */
export function CancelAtIrpAction({ id, target }: CancelAtIrpActionProps) {
  const [open, setOpen] = useState(false);
  const [running, setRunning] = useState(false);
  const label = `Cancel ${target.thing}`;
  /** The last thing that the portal could cancel is being cancelled: the button then goes. */
  const isLast = useRef(false);
  // Only opens the dialog, for button and key alike; nothing is sent before the form is saved.
  const ask = () => setOpen(true);
  useScreenKeys({ change: { run: ask, when: focusWhen.anywhere, label } });
  return (
    <>
      <button
        type="button"
        className={`${toolbarButtonClass('quiet')} ${styles.destructive}`}
        onClick={ask}
        {...shortcutProps('change')}
      >
        {label} <KeyHint job="change" />
      </button>
      <Dialog open={open} onOpenChange={next => running || setOpen(next)}>
        <DialogContent showCloseButton={!running} finalFocus={() => (isLast.current ? pageHeading() : null)}>
          <CancelForm
            id={id}
            target={target}
            running={running}
            onRunning={setRunning}
            onClose={() => setOpen(false)}
            onCancelled={() => {
              // Set before closing, because finalFocus reads it when the dialog closes. A ref has
              // the new value at once, without waiting for a render.
              isLast.current = target.what === 'irn';
              setOpen(false);
              // Comes last: the fresh answers may leave nothing to cancel, and the parent then
              // removes this whole component.
              refreshAnswers();
            }}
          />
        </DialogContent>
      </Dialog>
    </>
  );
}

/**
 * The empty first entry matches the initial reason. Being disabled, it can't be picked again once
 * a real reason is chosen.
 */
const REASONS = [
  { value: '', label: 'Choose…', disabled: true },
  ...Object.entries(IRP_CANCEL_REASONS).map(([value, label]) => ({ value, label })),
];

interface CancelFormProps extends CancelAtIrpActionProps {
  running: boolean;
  onRunning: (running: boolean) => void;
  onClose: () => void;
  onCancelled: () => void;
}

function CancelForm({ id, target, running, onRunning, onClose, onCancelled }: CancelFormProps) {
  const { what, thing, number, until } = target;
  const [reason, setReason] = useState<IrpCancelReason | ''>('');
  const [remark, setRemark] = useState('');
  const isInvoice = what === 'irn';
  // An e-invoice needs a remark whatever the reason, an e-way bill only for "other". The field's
  // required mark, pattern and placeholder all follow this.
  const needsRemark = isInvoice || reason === 'other';
  const longest = IRP_REMARK_LIMITS[what];

  const cancel = async () => {
    // Narrows the type, so that the empty choice can't reach the portal even if the form is
    // submitted without a reason.
    if (!reason) return;
    onRunning(true);
    try {
      // Outer spaces are cut: " wrong rate " is sent as "wrong rate". The pattern on the field
      // already turns down a required remark of spaces alone.
      await cancelAtIrp(id, what, { reason, remark: remark.trim() });
    } catch (error) {
      // The portal may have cancelled it all the same: the bill then says that it was asked.
      refreshAnswers();
      // Passed on to the form that called this, which also skips the success toast and
      // onCancelled.
      throw error;
    } finally {
      // Runs after success and failure alike; if running stayed true, the dialog could no longer
      // be dismissed.
      onRunning(false);
    }
    toast.success(isInvoice ? 'E-invoice cancelled' : `E-way bill ${number} cancelled`);
    onCancelled();
  };
  return (
    <>
      <DialogHeader>
        <DialogTitle>Cancel {isInvoice ? thing : `${thing} ${number}`}</DialogTitle>
        <DialogDescription className={styles.facts ?? ''}>
          {isInvoice && <span className={styles.irn}>IRN {number}</span>}
          {until && <span>The IRP cancels it until {formatIrpTime(until)}</span>}
          {isInvoice && (
            <>
              <span>The IRP never takes this bill number again: enter a corrected sale as a new bill.</span>
              <span>
                Then delete this bill: until you do, it still counts in stock, accounts and GST returns.
              </span>
            </>
          )}
        </DialogDescription>
      </DialogHeader>
      <EntryForm
        onSave={cancel}
        canSave={reason !== ''}
        saveLabel={`Cancel ${thing}`}
        savingLabel="Cancelling…"
        actions={
          <Button disabled={running} onClick={onClose}>
            Keep it
          </Button>
        }
      >
        <FieldRows>
          <SelectField
            label="Reason"
            name="reason"
            required
            data-autofocus=""
            options={REASONS}
            value={reason}
            onValueChange={value => setReason(value as IrpCancelReason)}
            onKeyDown={event => {
              // Plain Enter moves on to the remark instead of doing its default. The field is
              // found by its name, so renaming "remark" there must be matched here; otherwise the
              // check below fails and Enter keeps its default.
              const next = event.currentTarget.form?.elements.namedItem('remark');
              if (!isPlainEnter(event) || !(next instanceof HTMLElement)) return;
              event.preventDefault();
              next.focus();
            }}
          />
          <TextField
            label="Remark"
            name="remark"
            required={needsRemark}
            pattern={needsRemark ? '.*\\S.*' : undefined}
            title={`Type a remark for cancelling the ${thing}.`}
            placeholder={needsRemark ? `Up to ${longest} characters` : 'Optional'}
            maxLength={longest}
            value={remark}
            onChange={({ target }) => setRemark(target.value)}
          />
        </FieldRows>
      </EntryForm>
    </>
  );
}
