/*
 * Draws the lines of a note as a grid worked by keys. NoteGrid picks the columns from the note's
 * type, its tax split, the user's choice and the columns that hold figures, then hands the same
 * list to the layout and to the key handling, so that focus moves through what is drawn. The lines
 * belong to the sheet, and changes go out through it. Rows are memoised, so all that is passed to
 * them has to keep its identity between renders.
 */
import type { BillColumn } from '@zarvo/bill-model/bill-columns';
import { isPlainAmountLine } from '@zarvo/bill-model/note';
import {
  filledNoteColumns,
  NOTE_OPTIONAL_COLUMNS,
  noteEnterCells,
  noteGridColumns,
} from '@zarvo/bill-model/note-columns';
import { isBlankNoteLine } from '@zarvo/bill-model/note-lines';
import { memo, useMemo, useState } from 'react';
import { EntryGrid, EntryGridRow, type GridLayout, useGridLayout } from '~/entry/entry-grid';
import { type GridLines, handleGridKey, removeLine } from '~/entry/grid-keys';
import { useNextCell } from '~/entry/next-cell';
import { useStoredSet } from '~/kit/grid/stored-set';
import { sameFields, useSteady, useUnchanged } from '~/kit/keyboard/unchanged';
import { type NoteGridSettings, type NoteLineView, noteCell } from './note-cells';
import type { NoteEntryLine } from './note-value';
import type { NoteEntryState } from './use-note';

/**
 * One empty array for every render, so that the fallback of the stored set is the same reference
 * each time.
 */
const NOTHING: readonly never[] = [];

interface NoteGridProps {
  entry: NoteEntryState;
  /** Called when the focus comes into another line. */
  onActiveLine: (key: string) => void;
}

/** The lines of a note: amounts with their GST, typed by keys alone. */
export function NoteGrid({ entry, onActiveLine }: NoteGridProps) {
  const { header, lines, saving } = entry;
  const { sheet, note, accountOptions, accountNames, accountsLoading, refreshLookups } = header;
  const { invoice_type: type, is_igst: isIgst } = note;
  // Other purchases remember their own choice of columns; all other types share one choice.
  const [shown, show] = useStoredSet(`zarvo-note-columns-${type === 'OPN' ? type : 'note'}`, NOTHING);
  const filled = useFilledColumns(lines, isIgst);
  const columns = useMemo(() => noteGridColumns(type, isIgst, shown, filled), [type, isIgst, shown, filled]);
  const layout = useGridLayout(columns, 'name', 'total');
  const itemAt = (key: string) => lines.find(line => line.key === key)?.item;
  // An unknown key counts as a blank line with no cells to enter, so a key that outlives its line
  // does no harm here.
  const gridLines: GridLines = {
    ids: lines.map(({ key }) => key),
    isBlank: key => {
      const item = itemAt(key);
      return !item || isBlankNoteLine(item);
    },
    columns: columns.map(({ key }) => key),
    enterCells: key => {
      const item = itemAt(key);
      return item ? noteEnterCells(item, columns) : [];
    },
    mainCell: 'name',
    remove: sheet.removeLine,
  };
  const { goPast } = useNextCell(lines, gridLines);
  // A plain object literal would be new on each render and would make every memoised row draw
  // again.
  const settings: NoteGridSettings = useUnchanged(
    { sheet, type, accountOptions, accountNames, accountsLoading, refreshLookups, goPast },
    sameFields,
  );
  const numbers = lineNumbers(lines);
  const remove = useSteady((key: string) => removeLine(key, gridLines));
  return (
    <EntryGrid
      label="Note lines"
      layout={layout}
      chooser={{ options: NOTE_OPTIONAL_COLUMNS, shown, onChange: show }}
      lineIds={gridLines.ids}
      onKeyDown={event => {
        if (!saving.submitting) handleGridKey(event, gridLines);
      }}
      onActiveLine={onActiveLine}
      row={place => {
        // The place may lie past the last line, and then no row is drawn.
        const line = lines[place];
        return (
          line && (
            <NoteRow
              layout={layout}
              id={line.key}
              line={line.item}
              number={numbers[place] ?? 0}
              settings={settings}
              onRemove={remove}
            />
          )
        );
      }}
    />
  );
}

/** The numbers of the lines as the books count them: a line that was emptied isn't saved. */
function lineNumbers(lines: readonly NoteEntryLine[]): number[] {
  // A blank line shows the number it would get if it were filled, without using it up: filled,
  // blank, filled gives 1, 2, 2.
  let filled = 0;
  return lines.map(({ item }) => (isBlankNoteLine(item) ? filled + 1 : ++filled));
}

/**
 * The columns in which some line has a figure. A column stays when its last one is erased: the focus is still in it.
 */
function useFilledColumns(lines: readonly NoteEntryLine[], isIgst: boolean): readonly string[] {
  const filled = filledNoteColumns(lines.map(({ item }) => item));
  const [kept, keep] = useState({ isIgst, columns: filled });
  // The state is set while rendering, so React runs the component again before it draws the
  // children. That ends by itself: once the new columns are kept, nothing is left to add. A change
  // of the tax split starts the list afresh.
  const added = filled.filter(key => !kept.columns.includes(key));
  if (kept.isIgst !== isIgst) keep({ isIgst, columns: filled });
  else if (added.length) keep({ isIgst, columns: [...kept.columns, ...added] });
  return kept.columns;
}

interface NoteRowProps extends NoteLineView {
  layout: GridLayout<BillColumn>;
  onRemove: (key: string) => void;
}

/** A line of the note. It is drawn anew only when what it shows has changed, however many lines the note has. */
const NoteRow = memo(function NoteRow({ layout, onRemove, ...view }: NoteRowProps) {
  const { id, line, number } = view;
  return (
    <EntryGridRow
      layout={layout}
      id={id}
      number={number}
      blank={isBlankNoteLine(line)}
      muted={isPlainAmountLine(line)}
      cell={column => noteCell({ ...view, column })}
      onRemove={onRemove}
    />
  );
});
