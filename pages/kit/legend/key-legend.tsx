import { type ReactNode, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { useTouchMode } from '~/runtime/appearance/input-mode';
import { type KeyPress, pressFor } from '~/runtime/keyboard/key-press';
import { keyText } from '~/runtime/keyboard/key-text';
import { currentPlatform } from '~/runtime/keyboard/platform';
import type { JobId } from '~/runtime/keyboard/shortcut-table';
import { useFocusContext } from '../keyboard/focus-context';
import { Kbd } from '../keyboard/key-hint';
import { registerScreenKeys, sameScreenKeys, useScreenKeyList } from '../keyboard/screen-key-registry';
import { useUnchanged } from '../keyboard/unchanged';
import { classNames } from '../theme/class-names';
import styles from './key-legend.module.css';
import {
  applyingItems,
  fitLegend,
  type LegendItem,
  type LegendKey,
  legendItems,
  legendPriority,
  screenKeyItem,
  wayBack,
} from './legend-items';
import { PressButton, pressOf } from './press-button';
import { TouchBar } from './touch-bar';

interface KeyLegendProps {
  keys: readonly LegendKey[];
  /** Jobs that the legend leaves out; the key help still lists them. */
  omit?: readonly JobId[] | undefined;
  /** Tools at the right end of the line. */
  children?: ReactNode;
  className?: string | undefined;
}

/** One line under a screen that says what the keys do now. With a finger it becomes a bar of buttons. */
export function KeyLegend({ keys, omit = [], children, className }: KeyLegendProps) {
  const own = useUnchanged(keys.map(screenKeyItem), sameScreenKeys);
  useEffect(() => registerScreenKeys(own), [own]);
  const context = useFocusContext();
  const touch = useTouchMode();
  const platform = currentPlatform();
  const items = legendItems(keys, useScreenKeyList(), platform).filter(
    ({ job }) => !job || !omit.includes(job),
  );
  if (touch) {
    return (
      <TouchBar items={items} context={context} className={className}>
        {children}
      </TouchBar>
    );
  }
  return (
    <div className={classNames(styles.legend, className)}>
      <LegendStrip candidates={applyingItems([...items, ...wayBack(items, platform)], context)} />
      {children && <div className={styles.tools}>{children}</div>}
    </div>
  );
}

function LegendStrip({ candidates }: { candidates: readonly LegendItem[] }) {
  const strip = useRef<HTMLDivElement>(null);
  const copy = useRef<HTMLDivElement>(null);
  const chosen = useFittingItems(candidates, strip, copy);
  const shown = candidates.filter(({ id }) => !chosen || chosen.has(id));
  const more = shown.length < candidates.length && !candidates.some(({ job }) => job === 'help');
  return (
    <div ref={strip} role="toolbar" aria-label="Keyboard shortcuts" className={styles.strip}>
      {shown.map(item => (
        <LegendEntry key={item.id} label={item.label} keys={item.keys} press={pressOf(item)} />
      ))}
      {more && <MoreKeys />}
      <div ref={copy} aria-hidden="true" inert className={styles.copy}>
        {candidates.map(item => (
          <LegendEntry key={item.id} label={item.label} keys={item.keys} press={null} />
        ))}
        <MoreKeys />
      </div>
    </div>
  );
}

function MoreKeys() {
  return <LegendEntry label="More keys" keys={keyText('help')} press={pressFor('help')} />;
}

interface LegendEntryProps {
  label: string;
  keys: string;
  press: KeyPress | null;
}

function LegendEntry({ label, keys, press }: LegendEntryProps) {
  const content = (
    <>
      <Kbd>{keys}</Kbd>
      {label}
    </>
  );
  if (!press) return <span className={styles.entry}>{content}</span>;
  return (
    <PressButton press={press} title={`${label} (${keys})`} className={styles.entry}>
      {content}
    </PressButton>
  );
}

/** The entries that fit the strip's width; null until they have been measured on an unseen copy of the line. */
function useFittingItems(
  candidates: readonly LegendItem[],
  strip: React.RefObject<HTMLElement | null>,
  copy: React.RefObject<HTMLElement | null>,
): ReadonlySet<string> | null {
  const [chosen, setChosen] = useState<ReadonlySet<string> | null>(null);
  const measured = useUnchanged(candidates, sameEntries);
  useLayoutEffect(() => {
    const line = strip.current;
    const whole = copy.current;
    if (!line || !whole) return;
    const fit = () => {
      const next = fittingItems(measured, line, whole);
      setChosen(before => (before && sameSet(before, next) ? before : next));
    };
    fit();
    const observer = new ResizeObserver(fit);
    observer.observe(line);
    observer.observe(whole);
    return () => observer.disconnect();
  }, [measured, strip, copy]);
  return chosen;
}

function fittingItems(
  items: readonly LegendItem[],
  line: HTMLElement,
  whole: HTMLElement,
): ReadonlySet<string> {
  const widths = [...whole.children].map(entry => entry.getBoundingClientRect().width);
  const gap = Number.parseFloat(getComputedStyle(whole).columnGap) || 0;
  const moreKeys = items.some(({ job }) => job === 'help') ? 0 : (widths.at(-1) ?? 0) + gap;
  const candidates = items.map((item, index) => ({
    id: item.id,
    priority: legendPriority(item),
    width: widths[index] ?? 0,
  }));
  return fitLegend(candidates, gap, line.getBoundingClientRect().width, moreKeys);
}

function sameEntries(a: readonly LegendItem[], b: readonly LegendItem[]): boolean {
  const texts = (items: readonly LegendItem[]) =>
    items.map(({ id, keys, label }) => `${id} ${keys} ${label}`).join();
  return texts(a) === texts(b);
}

function sameSet(a: ReadonlySet<string>, b: ReadonlySet<string>): boolean {
  return a.size === b.size && [...a].every(id => b.has(id));
}
