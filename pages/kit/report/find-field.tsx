import { type KeyboardEvent, type Ref, useEffect, useEffectEvent, useState } from 'react';
import { TextField } from '../fields/text-field';
import { handleFormKeyDown } from '../keyboard/enter-navigation';
import { isOpenKey } from '../keyboard/key-event';

/** A long report takes longer to search than a letter to type: it waits for the end of the word. */
const TYPING_PAUSE_MS = 120;

interface FindFieldProps {
  id: string;
  label?: string;
  width?: string;
  inputRef?: Ref<HTMLInputElement>;
  placeholder: string;
  /** The text that the report is searched for. */
  value: string;
  onFind: (text: string) => void;
  /** Enter and the arrow down lead on to the list. */
  onLeave: () => void;
  /** The screen begins here. */
  begins?: boolean | undefined;
}

export function FindField(props: FindFieldProps) {
  const { id, label = 'Find', placeholder, value, onFind, onLeave, begins = false } = props;
  /** What it looks in can be read whole. */
  const width = props.width ?? `max(14rem, calc(${placeholder.length}ch + 4rem))`;
  /** What was typed and isn't searched for yet. */
  const [typed, setTyped] = useState<string | null>(null);
  if (typed === value) setTyped(null);
  const find = useEffectEvent(onFind);
  useEffect(() => {
    if (typed === null) return;
    const pause = setTimeout(() => find(typed), TYPING_PAUSE_MS);
    return () => clearTimeout(pause);
  }, [typed]);

  const pressKey = (event: KeyboardEvent) => {
    if (!isOpenKey(event)) return;
    if (event.key !== 'Enter' && event.key !== 'ArrowDown') {
      handleFormKeyDown(event);
      return;
    }
    event.preventDefault();
    event.stopPropagation();
    if (typed !== null) onFind(typed);
    onLeave();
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
    />
  );
}
