import { focusField } from '~/kit/keyboard/enter-navigation';
import { focusAndSelect } from '~/kit/keyboard/page-elements';
import { ChangeListeners } from '~/runtime/change-listeners';
import styles from './grid-cell.module.css';

// The cells of an entry's grid are fields that always stand there. Keys, dialogs and checks find them by the tags
// of their row (`data-line`) and of the cell itself (`data-cell`).

/** The look of a field that fills its cell. */
export const GRID_CELL_CLASS = styles.cell ?? '';
/** The look of a field for a figure, and of a select, that fills its cell. */
export const GRID_NUMBER_CLASS = `${GRID_CELL_CLASS} ${styles.number ?? ''}`;
export const GRID_SELECT_CLASS = `${GRID_CELL_CLASS} ${styles.select ?? ''}`;
export const GRID_NUMBER_SELECT_CLASS = `${GRID_SELECT_CLASS} ${styles.number ?? ''}`;
/** The look of a cell's text that nobody can change. */
export const GRID_TEXT_CLASS = styles.text ?? '';
export const GRID_NUMBER_TEXT_CLASS = `${GRID_TEXT_CLASS} ${styles.number ?? ''}`;

/** Focuses a cell with its text selected; false when the line has no such cell or nobody may change it. */
export function focusBillCell(lineId: string, cell: string): boolean {
  return reach(lineId, cell, focusAndSelect);
}

/** Enters a cell as Enter enters a field: a list that must be chosen from opens. */
export function editBillCell(lineId: string, cell: string): boolean {
  return reach(lineId, cell, focusField);
}

const wantedLines = new ChangeListeners<string>();

/** Tells a grid that a line out of sight must be drawn at once, for the focus to go there. */
export const onLineWanted = wantedLines.subscribe;

function reach(lineId: string, cell: string, enter: (field: HTMLElement) => void): boolean {
  const row = `[data-line="${CSS.escape(lineId)}"]`;
  if (!document.querySelector(row)) wantedLines.tell(lineId);
  const field = document.querySelector<HTMLElement>(`${row} [data-cell="${CSS.escape(cell)}"]:enabled`);
  if (!field) return false;
  // Scrolls no further than needed: the browser would centre the cell.
  field.scrollIntoView({ block: 'nearest', inline: 'nearest' });
  enter(field);
  return true;
}
