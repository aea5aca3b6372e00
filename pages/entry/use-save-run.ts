import { useRouter } from '@tanstack/react-router';
import { isRecord } from '@zarvo/values/record';
import { useId, useRef, useState } from 'react';
import { useFocusAfterSaving } from '~/kit/form/focus-after-saving';
import { useForgottenAfterSignIn } from '~/kit/form/forgotten-after-sign-in';
import type { TypedAhead } from '~/kit/keyboard/held-key';
import { watchReading } from '~/kit/keyboard/typed-on';
import { toast } from '~/kit/toast/toast';
import { ApiError, errorMessage } from '~/runtime/books/api-error';
import { isUncertainRelayError } from '~/runtime/saves/relay-errors';
import { unconfirmedMessage } from '~/runtime/saves/relay-outcome';
import { type RelayedSaveJob, UnsavedError } from '~/runtime/saves/relayed-save';
import { tellLeftSave } from './left-save';
import { useRefusal } from './refusal';
import { type SaveEnd, useTypedBehind } from './typed-behind';
import { useRelayedSave } from './use-relayed-save';

interface SaveRunGiven {
  /** For the count of refusals. */
  facts: Parameters<typeof useRefusal>[0];
  /** What messages call the entry: "bill". */
  noun: string;
  /** Whose entry it is, and what it comes to. */
  about: () => string;
  /** What the checks of the entry find by now. */
  findNow: () => readonly string[];
  /** Brings the user to a field that the books refuse or doubt, and tells whether it is there. */
  showRefused?: ((field: string) => boolean) | undefined;
  /** The address at which the entry opens again; absent where nothing keeps it. */
  address?: (() => string) | undefined;
  /** Whether the user is on his way to another screen. */
  isLeaving?: (() => boolean) | undefined;
  /** Whether the user has put the entry aside himself, and knows that it isn't saved. */
  isPutAside?: (() => boolean) | undefined;
}

/** Stops a save before the entry is sent: its user is asked first. */
export class AskedFirst extends Error {
  /** `place` is the field that the question is about, or brings the user to it. */
  constructor(
    readonly by: 'check' | 'server',
    readonly problems: readonly [string, ...string[]],
    readonly place: string | (() => void),
  ) {
    super(problems[0]);
  }
}

interface Ended {
  end: SaveEnd;
  /** Where the next entry begins; absent where the focus stays. */
  focus?: () => Element | null;
}

/** Why the entry isn't saved, as was heard last. */
interface Unsaved {
  /** For whoever has gone on. */
  why: string;
  /** Nobody knows yet whether the books have taken it. */
  mayBeSaved: boolean;
  isRead: () => boolean;
}

/**
 * What all entries do alike while they are saved. There is one save at a time, and what is typed behind it waits. Where
 * it is refused, the user is brought to what is refused, or told elsewhere if he has gone on.
 */
export function useSaveRun(given: SaveRunGiven) {
  const { noun, about, address, showRefused } = given;
  const router = useRouter();
  const guard = useRelayedSave();
  const screenId = useId();
  /** Names the toast of an entry that was left: it goes once the entry is saved, however that was opened again. */
  const toastId = () => address?.() ?? screenId;
  const savedAs = useRef('');
  const running = useRef(false);
  const unsaved = useRef<Unsaved>(undefined);
  const [submitting, setSubmitting] = useState(false);
  const focusAfterSaving = useFocusAfterSaving(submitting);
  const refusal = useRefusal(given.facts, given.findNow);
  const noteReason = useForgottenAfterSignIn(refusal.forget);
  /** The screen on which the entry was saved. */
  const savedOn = useRef('');
  const isLeaving = () => given.isLeaving?.() || router.latestLocation.pathname !== savedOn.current;
  const tellElsewhere = (typed: TypedAhead, mayBeRead: boolean) => {
    if (!unsaved.current) return;
    const { isRead, ...end } = unsaved.current;
    const isDealtWith = () => isRead() || given.isPutAside?.() || refusal.isMended;
    if (mayBeRead && !end.mayBeSaved && isDealtWith()) return;
    const href = address?.();
    const open = href === undefined ? undefined : () => void router.navigate({ href });
    tellLeftSave({ ...end, toast: toastId(), noun, about: about(), typed, open });
  };
  const typedBehind = useTypedBehind({ isLeaving, tellElsewhere });

  const noteFailure = (why: string, error?: unknown) => {
    // Here the books may have ended over the save, and their answer says only that.
    const isUnanswered = isUncertainRelayError(error);
    unsaved.current = {
      why: isUnanswered ? unconfirmedMessage(noun) : why,
      mayBeSaved: isUnanswered || guard.pendingRequest !== undefined,
      isRead: watchReading(),
    };
  };
  const refuse = (error: unknown) => {
    noteReason(error);
    const why = errorMessage(error);
    noteFailure(error instanceof UnsavedError ? error.elsewhere : why, error);
    if (error instanceof AskedFirst) refusal.refuse(error.by, error.problems);
    else refusal.refuse('server', [why]);
  };
  const showWhatIsWrong = (error: unknown, focused: Element | null) => {
    const place = error instanceof AskedFirst ? error.place : fieldOf(error);
    if (typeof place === 'function') place();
    else if (!place) return focused;
    else if (!showRefused?.(place)) return document.getElementsByName(place)[0] ?? focused;
    return null;
  };

  return {
    submitting,
    problems: refusal.problems,
    isUnseen: typedBehind.isUnseen,
    forgetProblems: refusal.forget,
    isRunning: () => running.current,
    /** Whether the user is on his way to another screen, or there. */
    isLeaving,
    /** Whether another entry or screen stands there by now. */
    isGone: typedBehind.isGone,
    /** Shows what the checks of the entry have found: it isn't sent. */
    refuseFound: (problems: readonly [string, ...string[]]) => {
      savedOn.current = router.latestLocation.pathname;
      noteFailure(problems[0]);
      refusal.refuse('check', problems);
      typedBehind.refuse();
    },
    /** Tells whoever has gone on before the entry was sent that it isn't saved. */
    tellUnsent: (why: string) => {
      noteFailure(why);
      tellElsewhere('nothing', false);
    },
    /** Sends the entry, once. What is heard of it later is told wherever its user is by then. */
    send: <Answer>(job: Omit<RelayedSaveJob<Answer>, 'noun' | 'report'>): Promise<void> =>
      guard.save({
        ...job,
        noun,
        done: (answer, saved) => {
          unsaved.current = undefined;
          toast.close(savedAs.current);
          typedBehind.seeSaved();
          return job.done(answer, saved);
        },
        report: (message, elsewhere) => {
          refusal.report(message);
          noteFailure(elsewhere);
          if (typedBehind.isGone()) tellElsewhere('nothing', false);
        },
      }),
    /** Runs a save, which fails with what its user is to know. */
    run: async (save: () => Promise<Ended>): Promise<void> => {
      const focused = document.activeElement;
      let ended: Ended = { end: 'elsewhere' };
      savedOn.current = router.latestLocation.pathname;
      savedAs.current = toastId();
      refusal.forget();
      unsaved.current = undefined;
      running.current = true;
      setSubmitting(true);
      typedBehind.hold();
      try {
        ended = await save();
      } catch (error) {
        refuse(error);
        ended = { end: 'refused', focus: () => showWhatIsWrong(error, focused) };
      } finally {
        running.current = false;
        typedBehind.end(ended.end);
        focusAfterSaving(ended.focus ?? (() => focused));
        setSubmitting(false);
      }
    },
  };
}

/** The first field that a refusal names; empty where it names none. */
function fieldOf(error: unknown): string {
  return error instanceof ApiError && isRecord(error.data) ? (Object.keys(error.data)[0] ?? '') : '';
}
