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
  const stopIgnoring = useRef<() => void>(undefined);
  const isGone = useRef(false);
  useLayoutEffect(() => {
    isGone.current = false;
    return () => {
      isGone.current = true;
      stopIgnoring.current?.();
      // Whoever has begun another entry meanwhile types for that one.
      behind.current?.release();
    };
  }, []);

  const see = useSteady(() => {
    stopIgnoring.current?.();
    stopIgnoring.current = undefined;
    setIsUnseen(false);
  });
  const lose = (typed: TypedAhead, end: SaveEnd) => {
    const isRefused = end.kind === 'refused';
    if (typed === 'text') tellNotTaken(isRefused && isGone.current ? end.why : '');
    if (typed === 'nothing' || !isRefused || isGone.current) return;
    setIsUnseen(true);
    stopIgnoring.current = ignoreUntilSeen(see);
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
      if (end.kind === 'next') behind.current?.release();
      else lose(behind.current?.drop() ?? 'nothing', end);
    },
    /** The entry wasn't even sent. Keys that came one after the other wait behind the one that was to save it. */
    refuse: (why: string) => lose(keysAhead.dropTyped(), { kind: 'refused', why }),
  };
}
