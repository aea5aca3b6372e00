/*
 * Draws the saved texts as a popover beside a field that lies outside it. The field keeps the
 * focus and handles the keys, while this list only shows the active entry and passes a clicked
 * text to onTake. Its place is measured from the field when it mounts, and again when the number
 * of entries changes, the window is resized or something around it scrolls.
 */
import { type RefObject, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { placeSuggestions } from './placement';
import styles from './suggestion-list.module.css';

const MESSAGES = {
  loading: 'Loading suggestions…',
  failed: 'Suggestions unavailable; type the narration.',
  none: 'No saved suggestion matches. Continue typing.',
};

interface SuggestionListProps {
  id: string;
  input: RefObject<HTMLInputElement | null>;
  texts: readonly string[];
  active: number;
  /** What the list says while it is empty. */
  message: keyof typeof MESSAGES;
  onTake: (text: string) => void;
}

/**
 * Pressing the mouse is kept from moving the focus: the field would blur, and its blur closes the
 * list before the click could take a text. The ids of the entries must stay `${id}-${index}`, as
 * the field names its active one that way.
 */
export function SuggestionList({ id, input, texts, active, message, onTake }: SuggestionListProps) {
  const list = useRef<HTMLDivElement>(null);
  const place = usePlacement(input, list, texts.length);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another active entry is to be seen.
  useEffect(() => {
    // "nearest" scrolls no further than needed and leaves an entry that is in full view where it
    // is.
    list.current?.querySelector('[aria-selected=true]')?.scrollIntoView({ block: 'nearest' });
  }, [active]);
  return (
    <div
      ref={list}
      id={id}
      popover="manual"
      role="listbox"
      tabIndex={-1}
      aria-label="Narration suggestions"
      className={styles.list}
      style={place}
      onMouseDown={event => event.preventDefault()}
    >
      {texts.map((text, index) => (
        // biome-ignore lint/a11y/useKeyWithClickEvents: the keys are the input's.
        <div
          key={text}
          id={`${id}-${index}`}
          role="option"
          tabIndex={-1}
          aria-selected={index === active}
          className={styles.option}
          onClick={() => onTake(text)}
        >
          {text}
        </div>
      ))}
      {!texts.length && (
        <div role="status" className={styles.message}>
          {MESSAGES[message]}
        </div>
      )}
    </div>
  );
}

function usePlacement(
  input: RefObject<HTMLInputElement | null>,
  list: RefObject<HTMLDivElement | null>,
  entries: number,
) {
  const [place, setPlace] = useState<ReturnType<typeof placeSuggestions>>();
  // A layout effect, so the list is measured and placed before the browser paints it.
  useLayoutEffect(() => {
    const update = () => {
      if (!input.current) return;
      const space = {
        field: input.current.getBoundingClientRect(),
        windowWidth: window.innerWidth,
        windowHeight: window.innerHeight,
        remPx: Number.parseFloat(getComputedStyle(document.documentElement).fontSize),
        entries,
      };
      // At 16 px per rem, 4 entries need 112 px and a margin of 8. A field from 670 to 700 in a
      // window 800 high leaves 100, so the list goes above it with bottom 130.
      setPlace(placeSuggestions(space));
    };
    // The popover attribute lifts the list above everything, dialogs included.
    list.current?.showPopover();
    update();
    const updateAfterScroll = ({ target }: Event) => {
      // Scrolling within the list doesn't move the field, so it needs no new place.
      if (target !== list.current) update();
    };
    window.addEventListener('resize', update);
    // Scroll events of inner elements don't bubble; only capturing lets the window hear them.
    window.addEventListener('scroll', updateAfterScroll, { capture: true });
    return () => {
      window.removeEventListener('resize', update);
      window.removeEventListener('scroll', updateAfterScroll, { capture: true });
    };
  }, [input, list, entries]);
  return place;
}
