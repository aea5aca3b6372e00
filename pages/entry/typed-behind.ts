import { useLayoutEffect, useRef, useState } from 'react';
import type { TypedAhead } from '~/kit/keyboard/held-key';
import { type KeysBehindSave, keysAhead } from '~/kit/keyboard/keys-ahead';
import { ignoreUntilSeen } from '~/kit/keyboard/typed-on';
import { useSteady } from '~/kit/keyboard/unchanged';
import { tellNotTaken } from '~/kit/toast/tell-not-taken';

/** Stands beside the refusal of an entry that takes no key. */
export const GOES_ON = 'Escape goes on with this one.';

/** How the save of an entry has ended. */
export type SaveEnd =
  /** The next entry comes on this same screen. */
  | { kind: 'next' }
  /** The entry is saved, and another screen comes. */
  | { kind: 'elsewhere' }
  /** The entry stands there still, and this is why. */
  | { kind: 'refused'; why: string };

/** What is typed behind the save of an entry: it waits for the next one, and is never taken for a part of this one. */
export function useTypedBehind() {
  const [isUnseen, setIsUnseen] = useState(false);
  const behind = useRef<KeysBehindSave>(undefined);
  /** What its user hasn't seen yet, and the function that has the entry take keys again. */
  const unseen = useRef<{ typed: TypedAhead; why: string; stop: () => void }>(undefined);
  const isGone = useRef(false);
  const see = useSteady(() => {
    unseen.current?.stop();
    unseen.current = undefined;
    setIsUnseen(false);
  });
  useLayoutEffect(() => {
    isGone.current = false;
    return () => {
      isGone.current = true;
      const { typed, why, stop } = unseen.current ?? {};
      stop?.();
      // The refusal goes with the entry, which a menu key has left before it was read.
      if (typed && why) tellNotTaken(typed, why);
    };
  }, []);

  const lose = (typed: TypedAhead, end: SaveEnd) => {
    const why = end.kind === 'refused' ? end.why : '';
    tellNotTaken(typed, isGone.current ? why : '');
    if (typed === 'nothing' || end.kind !== 'refused' || isGone.current) return;
    setIsUnseen(true);
    unseen.current = { typed, why, stop: ignoreUntilSeen(see) };
  };
  return {
    /** The entry takes no key, until its user has seen that it isn't saved. */
    isUnseen,
    /** Has the entry take keys again, since it is saved by now. */
    see,
    /** Holds what is typed from now on, until the save has ended. */
    hold: () => {
      see();
      behind.current = keysAhead.holdForSave();
    },
    end: (end: SaveEnd) => {
      // Whoever has begun another entry meanwhile has typed for that one, whatever became of this one.
      const hasNext = end.kind === 'next' || isGone.current;
      if (!hasNext || !behind.current?.release()) lose(behind.current?.drop() ?? 'nothing', end);
    },
    /** The entry wasn't even sent. Keys that came one after the other wait behind the one that was to save it. */
    refuse: (why: string) => lose(keysAhead.dropTyped(), { kind: 'refused', why }),
  };
}
