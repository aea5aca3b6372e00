/*
 * Keeps at most one open question outside React and lets code anywhere await its answer. Asking
 * stores the question and wakes the drawn dialog, whose buttons settle the promise. A dialog must
 * be mounted for the user to answer.
 */
import { useRef, useSyncExternalStore } from 'react';
import { Button } from '~/kit/fields/button';
import {
  Dialog,
  DialogClose,
  DialogContent,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '~/kit/fields/dialog';

interface Question {
  text: string;
  /** On the button that agrees. */
  agree: string;
  /**
   * Gets false on Cancel, when the dialog closes otherwise, and when a newer question comes.
   */
  answer: (agreed: boolean) => void;
}

let asked: Question | null = null;
const listeners = new Set<() => void>();

/** Asks before an unfinished entry is lost. A new question takes the place of one that is open. */
export function askQuestion(text: string, agree: string): Promise<boolean> {
  // This must come before the new question is stored, since answering clears whatever is stored
  // then.
  asked?.answer(false);
  return new Promise(resolve => {
    show({
      text,
      agree,
      answer: agreed => {
        show(null);
        resolve(agreed);
      },
    });
  });
}

function show(question: Question | null): void {
  asked = question;
  // The copy keeps the round fixed, even if a listener leaves or joins during it.
  for (const listener of [...listeners]) listener();
}

function subscribe(listener: () => void): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}

/** Where the questions of a page's entry appear. */
export function QuestionDialog() {
  const question = useSyncExternalStore(subscribe, () => asked);
  // Cancel has the focus at first, so a hasty Enter doesn't agree.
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
            <Button look="destructive" onClick={() => question.answer(true)}>
              {question.agree}
            </Button>
          </DialogFooter>
        </DialogContent>
      )}
    </Dialog>
  );
}
