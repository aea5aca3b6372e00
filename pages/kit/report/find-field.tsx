import { type KeyboardEvent, type Ref, useEffect, useEffectEvent, useRef, useState } from 'react';
import { useTouchMode, withoutKeyHint } from '~/runtime/appearance/input-mode';
import type { HeldPress } from '~/runtime/keyboard/key-press';
import { allMade } from '../choose/made-ahead';
import { TextField } from '../fields/text-field';
import { handleFormKeyDown, hasNextField } from '../keyboard/enter-navigation';
import { heldPress } from '../keyboard/held-key';
import { isOpenKey } from '../keyboard/key-event';
import { keysAhead } from '../keyboard/keys-ahead';

/** A long report takes longer to search than a letter to type, so the search waits for the end of the word. */
const TYPING_PAUSE_MS = 120;
/**
 * How long Enter waits for a search, which may never end. On a slow computer a long list takes seconds, and an earlier
 * Enter would open another record.
 */
const LONGEST_WAIT_MS = 10_000;

interface FindFieldProps {
  id: string;
  label?: string;
  width?: string;
  inputRef?: Ref<HTMLInputElement>;
  placeholder: string;
  /** The text that the report is searched for. */
  value: string;
  onFind: (text: string) => void;
  /** Called when the arrow down leads on to the list, or Enter where no other field follows. */
  onLeave: () => void;
  /** The list may not show yet what was sought: Enter waits for it. */
  isAwaited?: boolean | undefined;
  /** The list still shows what an earlier text has found, for a moment: Enter and the arrow wait for the new rows. */
  isLate?: boolean | undefined;
  /** The screen begins here. */
  begins?: boolean | undefined;
}

export function FindField(props: FindFieldProps) {
  const touch = useTouchMode();
  const placeholder = touch ? withoutKeyHint(props.placeholder) : props.placeholder;
  const {
    id,
    label = 'Find',
    value,
    onFind,
    onLeave,
    isAwaited = false,
    isLate = false,
    begins = false,
  } = props;
  /** The field is wide enough for its placeholder, which tells where it looks. */
  const width = props.width ?? `max(14rem, calc(${placeholder.length}ch + 4rem))`;
  /** What was typed and isn't searched for yet. */
  const [typed, setTyped] = useState<string | null>(null);
  if (typed === value) setTyped(null);
  const find = useEffectEvent(onFind);
  useEffect(() => {
    if (typed === null) return;
    let isLatest = true;
    const search = async () => {
      await allMade();
      if (isLatest) find(typed);
    };
    const pause = setTimeout(search, TYPING_PAUSE_MS);
    return () => {
      isLatest = false;
      clearTimeout(pause);
    };
  }, [typed]);

  /** Enter was pressed before the list shows what was typed: further keys are meant for what it will show. */
  const [leaving, setLeaving] = useState(false);
  const keysForList = useRef<HeldPress[]>([]);
  const stay = () => {
    keysForList.current = [];
    setLeaving(false);
  };
  const leave = useEffectEvent(() => {
    const keys = keysForList.current;
    stay();
    onLeave();
    // Each finds what the one before it has done, such as a cell that it has opened or a save.
    void keysAhead.write(keys);
  });
  useEffect(() => {
    if (!leaving || isAwaited || isLate) return;
    const wait = setTimeout(() => leave(), typed === null ? 0 : LONGEST_WAIT_MS);
    return () => clearTimeout(wait);
  }, [leaving, typed, isAwaited, isLate]);

  const pressKey = (event: KeyboardEvent<HTMLInputElement>) => {
    if (!isOpenKey(event)) return;
    if (leaving) {
      event.preventDefault();
      event.stopPropagation();
      if (isAwaited && event.key === 'Escape') stay();
      else keysForList.current.push(heldPress(event.nativeEvent));
      return;
    }
    const goesOn = event.key === 'Enter' && hasNextField(event.currentTarget);
    if ((event.key !== 'Enter' && event.key !== 'ArrowDown') || goesOn) {
      handleFormKeyDown(event);
      return;
    }
    event.preventDefault();
    event.stopPropagation();
    if (typed === null && !isLate && !(isAwaited && event.key === 'Enter')) {
      onLeave();
    } else {
      if (typed !== null) onFind(typed);
      setLeaving(true);
    }
  };
  return (
    <TextField
      type="search"
      id={id}
      ref={props.inputRef}
      label={label}
      data-autofocus={begins ? '' : undefined}
      fieldWidth={width}
      placeholder={placeholder}
      value={typed ?? value}
      onChange={event => setTyped(event.target.value)}
      onKeyDown={pressKey}
      onBlur={() => {
        // Whoever has gone elsewhere while Enter waits isn't fetched back.
        stay();
        // Paper and workbook take up what stands typed, see `useShownScreen`.
        if (typed !== null) onFind(typed);
      }}
    />
  );
}
