import { useRouter } from '@tanstack/react-router';
import { formatMoney } from '@zarvo/values/format';
import { useEffect, useRef, useState } from 'react';
import { refuseUnchosenName } from '~/kit/choose/unchosen-names';
import { askedDoubts, useDoubts } from '~/kit/form/doubts';
import { nextFrameDrawn } from '~/kit/keyboard/next-frame';
import { useSteady } from '~/kit/keyboard/unchanged';
import { trackDocumentSaved } from '~/runtime/analytics/screen-visit';
import { refreshAfterAll } from '~/runtime/books/query-cache';
import type { SaveManner } from '~/runtime/drafts/draft-keeper';
import type { SavedHow } from '~/runtime/saves/relayed-save';
import type { SavedKind } from '~/runtime/saves/saved-entries';
import type { DraftKeeping } from './draft-keeping';
import type { PrintRequest } from './print-request';
import { useSaveOnceRead } from './save-once-read';
import { showLateSavedToast } from './saved-document';
import { AskedFirst, useSaveRun } from './use-save-run';

/** What looks mistyped, with the field that it is about, as `showRefused` knows it. */
export interface AskedDoubt {
  field: string;
  text: string;
}

interface EntrySaveGiven<Answer> {
  /** What messages call the entry: "bill". */
  noun: string;
  /** The kind of document that the entry becomes. */
  savedKind: SavedKind;
  /** For the count of saves: which entry it is, and how large. */
  facts: { family: string; type: string; edit: boolean; lines: number; amount: number; multi_book?: boolean };
  keeping: Pick<DraftKeeping, 'send' | 'complete' | 'typedByHand'> &
    Partial<Pick<DraftKeeping, 'typed' | 'party' | 'address' | 'isLeaving' | 'isPutAside' | 'whileSaving'>>;
  /** Forgets that something was typed: it is in the books by now. */
  clearTouched: () => void;
  /** Sentences that keep the entry from being sent. */
  findProblems: () => readonly string[];
  /** The lists that the entry is checked against are still being read: its save waits for them. */
  isReading?: boolean;
  /** Sentences about what looks mistyped: the next save takes it, unless something is changed before. */
  findDoubts?: () => readonly string[];
  /** Doubts that only the books can tell; they are asked when nothing else is left. */
  askDoubts?: (() => Promise<readonly AskedDoubt[]>) | undefined;
  /** Doubts that need an answer of their own: they are told once all others are answered. */
  findLastDoubts?: () => readonly string[];
  /** Brings the user to what a sentence of `findProblems`, `findDoubts` or `findLastDoubts` is about. */
  showProblem?: (sentence: string) => void;
  /** Brings the user to a field that the books refused or doubt, and tells whether it is there. */
  showRefused?: (field: string) => boolean;
  /** Checks an edit before it goes out, and stops it by failing. */
  verify?: (() => Promise<void>) | undefined;
  send: (manner: SaveManner) => Promise<Answer>;
  /** The ids of the saved documents. */
  idsOf: (answer: Answer) => readonly string[];
  /** What the user should know of the saved entry, as a sentence; empty where there is nothing. */
  warningOf?: (answer: Answer) => string;
  /** Says that the documents are saved. */
  tell: (ids: readonly string[], warning: string) => void;
  /** Called with the saved documents, where something else has to know of them. */
  report?: ((ids: readonly string[]) => void) | undefined;
  /** Prints the saved documents; absent where nothing is printed. */
  print?: ((ids: readonly string[], request: PrintRequest) => void) | undefined;
  /** Opens what comes after the save: true when that is another entry on this same screen. */
  goOn: (ids: readonly string[]) => Promise<boolean>;
}

interface Submitted {
  request: PrintRequest | undefined;
  /** The screen that the entry stood on. */
  pathname: string;
}

export interface EntrySaving {
  submitting: boolean;
  /** Sentences on why the entry isn't saved. */
  problems: readonly string[];
  /** The entry takes no key, until its user has seen these sentences: he was typing the next one. */
  isUnseen: boolean;
  /** Whether a saved entry can go to the printer. */
  canPrint: boolean;
  /** Saves the entry, and prints it where there is a request. */
  submit: (print?: PrintRequest) => Promise<void>;
}

const LEFT_UNCHECKED = 'You went on before it could be checked. Open it and save it again.';

/** Takes an entry into the books, once, and on from there: to the printer and to the next one. */
export function useEntrySave<Answer>(given: EntrySaveGiven<Answer>): EntrySaving & {
  /** Takes these sentences off a screen that begins another entry without a save. */
  forgetProblems: () => void;
} {
  const { noun, facts, keeping, verify, idsOf, findProblems } = given;
  const { findDoubts = () => [], findLastDoubts = () => [], showProblem } = given;
  const { lines, amount, multi_book, ...kind } = facts;
  const { edit } = facts;
  const router = useRouter();
  const [address] = useState(() => router.latestLocation.href);
  const { newDoubts, isUnread } = useDoubts();
  /**
   * What was saved after its user had left. If he comes back before the other screen has come, the saved entry still
   * stands here, as if it had yet to be saved.
   */
  const leftBehind = useRef<{ ids: readonly string[]; pathname: string } | null>(null);
  const isLeaving = () => keeping.isLeaving ?? false;
  const run = useSaveRun({
    facts: kind,
    noun,
    about: () => [keeping.party, formatMoney(amount)].filter(Boolean).join(' · '),
    findNow: () => [...findProblems(), ...findDoubts(), ...findLastDoubts()],
    showRefused: given.showRefused,
    address: () => keeping.address ?? address,
    isLeaving,
    isPutAside: () => keeping.isPutAside ?? false,
  });

  /** Answers whether the next entry comes on this same screen. */
  const finish = async (answer: Answer, saved: SavedHow, { request, pathname }: Submitted) => {
    const { late, outdated } = saved;
    const ids = idsOf(answer);
    const warning = given.warningOf?.(answer) ?? '';
    const print = request !== undefined;
    trackDocumentSaved({ ...facts, count: ids.length, print, late });
    if (request && ids.length) given.print?.(ids, request);
    if (late) void showLateSavedToast({ noun, kind: given.savedKind, ids, outdated, warning }, router);
    else given.tell(ids, warning);
    given.report?.(ids);
    // The customer waits for the sentence above. It is drawn first, since it takes longer for the screen to start over.
    await nextFrameDrawn();
    await keeping.complete();
    given.clearTouched();
    // Whoever has begun another entry meanwhile, or has left for another screen, goes on there.
    if (run.isGone()) return false;
    if (!run.isLeaving()) return given.goOn(ids);
    leftBehind.current = { ids, pathname };
    return false;
  };
  const goOnAfterReturn = useSteady(() => {
    const left = leftBehind.current;
    if (!left || router.latestLocation.pathname !== left.pathname) return;
    leftBehind.current = null;
    void given.goOn(left.ids);
  });
  useEffect(() => router.subscribe('onResolved', goOnAfterReturn), [router, goOnAfterReturn]);

  /** Stops at doubts that the user hasn't answered yet. */
  const askFirst = async () => {
    const asked = await askedDoubts(given.askDoubts, []);
    const [fresh, ...others] = newDoubts(
      asked.map(({ text }) => text),
      keeping.typedByHand,
    );
    if (fresh) {
      const field = asked.find(({ text }) => text === fresh)?.field ?? '';
      throw new AskedFirst('server', [fresh, ...others], field);
    }
    const [last, ...further] = newDoubts(findLastDoubts(), keeping.typedByHand);
    if (last) throw new AskedFirst('check', [last, ...further], () => showProblem?.(last));
  };

  const submit = useSteady(async (request?: PrintRequest) => {
    if (run.isRunning() || refuseUnchosenName() || isUnread(keeping.typedByHand)) return;
    const problems = findProblems();
    const [first, ...others] = problems.length ? problems : newDoubts(findDoubts(), keeping.typedByHand);
    if (first !== undefined) {
      run.refuseFound([first, ...others]);
      showProblem?.(first);
      return;
    }
    const submitted = { request: given.print && request, pathname: router.latestLocation.pathname };
    let hasNext = false;
    const send = () =>
      run.send<Answer>({
        ...(verify && { prepare: verify }),
        send: headers => keeping.send(headers, given.send),
        entry: () => keeping.typed,
        done: async (answer, saved) => {
          hasNext = await finish(answer, saved, submitted);
        },
      });
    const save = async () => {
      await askFirst();
      // After a new entry the screen starts over, which asks for everything: it isn't asked for twice.
      await (edit ? send() : refreshAfterAll(send));
    };
    await run.run(async () => {
      await (keeping.whileSaving ? keeping.whileSaving(save) : save());
      return { end: hasNext ? 'next' : 'elsewhere' };
    });
  });
  const { submitting, isUnseen, forgetProblems } = run;
  const canPrint = given.print !== undefined;
  const submitOnceRead = useSaveOnceRead(noun, given.isReading ?? false, submit, {
    isLeaving,
    tellLeft: () => run.tellUnsent(LEFT_UNCHECKED),
  });
  return {
    submit: submitOnceRead,
    submitting,
    problems: run.problems,
    isUnseen,
    canPrint,
    forgetProblems,
  };
}
