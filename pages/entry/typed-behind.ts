import { useLayoutEffect, useRef, useState } from 'react';
import type { TypedAhead } from '~/kit/keyboard/held-key';
import { type KeysBehindSave, keysAhead } from '~/kit/keyboard/keys-ahead';
import { ignoreUntilSeen } from '~/kit/keyboard/typed-on';
import { useSteady } from '~/kit/keyboard/unchanged';
import { tellNotTaken } from '~/kit/toast/tell-not-taken';

/** Stands beside the refusal of an entry that takes no key. */
export const GOES_ON = 'Escape goes on with this one.';

/**
 * How the save of an entry has ended: the next one comes on this same screen, the entry is saved and another screen
 * comes, or it stands there still.
 */
export type SaveEnd = 'next' | 'elsewhere' | 'refused';

/** The user of an entry that tells by itself what became of its save. */
interface WhoTyped {
  /** He is on his way to another screen. */
  isLeaving: () => boolean;
  /** Tells him there what became of the save. `mayBeRead`: he may have read it on the entry. */
  tellElsewhere: (typed: TypedAhead, mayBeRead: boolean) => void;
}

/** What is typed behind the save of an entry: it waits for the next one, and is never taken for a part of this one. */
export function useTypedBehind(who?: WhoTyped) {
  const [isUnseen, setIsUnseen] = useState(false);
  const behind = useRef<KeysBehindSave>(undefined);
  /** What its user hasn't seen yet, and the function that has the entry take keys again. */
  const unseen = useRef<{ typed: TypedAhead; stop: () => void }>(undefined);
  const isGone = useRef(false);
  const isAnswered = useRef(false);
  const see = useSteady(() => {
    unseen.current?.stop();
    unseen.current = undefined;
    setIsUnseen(false);
  });
  const leave = useSteady(() => {
    isGone.current = true;
    unseen.current?.stop();
    // The refusal goes with the entry, which a menu key may have left before it was read.
    who?.tellElsewhere(unseen.current?.typed ?? 'nothing', !unseen.current);
    // The next entry stands there already, whatever becomes of this one.
    if (!isAnswered.current && behind.current?.release()) void keysAhead.play();
  });
  useLayoutEffect(() => {
    isGone.current = false;
    return leave;
  }, [leave]);

  const lose = (typed: TypedAhead, end: SaveEnd) => {
    const isLeft = isGone.current || who?.isLeaving();
    if (who && end === 'refused' && isLeft) who.tellElsewhere(typed, false);
    else tellNotTaken(typed);
    if (typed === 'nothing' || end !== 'refused' || isLeft) return;
    setIsUnseen(true);
    unseen.current = { typed, stop: ignoreUntilSeen(see) };
  };
  return {
    /** The entry takes no key, until its user has seen that it isn't saved. */
    isUnseen,
    /** Whether the entry is off the screen, since another one or another screen has come. */
    isGone: () => isGone.current,
    /** The entry is saved: it takes keys again, until the next one comes. */
    seeSaved: () => {
      isAnswered.current = true;
      see();
    },
    /** Holds what is typed from now on, until the save has ended. */
    hold: () => {
      see();
      isAnswered.current = false;
      behind.current = keysAhead.holdForSave();
    },
    end: (end: SaveEnd) => {
      // Whoever has begun another entry meanwhile has typed for that one, whatever became of this one.
      const hasNext = end === 'next' || isGone.current;
      if (!hasNext || !behind.current?.release()) lose(behind.current?.drop() ?? 'nothing', end);
    },
    /** The entry wasn't even sent. Keys that came one after the other wait behind the one that was to save it. */
    refuse: () => lose(keysAhead.dropTyped(), 'refused'),
  };
}
