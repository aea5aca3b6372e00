import { type ReactNode, useRef, useState } from 'react';
import { errorMessage } from '~/runtime/books/api-error';
import type { JobId } from '~/runtime/keyboard/shortcut-table';
import { Button } from '../fields/button';
import {
  Dialog,
  DialogClose,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '../fields/dialog';
import { useFocusAfterSaving } from '../form/focus-after-saving';
import { type FocusRule, focusWhen } from '../keyboard/focus-rules';
import { KeyHint, shortcutProps } from '../keyboard/key-hint';
import { useScreenKeys } from '../keyboard/screen-keys';
import { classNames } from '../theme/class-names';
import styles from './document.module.css';
import { toolbarButtonClass } from './toolbar-button';

interface ConfirmActionProps {
  /** The job whose key asks the question, too. */
  job: JobId;
  label: string;
  question: string;
  detail?: string | undefined;
  confirmLabel: string;
  /** The button's text while the action runs. */
  busyLabel: string;
  /** The sentence for a failure that gives no reason. */
  failure: string;
  when?: FocusRule;
  enabled?: boolean;
  buttonClass?: string | undefined;
  content?: ReactNode;
  /** Finds out whether the question makes sense now, and tells why not. */
  mayAsk?: () => Promise<boolean>;
  onConfirm: () => void | Promise<void>;
  /** Where the focus goes after the action; without this it returns to where it was. */
  focusWhenDone?: (() => HTMLElement | null) | undefined;
}

/** A button that asks before it does what can't be taken back. */
export function ConfirmAction(props: ConfirmActionProps) {
  const { job, label, when = focusWhen.anywhere, enabled = true } = props;
  const cancel = useRef<HTMLButtonElement>(null);
  const [open, setOpen] = useState(false);
  const [running, setRunning] = useState(false);
  /** What was asked about: meanwhile another line of a list may have become current. */
  const [asked, setAsked] = useState<ConfirmActionProps['detail']>();
  const [failure, setFailure] = useState('');
  /** Tells that the action has begun: two quick presses come before the button is drawn disabled. */
  const started = useRef(false);
  const done = useRef(false);
  const focusAfterRunning = useFocusAfterSaving(running);

  const ask = async () => {
    if (props.mayAsk && !(await props.mayAsk())) return;
    done.current = false;
    setFailure('');
    setOpen(true);
  };
  const confirm = async () => {
    if (started.current) return;
    started.current = true;
    const pressed = document.activeElement;
    setRunning(true);
    setAsked(props.detail);
    setFailure('');
    try {
      await props.onConfirm();
      done.current = true;
      setOpen(false);
    } catch (error) {
      setFailure((error instanceof Error && errorMessage(error)) || props.failure);
      focusAfterRunning(() => pressed);
    } finally {
      started.current = false;
      setRunning(false);
    }
  };
  useScreenKeys({ [job]: { run: () => void ask(), when, enabled, label } });

  const detail = running ? asked : props.detail;
  const focusAfter = () => (done.current && props.focusWhenDone?.()) || null;
  return (
    <>
      <button
        type="button"
        disabled={!enabled}
        className={props.buttonClass ?? classNames(toolbarButtonClass('quiet'), styles.destructive)}
        onClick={() => void ask()}
        {...shortcutProps(job)}
      >
        {props.content ?? (
          <>
            {label} <KeyHint job={job} />
          </>
        )}
      </button>
      <Dialog open={open} onOpenChange={next => (running ? undefined : setOpen(next))}>
        <DialogContent showCloseButton={!running} initialFocus={cancel} finalFocus={focusAfter}>
          <DialogHeader>
            <DialogTitle>{props.question}</DialogTitle>
            {detail && <DialogDescription className={styles.detail ?? ''}>{detail}</DialogDescription>}
          </DialogHeader>
          {failure && (
            <p role="alert" className={styles.failure}>
              {failure}
            </p>
          )}
          <DialogFooter>
            <DialogClose render={<Button ref={cancel} disabled={running} />}>Cancel</DialogClose>
            <Button look="destructive" disabled={running} onClick={() => void confirm()}>
              {running ? props.busyLabel : props.confirmLabel}
            </Button>
          </DialogFooter>
        </DialogContent>
      </Dialog>
    </>
  );
}

type DeleteActionProps = Pick<ConfirmActionProps, 'label' | 'question' | 'detail' | 'mayAsk' | 'onConfirm'>;

export function DeleteAction(props: DeleteActionProps) {
  return (
    <ConfirmAction
      job="delete"
      confirmLabel="Delete"
      busyLabel="Deleting…"
      failure="Could not delete. Try again."
      {...props}
    />
  );
}
