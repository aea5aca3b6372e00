import {
  Children,
  type KeyboardEvent,
  type ReactNode,
  type RefObject,
  useEffect,
  useLayoutEffect,
  useRef,
} from 'react';
import { focusedElement } from '~/kit/keyboard/focus-context';
import { hasModifier, isOpenKey } from '~/kit/keyboard/key-event';
import { listIndexByKey } from '~/kit/keyboard/list-moves';
import { isTouchMode } from '~/runtime/appearance/input-mode';
import styles from './home-list.module.css';

export const homeRowStyles = styles;

interface HomeListProps {
  name: string;
  list?: RefObject<HTMLUListElement | null>;
  onKeyDown?: (event: KeyboardEvent) => void;
  /** List elements, one for each row, with one link in each. */
  children: ReactNode;
}

/** Rows that open screens. The arrows go through them, and the Tab key stops at one of them only. */
export function HomeList({ name, list, onKeyDown, children }: HomeListProps) {
  const own = useRef<HTMLUListElement>(null);
  const rows = list ?? own;
  const links = () => [...(rows.current?.querySelectorAll('a') ?? [])];

  const keepOneStop = () => {
    const all = links();
    const stop =
      all.find(link => link === document.activeElement) ??
      all.find(link => link.matches('[data-autofocus]')) ??
      all[0];
    for (const link of all) link.tabIndex = link === stop ? 0 : -1;
  };
  useLayoutEffect(keepOneStop);

  const count = Children.count(children);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the row with the focus may go, such as "New Bill" in a pause
  useEffect(() => {
    // The rows may come later than the page, which has focused its heading by then.
    const focused = focusedElement();
    if (isTouchMode() || (focused && !focused.matches('[data-page-heading]'))) return;
    rows.current?.querySelector<HTMLElement>('[data-autofocus]')?.focus({ preventScroll: true });
  }, [rows, count]);

  const pressKey = (event: KeyboardEvent) => {
    onKeyDown?.(event);
    if (!isOpenKey(event) || hasModifier(event)) return;
    const all = links();
    const index = all.findIndex(link => link.matches(':focus'));
    const next = listIndexByKey(event.key, index, all.length);
    if (index < 0 || next === null) return;
    event.preventDefault();
    all[next]?.focus();
  };
  return (
    <ul
      ref={rows}
      aria-label={name}
      data-focus-region="list"
      className={styles.list}
      onKeyDown={pressKey}
      onFocus={keepOneStop}
    >
      {children}
    </ul>
  );
}
