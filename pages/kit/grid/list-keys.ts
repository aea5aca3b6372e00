import { type KeyboardEvent, useEffectEvent, useLayoutEffect, useMemo, useRef, useState } from 'react';
import { bestMatch } from '../choose/best-match';
import { isOpenKey } from '../keyboard/key-event';
import { indexAfterKey } from '../keyboard/list-moves';
import { TypeAhead } from '../keyboard/type-ahead';
import { groupAbove, visibleRows } from './folding';
import type { ListLoading } from './list-registration';

export interface ListKeysOptions<Row> {
  rows: readonly Row[];
  rowKey: (row: Row) => string;
  isGroup?: ((row: Row) => boolean) | undefined;
  /** How many groups a group stands in; without it none stands in another. */
  groupLevel?: ((group: Row) => number) | undefined;
  foldable?: boolean | undefined;
  /** The groups that are folded until the user folds others; `onFold` gets them all. */
  folded?: readonly string[] | undefined;
  onFold?: ((folded: string[]) => void) | undefined;
  activeKey?: string | undefined;
  onActiveChange?: ((row: Row | undefined) => void) | undefined;
  jumpText?: ((row: Row) => string) | undefined;
  /** The text that the rows were searched for. The row that it names best becomes current. */
  sought?: string | undefined;
  /**
   * The names and numbers by which `sought` finds a row, null for one that can't be meant. Without this function it is
   * the text to jump to.
   */
  namesOf?: ((row: Row) => readonly string[] | null) | undefined;
  /** The place of that row, where it is known. */
  meant?: number | undefined;
  loading?: ListLoading | undefined;
  onOpen?: ((row: Row) => void) | undefined;
  /** Marks or unmarks a row; without it there are no marks. */
  onToggle?: ((row: Row) => void) | undefined;
  /** Marks or unmarks all lines of a group; without it groups have no marks. */
  onToggleGroup?: ((group: Row) => void) | undefined;
}

export interface ListKeys<Row> {
  /** The rows that folding leaves. */
  rows: readonly Row[];
  /** The current row's place; -1 without rows. */
  index: number;
  row: Row | undefined;
  move: (index: number) => void;
  canFold: boolean;
  folded: ReadonlySet<string>;
  /** Folds an open group and opens a folded one; with `fold` it does what that says. */
  fold: (row: Row, fold?: boolean) => void;
  /** `ownKey` is the view's own handler, tried before everything but folding. */
  handleKey: (event: KeyboardEvent, pageRows: number, ownKey?: (event: KeyboardEvent) => boolean) => void;
}

const NO_GROUPS = () => false;
const OUTERMOST = () => 0;

/** The keyboard over a list of rows: one is current, and keys move, jump, open, mark and fold. */
export function useListKeys<Row>(options: ListKeysOptions<Row>): ListKeys<Row> {
  const { rowKey, isGroup = NO_GROUPS, foldable = false, activeKey, onActiveChange, jumpText } = options;
  const { onOpen, onToggle, onFold, groupLevel = OUTERMOST } = options;
  const canFold = foldable && options.isGroup !== undefined;

  const [foldedKeys, setFoldedKeys] = useFoldedKeys(options.folded);
  const folded = useMemo(() => new Set(foldedKeys), [foldedKeys]);
  const rows = useMemo(
    () =>
      canFold && folded.size
        ? visibleRows(options.rows, isGroup, row => folded.has(rowKey(row)), groupLevel)
        : options.rows,
    [options.rows, canFold, folded, isGroup, rowKey, groupLevel],
  );

  const { index, setCurrent } = useCurrentRow(rows, rowKey, activeKey);
  const { sought = '', namesOf = row => [jumpText?.(row) ?? ''] } = options;
  const isWhole = options.loading !== 'rest';
  const [found, setFound] = useState<Found>({ text: activeKey ? sought : '', key: '', isFinal: true });
  const row = rows[index];
  const isDue = sought !== found.text || (isWhole && !found.isFinal);
  if (isDue && (rows.length || !sought)) {
    const known = rows === options.rows ? options.meant : undefined;
    const place = sought
      ? (known ?? bestMatch(rows, sought, row => (canFold && isGroup(row) ? null : namesOf(row))))
      : -1;
    const best = rows[place];
    const key = best === undefined ? '' : rowKey(best);
    setFound({ text: sought, key, isFinal: isWhole });
    // The user may have gone to another row since the first ones were there.
    const hasMoved = sought === found.text && row !== undefined && rowKey(row) !== found.key;
    if (key && !hasMoved) setCurrent({ key, index: place });
  }
  const tellActive = useEffectEvent((current: Row | undefined) => onActiveChange?.(current));
  // The screen hears of another row before the next key, which is meant for that row.
  useLayoutEffect(() => tellActive(row), [row]);

  const [typeAhead] = useState(() => new TypeAhead());

  const move = (to: number) => {
    const place = Math.max(0, Math.min(to, rows.length - 1));
    const target = rows[place];
    if (target !== undefined) setCurrent({ key: rowKey(target), index: place });
  };

  const fold = (group: Row, wanted?: boolean) => {
    const key = rowKey(group);
    setCurrent({ key, index: rows.indexOf(group) });
    if (folded.has(key) === (wanted ?? !folded.has(key))) return;
    const next = folded.has(key) ? foldedKeys.filter(other => other !== key) : [...foldedKeys, key];
    setFoldedKeys(next);
    onFold?.(next);
  };

  const foldByKey = (key: string, shift: boolean): boolean => {
    if (!canFold || row === undefined) return false;
    if (!isGroup(row)) {
      const heading = key === 'ArrowLeft' ? groupAbove(rows, index, isGroup) : -1;
      if (heading >= 0) move(heading);
      return heading >= 0;
    }
    if (key === 'ArrowLeft' || key === 'ArrowRight') fold(row, key === 'ArrowLeft');
    else if ((key === 'Enter' || key === ' ') && !shift) fold(row);
    else return false;
    return true;
  };

  const mark = (): boolean => {
    if (row === undefined) return false;
    const toggle = isGroup(row) ? options.onToggleGroup : onToggle;
    if (!toggle) return false;
    toggle(row);
    move(index + 1);
    return true;
  };

  const jump = (character: string, now: number): boolean => {
    if (!jumpText) return false;
    const found = typeAhead.find(character, now, rows, index, jumpText);
    if (found >= 0) move(found);
    return true;
  };

  const actOnKey = (
    event: KeyboardEvent,
    pageRows: number,
    ownKey?: (event: KeyboardEvent) => boolean,
  ): boolean => {
    const { key, shiftKey, timeStamp } = event;
    const plain = !event.ctrlKey && !event.altKey && !event.metaKey;
    if (plain && foldByKey(key, shiftKey)) return true;
    if (ownKey?.(event)) return true;
    const moves = plain || !key.startsWith('Arrow');
    const target = moves ? indexAfterKey(key, index, rows.length, pageRows) : null;
    if (target !== null) {
      move(target);
      return true;
    }
    if (!plain) return false;
    if (key === 'Enter' && !shiftKey && row !== undefined && onOpen) {
      onOpen(row);
      return true;
    }
    if (key === ' ' && jumpText && typeAhead.isTyping(timeStamp)) return jump(key, timeStamp);
    if (key === 'F2' || key === ' ') return !shiftKey && mark();
    return [...key].length === 1 && jump(key, timeStamp);
  };

  const handleKey: ListKeys<Row>['handleKey'] = (event, pageRows, ownKey) => {
    if (event.target !== event.currentTarget || !isOpenKey(event)) return;
    if (!actOnKey(event, pageRows, ownKey)) return;
    event.preventDefault();
    event.stopPropagation();
  };

  return { rows, index, row, move, canFold, folded, fold, handleKey };
}

/** The row that was named best by a text. */
interface Found {
  text: string;
  key: string;
  /** All rows were there when this one was found. */
  isFinal: boolean;
}

/** The folded groups are kept here as well as in the address, which may follow later than the next key comes. */
function useFoldedKeys(given: readonly string[] = []) {
  const [folded, setFolded] = useState(given);
  const ids = given.join('\n');
  const [known, setKnown] = useState(ids);
  const isNew = ids !== known;
  if (isNew) {
    setKnown(ids);
    setFolded(given);
  }
  return [isNew ? given : folded, setFolded] as const;
}

interface CurrentRow {
  key: string;
  /** Where the row stood when it became current, and still stands as a rule. */
  index: number;
  /** The place where the cursor goes once the row isn't there any more; the top of the list without it. */
  otherwise?: number | undefined;
}

const MOST_LEFT = 50;
/**
 * The places of the rows on which lists were left. Where such a row was deleted meanwhile, the list goes on at its
 * place.
 */
const placesLeft = new Map<string, number>();

function rememberPlace({ key, index }: CurrentRow): void {
  placesLeft.delete(key);
  if (key) placesLeft.set(key, index);
  const [oldest = ''] = placesLeft.keys();
  if (placesLeft.size > MOST_LEFT) placesLeft.delete(oldest);
}

/** Remembers the current row by its key: it is found again after sorting, and after a filter that hid it. */
function useCurrentRow<Row>(rows: readonly Row[], rowKey: (row: Row) => string, activeKey = '') {
  const [current, setCurrent] = useState<CurrentRow>(() => ({
    key: activeKey,
    index: 0,
    otherwise: placesLeft.get(activeKey),
  }));
  const [askedFor, setAskedFor] = useState(activeKey);
  if (activeKey !== askedFor) {
    setAskedFor(activeKey);
    if (activeKey) setCurrent({ key: activeKey, index: 0 });
  }
  const index = useMemo(() => {
    const expected = rows[current.index];
    if (expected !== undefined && rowKey(expected) === current.key) return current.index;
    const found = current.key ? rows.findIndex(row => rowKey(row) === current.key) : -1;
    return found < 0 && rows.length ? Math.min(current.otherwise ?? 0, rows.length - 1) : found;
  }, [rows, rowKey, current]);
  const shown = useRef<CurrentRow>(current);
  useLayoutEffect(() => {
    const row = rows[index];
    if (row !== undefined) shown.current = { key: rowKey(row), index };
  }, [rows, rowKey, index]);
  useLayoutEffect(() => () => rememberPlace(shown.current), []);
  return { index, setCurrent };
}
