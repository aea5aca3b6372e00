import { ChangeListeners } from '~/runtime/change-listeners';

export interface Question {
  readonly text: string;
  /** The text on the button that agrees. */
  readonly agree: string;
  /** The user has gone on to another screen, and may be typing for that one. */
  readonly isLeaving: boolean;
  readonly answer: (agreed: boolean) => void;
}

let asked: Question | null = null;
const listeners = new ChangeListeners();
export const onQuestion = listeners.subscribe;

/** Asks before typed work is lost. A new question takes the place of one that is open. */
export function askQuestion(text: string, agree: string, isLeaving = false): Promise<boolean> {
  asked?.answer(false);
  return new Promise(resolve => {
    show({
      text,
      agree,
      isLeaving,
      answer: agreed => {
        show(null);
        resolve(agreed);
      },
    });
  });
}

export function askToLeave(text: string): Promise<boolean> {
  return askQuestion(text, 'Leave', true);
}

export function askedQuestion(): Question | null {
  return asked;
}

function show(question: Question | null): void {
  asked = question;
  listeners.tell();
}
