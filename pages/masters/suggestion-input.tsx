/*
 * Joins a text field to a list of saved texts that opens with F2 and is worked from the field,
 * which keeps the focus throughout. The caller owns the text; this component holds only whether
 * the list is open and which entry is marked. Keys pass through the caller's handler first, then
 * through takesKey, which reports whether the list used them. Typing, taking a text and leaving
 * the field all feed back into that small state.
 */
import { type ComponentProps, type KeyboardEvent, useId, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { TextInput } from '~/kit/fields/text-field';
import { useFieldEvent } from '~/kit/keyboard/field-event';
import { hasModifier, isOpenKey } from '~/kit/keyboard/key-event';
import { listIndexByKey } from '~/kit/keyboard/list-moves';
import { CLOSE_LIST_EVENT } from '~/kit/keyboard/open-list';
import { type ReferenceOptionKind, useReferenceOptions } from './reference-options';
import { SuggestionList } from './suggestions/suggestion-list';

interface SuggestionInputProps extends Omit<ComponentProps<'input'>, 'value' | 'onChange'> {
  kind: ReferenceOptionKind;
  value: string;
  onValueChange: (text: string) => void;
}

/** A text field whose saved texts open with F2; what is typed stands as it is. */
export function SuggestionInput(props: SuggestionInputProps) {
  // Both handlers are taken out of rest because the field sets its own, which would otherwise
  // replace them; they are called from there.
  const { kind, value, onValueChange, readOnly = false, onKeyDown, onBlur, ...rest } = props;
  const input = useRef<HTMLInputElement>(null);
  const listId = useId();
  const [open, setOpen] = useState(false);
  const [marked, setMarked] = useState(0);
  // Nothing is fetched until the list is open.
  const { options, failed } = useReferenceOptions(kind, value, open);
  const texts = options?.map(({ label }) => label) ?? [];
  // Answers can shrink the list under the mark: with marked at 5 and 3 texts left, entry 2 is
  // active. An empty list gives -1, which names no entry.
  const active = Math.min(marked, texts.length - 1);

  const take = (text: string) => {
    onValueChange(text);
    setOpen(false);
  };
  /** Whether the list of saved texts has taken the key. */
  const takesKey = ({ key }: KeyboardEvent): boolean => {
    if (key === 'F2') {
      setMarked(0);
      // F2 opens and closes by turns; a read-only field never opens the list and lets the key go
      // on.
      setOpen(!open && !readOnly);
      return !readOnly;
    }
    if (!open) return false;
    const next = listIndexByKey(key, active, texts.length);
    if (next !== null) setMarked(next);
    else if (key === 'Escape') setOpen(false);
    else if (key !== 'Enter') return false;
    else {
      // With no entry to take, Enter still counts as used, so it doesn't reach the form while the
      // list is open.
      const text = texts[active];
      if (text !== undefined) take(text);
    }
    return true;
  };
  const pressKey = (event: KeyboardEvent<HTMLInputElement>) => {
    onKeyDown?.(event);
    if (!isOpenKey(event) || hasModifier(event) || !takesKey(event)) return;
    event.preventDefault();
    // A key that the list used ends here; otherwise Escape could close the list and a surrounding
    // editor at once.
    event.stopPropagation();
  };

  // flushSync takes the list out of the page before the event's sender goes on, not at some later
  // render.
  useFieldEvent(input, CLOSE_LIST_EVENT, () => flushSync(() => setOpen(false)));

  return (
    <>
      <TextInput
        {...rest}
        ref={input}
        role="combobox"
        aria-autocomplete="list"
        aria-expanded={open}
        aria-controls={open ? listId : undefined}
        aria-activedescendant={open && active >= 0 ? `${listId}-${active}` : undefined}
        aria-keyshortcuts="F2"
        readOnly={readOnly}
        value={value}
        onChange={({ target }) => {
          onValueChange(target.value);
          // Other text brings other matches, so the mark returns to the first.
          setMarked(0);
        }}
        onKeyDown={pressKey}
        onBlur={event => {
          setOpen(false);
          onBlur?.(event);
        }}
      />
      {open && (
        <SuggestionList
          id={listId}
          input={input}
          texts={texts}
          active={active}
          message={failed ? 'failed' : options ? 'none' : 'loading'}
          onTake={take}
        />
      )}
    </>
  );
}
