import { type ReactNode, useLayoutEffect, useRef, useState } from 'react';
import type { KeyPress } from '~/runtime/keyboard/key-press';
import type { JobId } from '~/runtime/keyboard/shortcut-table';
import { buttonClass } from '../fields/button';
import type { FocusContext } from '../keyboard/focus-context';
import { isVisible, mainContent } from '../keyboard/page-elements';
import { classNames } from '../theme/class-names';
import { type LegendItem, legendItemApplies } from './legend-items';
import { PressButton, pressOf } from './press-button';
import styles from './touch-bar.module.css';

/** Keys that a finger doesn't need: it taps the field, the list or the row itself. */
const KEYBOARD_ONLY: ReadonlySet<JobId> = new Set([
  'help',
  'back',
  'next',
  'move',
  'edit',
  'stopEdit',
  'list',
  'jump',
  'focusFilters',
  'focusList',
  'navBack',
  'navForward',
  'menu',
  'goTo',
]);

interface TouchBarProps {
  items: readonly LegendItem[];
  context: FocusContext;
  className?: string | undefined;
  children?: ReactNode;
}

interface TouchButton {
  id: string;
  label: string;
  press: KeyPress;
  enabled: boolean;
  main: boolean;
}

/** The legend for a finger: a button for each action, which presses the action's key. */
export function TouchBar({ items, context, className, children }: TouchBarProps) {
  const bar = useRef<HTMLDivElement>(null);
  const covered = useCoveredJobs(bar);
  const applying = items.filter(item => legendItemApplies(item, context)).map(({ id }) => id);
  const [seen, setSeen] = useState<readonly string[]>([]);
  // A button that has once appeared stays, so that the others don't jump about.
  const fresh = applying.filter(id => !seen.includes(id));
  if (fresh.length) setSeen([...seen, ...fresh]);

  const buttons = items
    .filter(({ id, job }) => seen.includes(id) && !(job && (KEYBOARD_ONLY.has(job) || covered.includes(job))))
    .flatMap(item => touchButtons(item, applying.includes(item.id)));
  if (!buttons.length && !children) return null;
  return (
    <div ref={bar} role="toolbar" aria-label="Actions" className={classNames(styles.bar, className)}>
      {buttons.map(({ id, label, press, enabled, main }) => (
        <PressButton
          key={id}
          press={press}
          disabled={!enabled}
          className={buttonClass(main ? 'primary' : 'outline', 'normal', styles.button)}
        >
          {label}
        </PressButton>
      ))}
      {children && <div className={styles.ends}>{children}</div>}
    </div>
  );
}

function touchButtons(item: LegendItem, enabled: boolean): TouchButton[] {
  const { id, job, label } = item;
  if (job === 'moveRow') {
    return [
      { id: 'up', label: 'Move up', press: altArrow('ArrowUp'), enabled, main: false },
      { id: 'down', label: 'Move down', press: altArrow('ArrowDown'), enabled, main: false },
    ];
  }
  const press = pressOf(item);
  return press ? [{ id, label, press, enabled, main: job === 'save' }] : [];
}

function altArrow(key: 'ArrowUp' | 'ArrowDown'): KeyPress {
  return { key, code: key, altKey: true, shiftKey: false, ctrlKey: false, metaKey: false };
}

/** The jobs that a button on the screen already does. */
function useCoveredJobs(bar: React.RefObject<HTMLElement | null>): readonly string[] {
  const [covered, setCovered] = useState('');
  useLayoutEffect(() => {
    const controls = [...(mainContent()?.querySelectorAll('[data-shortcut]') ?? [])];
    const shown = controls.filter(control => !bar.current?.contains(control) && isVisible(control));
    setCovered(shown.map(control => control.getAttribute('data-shortcut')).join(' '));
  });
  return covered.split(' ');
}
