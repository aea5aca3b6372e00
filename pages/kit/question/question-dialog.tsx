import { useEffect, useEffectEvent, useRef, useSyncExternalStore } from 'react';
import { matchesJob } from '~/runtime/keyboard/key-press';
import { Button } from '../fields/button';
import {
  Dialog,
  DialogClose,
  DialogContent,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '../fields/dialog';
import { KeyHint, shortcutProps } from '../keyboard/key-hint';
import { keysAhead } from '../keyboard/keys-ahead';
import { REST_MS } from '../keyboard/typed-on';
import { askedQuestion, onQuestion, type Question } from './question';

/** Nobody has read the question sooner. */
const READ_AFTER_MS = 300;
/** The keys that a question has any use for, and those that are pressed with others. */
const ANSWERS = /^( |Enter|Escape|Tab|Arrow\w+|Alt|Control|Meta|Shift)$/;

/** Stands once in the frame: where `askQuestion` asks. */
export function QuestionDialog() {
  const question = useSyncExternalStore(onQuestion, askedQuestion);
  const stay = useRef<HTMLButtonElement>(null);
  return (
    <Dialog open={question !== null} onOpenChange={open => !open && question?.answer(false)}>
      {question && (
        <DialogContent role="alertdialog" showCloseButton={false} initialFocus={stay}>
          <DialogHeader>
            <DialogTitle>{question.text}</DialogTitle>
          </DialogHeader>
          <DialogFooter>
            <DialogClose render={<Button ref={stay} />}>Cancel</DialogClose>
            <AgreeButton question={question} />
          </DialogFooter>
        </DialogContent>
      )}
    </Dialog>
  );
}

function AgreeButton({ question: { agree, answer, isLeaving } }: { question: Question }) {
  return (
    <Button look="destructive" onClick={() => answer(true)} {...(isLeaving && shortcutProps('clear'))}>
      {agree} {isLeaving && <LeaveKey onLeave={() => answer(true)} />}
    </Button>
  );
}

/**
 * Leaves by a key that no text has in it. Whoever has chosen another screen types on for that one at once: such keys
 * are no answer, and count only after a pause.
 */
function LeaveKey({ onLeave }: { onLeave: () => void }) {
  const leave = useEffectEvent(onLeave);
  useEffect(() => {
    let before = performance.now();
    let isRead = false;
    /** Who types at all types blind, and reads only once his hand has rested. */
    let readAfterMs = READ_AFTER_MS;
    const press = (event: KeyboardEvent) => {
      const clears = matchesJob(event, 'clear');
      // Whoever types anything else has the next screen in mind, and so has the Enter behind it.
      const isAnswer = clears || ANSWERS.test(event.key);
      isRead = isAnswer && (isRead || event.timeStamp - before > readAfterMs);
      if (!isAnswer) readAfterMs = REST_MS;
      // A key that was held is older than the question.
      before = Math.max(before, event.timeStamp);
      const leaves = isRead && clears;
      if (isRead && !leaves) return;
      event.preventDefault();
      event.stopImmediatePropagation();
      if (leaves) leave();
      else keysAhead.keepForNext(event);
    };
    window.addEventListener('keydown', press, { capture: true });
    return () => window.removeEventListener('keydown', press, { capture: true });
  }, []);
  return <KeyHint job="clear" />;
}
