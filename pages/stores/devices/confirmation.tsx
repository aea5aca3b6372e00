/*
 * Shows one question at a time in an alert dialog and runs its action only once the user agrees.
 * The parent owns the question: null closes the dialog, and both ways out end in onClose, after
 * which the parent has to set it back to null. A ref remembers whether the user agreed, and that
 * decides where the focus goes afterwards.
 */
import { type ReactNode, type RefObject, useRef, useState } from 'react';
import { Button } from '~/kit/fields/button';
import { Checkbox } from '~/kit/fields/checkbox';
import {
  Dialog,
  DialogClose,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '~/kit/fields/dialog';
import styles from './devices.module.css';

export interface Question {
  title: string;
  body: ReactNode;
  /** The text beside a box that must be ticked before the action. */
  tick?: string | undefined;
  action: string;
  run: () => void;
}

interface ConfirmationProps {
  question: Question | null;
  onClose: () => void;
  /** An element that stays, for the focus to go to when the action takes away or disables the button that asked. */
  focusWhenDone: RefObject<HTMLElement | null>;
}

/** Asks before what can't simply be taken back, one question at a time. */
export function Confirmation({ question, onClose, focusWhenDone }: ConfirmationProps) {
  const cancel = useRef<HTMLButtonElement>(null);
  // Set before onClose, so that finalFocus finds the answer when the dialog closes; a ref takes
  // its new value without waiting for a render.
  const agreed = useRef(false);
  const end = (agrees: boolean) => {
    agreed.current = agrees;
    onClose();
  };
  return (
    <Dialog open={question !== null} onOpenChange={open => !open && end(false)}>
      {question && (
        <DialogContent
          role="alertdialog"
          showCloseButton={false}
          initialFocus={cancel}
          finalFocus={() => (agreed.current ? focusWhenDone.current : null)}
          className={styles.question ?? ''}
        >
          <Answers question={question} cancel={cancel} onAgree={() => end(true)} />
        </DialogContent>
      )}
    </Dialog>
  );
}

interface AnswersProps {
  question: Question;
  cancel: RefObject<HTMLButtonElement | null>;
  onAgree: () => void;
}

function Answers({ question, cancel, onAgree }: AnswersProps) {
  const { title, body, tick, action, run } = question;
  // Answers is mounted only while there is a question, so after a close the next question starts
  // unticked.
  const [ticked, setTicked] = useState(false);
  return (
    <>
      <DialogHeader>
        <DialogTitle>{title}</DialogTitle>
      </DialogHeader>
      <DialogDescription render={<div className={styles.body} />}>{body}</DialogDescription>
      {tick && <Checkbox label={tick} checked={ticked} onCheckedChange={setTicked} />}
      <DialogFooter>
        <DialogClose render={<Button ref={cancel} />}>Cancel</DialogClose>
        <Button
          look="primary"
          disabled={tick !== undefined && !ticked}
          onClick={() => {
            // The answer is recorded before the action starts, so the focus goes to the element
            // that stays even when the action disables the button that asked.
            onAgree();
            run();
          }}
        >
          {action}
        </Button>
      </DialogFooter>
    </>
  );
}
