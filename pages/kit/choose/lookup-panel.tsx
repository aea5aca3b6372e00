import { counted } from '@zarvo/values/format';
import { type CSSProperties, type RefObject, useLayoutEffect, useRef, useState } from 'react';
import { isPhoneLayout, usePhoneLayout, useTouchMode } from '~/runtime/appearance/input-mode';
import { useCompactScale, useTextScale } from '~/runtime/appearance/text-size';
import { Button } from '../fields/button';
import { KeyHint } from '../keyboard/key-hint';
import { memoComponent } from '../screen/memo-component';
import { classNames } from '../theme/class-names';
import type { FoundOptions } from './close-matches';
import type { PickOption } from './fuzzy-search';
import styles from './lookup-panel.module.css';
import { type LookupPlacement, placeLookupPanel } from './lookup-placement';
import { type LookupColumn, lookupColumnsWidth } from './lookup-rows';
import { VirtualRows } from './virtual-rows';

const ROW_PX = 24;
const HEADER_PX = 24;
const FOOTER_PX = 24;
/** Room for the line that says that nothing matches: the panel doesn't change its place for it. */
const MESSAGE_PX = 24;
const PANEL_PX = 720;

interface LookupPanelProps<Option extends PickOption> {
  id: string;
  input: RefObject<HTMLInputElement | null>;
  name: string;
  found: FoundOptions<Option>;
  /** A typed name that nobody has, once it has kept Enter or a save from going on. */
  refusedName: string;
  activeRow: number;
  chosenValue: string;
  columns: readonly LookupColumn<Option>[];
  panelWidth: number | undefined;
  loading: boolean;
  freeText: boolean;
  /** ArrowUp above the first row goes back to the typed name. */
  keepsTyping: boolean;
  /** The text of the row that adds a new record; null where none can be added. */
  addNewLabel: string | null;
  addedIn: string | undefined;
  /** Where a record of the typed name stands that this list leaves out; empty without any. */
  elsewhere: string;
  onAddNew: () => void;
  onPoint: (row: number) => void;
  onTake: (option: Option) => void;
}

export function LookupPanel<Option extends PickOption>(props: LookupPanelProps<Option>) {
  const { id, found, activeRow, loading, columns } = props;
  const { options: results, close } = found;
  const panel = useRef<HTMLDivElement>(null);
  const compactScale = useCompactScale();
  const rowHeight = Math.round(ROW_PX * compactScale * (usePhoneLayout() ? 1.5 : 1));
  const frameHeight = Math.round((HEADER_PX + FOOTER_PX + MESSAGE_PX) * compactScale);
  const headerHeight = Math.round(HEADER_PX * compactScale);
  const placement = usePlacement(props, panel, rowHeight, frameHeight);
  const leastWidth = useColumnsWidth(columns, placement?.width ?? 0);
  const tracks = columns.map(({ width }, index) =>
    columnTrack(width, index === 0 && leastWidth !== undefined),
  );
  const grid: CSSProperties = { gridTemplateColumns: tracks.join(' '), minWidth: leastWidth };
  const touch = useTouchMode();
  return (
    // The popover attribute lifts the panel above everything, dialogs included.
    // biome-ignore lint/a11y/noStaticElementInteractions: a press only leaves the focus in the input.
    <div
      ref={panel}
      popover="manual"
      className={styles.panel}
      style={{
        left: placement?.left,
        width: placement?.width,
        top: placement?.top,
        bottom: placement?.bottom,
      }}
      onMouseDown={event => event.preventDefault()}
    >
      {(loading || !close || props.refusedName) && (
        <div
          role={props.refusedName ? 'alert' : 'status'}
          className={classNames(styles.message, props.refusedName !== '' && styles.refused)}
          style={{ minHeight: rowHeight }}
        >
          {loading ? 'Loading…' : missText(props, close > 0)}
          {!loading && props.addNewLabel && (
            <Button size="small" tabIndex={-1} onClick={props.onAddNew}>
              {props.addNewLabel}
              <KeyHint job="addNew" />
            </Button>
          )}
        </div>
      )}
      <VirtualRows
        id={id}
        role="listbox"
        // Tab would stop at a list that scrolls, and lead to no field.
        tabIndex={-1}
        aria-label={props.name || 'Choices'}
        aria-busy={loading}
        className={classNames(leastWidth !== undefined && styles.wide)}
        count={loading ? 0 : results.length}
        similarFrom={close}
        rowHeight={rowHeight}
        maxHeight={(placement?.rows ?? 0) * rowHeight}
        overscan={4}
        activeRow={activeRow}
        rows={results}
        headerHeight={results.length ? headerHeight : 0}
        header={
          results.length > 0 && (
            <div aria-hidden="true" className={styles.header} style={{ ...grid, height: headerHeight }}>
              {columns.map(({ key, title, align }) => (
                <span key={key} className={classNames(styles.cell, align === 'right' && styles.right)}>
                  {title}
                </span>
              ))}
            </div>
          )
        }
        renderRow={row => <Row {...props} row={row} grid={grid} />}
      />
      <div className={styles.footer}>
        <span>{counted(results.length, 'entry')}</span>
        {!touch && (
          <span>
            {props.keepsTyping
              ? '↑↓ move · Enter take · ↑ at the top keeps typing · Esc cancel'
              : '↑↓ move · Enter take · Esc cancel · F2 all'}
          </span>
        )}
      </div>
    </div>
  );
}

type MissProps = Pick<
  LookupPanelProps<PickOption>,
  'freeText' | 'refusedName' | 'addNewLabel' | 'addedIn' | 'elsewhere'
>;

function missText(props: MissProps, hasClose: boolean): string {
  const { freeText, refusedName, addNewLabel, addedIn, elsewhere } = props;
  if (elsewhere && !hasClose) return elsewhere;
  if (freeText) return 'No saved match. Tab keeps the typed name.';
  if (!refusedName) return 'No match. Try another name or code.';
  if (hasClose) return `“${refusedName}” is not chosen yet: take it from the list.`;
  const adding = addNewLabel ? ', or add it:' : addedIn ? `, or add it in ${addedIn}.` : '.';
  return `Nothing has the name “${refusedName}”. Choose another${adding}`;
}

interface RowProps<Option extends PickOption> extends LookupPanelProps<Option> {
  row: number;
  grid: CSSProperties;
}

function Row<Option extends PickOption>(props: RowProps<Option>) {
  const { row, grid, found, activeRow, chosenValue, columns } = props;
  const option = found.options[row];
  if (!option) return null;
  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents: the keys are the input's.
    <div
      id={`${props.id}-${row}`}
      role="option"
      tabIndex={-1}
      aria-selected={row === activeRow}
      aria-setsize={found.options.length}
      aria-posinset={row + 1}
      data-active={row === activeRow || undefined}
      data-chosen={option.value === chosenValue || undefined}
      className={styles.row}
      style={grid}
      onPointerMove={event => {
        // A list that opens or scrolls under a resting pointer moves nothing.
        if (row !== activeRow && (event.movementX || event.movementY)) props.onPoint(row);
      }}
      onClick={() => props.onTake(option)}
    >
      <Cells option={option} columns={columns} />
    </div>
  );
}

interface CellsProps<Option extends PickOption> {
  option: Option;
  columns: readonly LookupColumn<Option>[];
}

/** A row's cells are drawn anew only when it shows another option, which most keys change in few rows. */
const Cells = memoComponent(function Cells<Option extends PickOption>({
  option,
  columns,
}: CellsProps<Option>) {
  return columns.map(({ key, align, render }) => (
    <span key={key} className={classNames(styles.cell, align === 'right' && styles.right)}>
      {render(option)}
    </span>
  ));
});

/** Where the panel stands; found before it is drawn, and again whenever the page moves. */
function usePlacement(
  { input, panelWidth = PANEL_PX }: Pick<LookupPanelProps<PickOption>, 'input' | 'panelWidth'>,
  panel: RefObject<HTMLElement | null>,
  rowHeight: number,
  frameHeight: number,
): LookupPlacement | null {
  const [placement, setPlacement] = useState<LookupPlacement | null>(null);
  const width = Math.round(panelWidth * useTextScale());
  useLayoutEffect(() => {
    const place = () => {
      if (!input.current) return;
      const space = {
        input: input.current.getBoundingClientRect(),
        windowWidth: window.innerWidth,
        windowHeight: window.innerHeight,
        visibleHeight: window.visualViewport?.height ?? window.innerHeight,
        panelWidth: width,
        rowHeight,
        frameHeight,
        phone: isPhoneLayout(),
      };
      setPlacement(placeLookupPanel(space));
    };
    const placeAfterScroll = ({ target }: Event) => {
      if (!(target instanceof Node && panel.current?.contains(target))) place();
    };
    panel.current?.showPopover();
    place();
    window.addEventListener('resize', place);
    window.addEventListener('scroll', placeAfterScroll, { capture: true });
    window.visualViewport?.addEventListener('resize', place);
    return () => {
      window.removeEventListener('resize', place);
      window.removeEventListener('scroll', placeAfterScroll, { capture: true });
      window.visualViewport?.removeEventListener('resize', place);
    };
  }, [input, panel, width, rowHeight, frameHeight]);
  return placement;
}

/** Where the window is too narrow, the columns keep a width at which they can be read, and scroll sideways. */
function useColumnsWidth(columns: readonly LookupColumn<never>[], panelWidth: number): string | undefined {
  const rem = lookupColumnsWidth(columns);
  const needed = rem * 16 * useTextScale();
  return panelWidth && panelWidth < needed ? `${rem}rem` : undefined;
}

function columnTrack(width: string, readable: boolean): string {
  return readable ? width.replace(/^minmax\(\s*0\s*,/, 'minmax(10rem,') : width;
}
