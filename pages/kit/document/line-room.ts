import { type RefObject, useLayoutEffect, useState } from 'react';
import { usePhoneLayout } from '~/runtime/appearance/input-mode';
import { textScale } from '~/runtime/appearance/text-size';
import { useWidthRem } from '../grid/column-layout';

// The columns of a saved document are as wide as their texts, so that only the browser knows what room they need.

interface PlacedColumn {
  key: string;
  wrap?: boolean | undefined;
  phoneLate?: boolean | undefined;
  yields?: number | undefined;
}

/** One figure after the other is read between the columns that stay in sight. */
const LEAST_OPEN_REM = 5;

type Table = RefObject<HTMLTableElement | null>;
type WidthsRem = ReadonlyMap<string, number>;

/**
 * Makes room before the table scrolls: its letters get narrower, and then the columns that can wait go to the end, as
 * far as the one that is to be `inSight` needs it. Answers the columns in their order.
 */
export function useColumnsInRoom<Column extends PlacedColumn>(
  table: Table,
  box: RefObject<HTMLElement | null>,
  columns: readonly Column[],
  inSight: string | undefined,
): readonly Column[] {
  const phone = usePhoneLayout();
  const roomRem = useWidthRem(box);
  const [measured, setMeasured] = useState<{ columns?: object; widths: WidthsRem }>({ widths: new Map() });
  const isMeasured = measured.columns === columns;
  // biome-ignore lint/correctness/useExhaustiveDependencies: another width of the window has another answer.
  useLayoutEffect(() => {
    const element = table.current;
    const around = box.current;
    if (!element || !around) return;
    const fit = (isKnown: boolean) => {
      const overflows = () => around.scrollWidth > around.clientWidth;
      element.removeAttribute('data-narrow');
      if (!overflows()) return;
      element.setAttribute('data-narrow', '');
      if (!isKnown && overflows()) setMeasured({ columns, widths: widthsRem(element) });
    };
    const fitLetters = () => fit(false);
    fit(isMeasured);
    document.fonts.addEventListener('loadingdone', fitLetters);
    return () => document.fonts.removeEventListener('loadingdone', fitLetters);
  }, [table, box, columns, isMeasured, roomRem]);
  if (phone) return moveLast(columns, column => column.phoneLate === true);
  return isMeasured ? keepInSight(columns, inSight, measured.widths, roomRem) : columns;
}

function widthsRem(table: HTMLTableElement): WidthsRem {
  const titles = [...table.querySelectorAll<HTMLElement>('th')];
  const remOf = (title: HTMLElement) => title.getBoundingClientRect().width / 16 / textScale();
  return new Map(titles.map(title => [title.dataset.column ?? '', remOf(title)]));
}

/** Moves only as many columns as have to: those that yield first, and the others one after the other. */
export function keepInSight<Column extends PlacedColumn>(
  columns: readonly Column[],
  inSight: string | undefined,
  widths: WidthsRem,
  roomRem: number,
): readonly Column[] {
  const steps = [...new Set(columns.map(column => column.yields ?? 0))].sort((a, b) => a - b);
  const endRem = (placed: readonly Column[]) => {
    const place = placed.findIndex(({ key }) => key === inSight);
    return placed
      .slice(0, place + 1)
      .reduce((sum, { key }) => sum + (widths.get(key) ?? 0), widths.get('') ?? 0);
  };
  let placed = columns;
  for (const step of steps) {
    placed = moveLast(columns, ({ yields = 0 }) => yields > 0 && yields <= step);
    if (endRem(placed) <= roomRem) break;
  }
  return placed;
}

/** A last text that would wrap stays the last one: there it takes what room is left, in one line. */
function moveLast<Column extends PlacedColumn>(
  columns: readonly Column[],
  isLate: (column: Column) => boolean,
): Column[] {
  const last = columns.at(-1);
  const ending = last?.wrap && !isLate(last) ? [last] : [];
  const others = columns.slice(0, columns.length - ending.length);
  return [...others.filter(column => !isLate(column)), ...others.filter(isLate), ...ending];
}

/**
 * Tells the table's styles where its first columns stay in sight, whether the main figure does so alone, and which of
 * them cover others.
 */
export function useHeldPlaces(table: Table, held: number): void {
  useLayoutEffect(() => {
    const element = table.current;
    const box = element?.parentElement;
    if (!element || !box) return;
    const titles = () => [...(element.tHead?.rows[0]?.cells ?? [])];
    const measure = () => {
      let left = 0;
      for (const [place, title] of titles()
        .slice(0, held && held + 1)
        .entries()) {
        element.style.setProperty(`--held-${place}`, `${left}px`);
        left += title.getBoundingClientRect().width;
      }
      const figure = figureTitle(element)?.getBoundingClientRect().width ?? 0;
      const isAlone = figure > 0 && left + figure + LEAST_OPEN_REM * 16 * textScale() > box.clientWidth;
      element.toggleAttribute('data-figure-alone', isAlone);
      element.style.setProperty('--held-end', `${isAlone ? 0 : left}px`);
      markCovering();
    };
    const markCovering = () => {
      const figure = figureTitle(element);
      element.toggleAttribute('data-covering', figure !== null && coversNeighbour(figure));
      element.toggleAttribute('data-moved', box.scrollLeft > 0);
    };
    measure();
    box.addEventListener('scroll', markCovering, { passive: true });
    const size = new ResizeObserver(measure);
    size.observe(box);
    for (const title of titles()) size.observe(title);
    return () => {
      size.disconnect();
      box.removeEventListener('scroll', markCovering);
    };
  }, [table, held]);
}

function figureTitle(table: HTMLTableElement): Element | null {
  return table.querySelector('th[data-held=figure]');
}

/** Whether a title that stays in sight has left its place. */
function coversNeighbour(title: Element): boolean {
  const { left, right } = title.getBoundingClientRect();
  const before = title.previousElementSibling?.getBoundingClientRect().right ?? left;
  const after = title.nextElementSibling?.getBoundingClientRect().left ?? right;
  return left < before - 1 || right > after + 1;
}
