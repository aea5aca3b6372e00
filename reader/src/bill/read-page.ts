import { placeWords } from '../page/level';
import { type TextLine, textLines } from '../page/text-lines';
import { findWords } from '../page/words';
import type { TextPiece } from '../text/read-text';
import { certaintyOf } from '../text/upright';
import type { Column } from './columns';
import { describeRow, type RowTexts } from './describe-row';
import { type ReadRate, rateInRow, ratesByHsn } from './gst-rates';
import { clearCodes } from './hsn-codes';
import { findRoles, type Roles } from './roles';
import { type SolvedRow, solveRow } from './solve-row';
import { type PrintedSum, printedSums } from './sums';
import { findItemTable, type ItemTable } from './table';

/** One line of the bill as one photo shows it. */
export interface ReadItem extends SolvedRow {
  roles: Roles;
  texts: RowTexts;
  gst: ReadRate;
}

/** What one photo says. */
export interface ReadPage {
  items: ReadItem[];
  sums: PrintedSum[];
  columns: Column[];
  lines: TextLine[];
  /** What stands over the table; all of it where there is none. */
  above: TextLine[];
  isReadable: boolean;
}

/** With less text, or less certain text, there is nothing to go by. */
const FEWEST_PIECES = 8;
const READABLE_FROM = 0.75;

export function readPage(pieces: TextPiece[], before?: ReadPage): ReadPage {
  const lines = textLines(placeWords(findWords(pieces)));
  const isReadable = pieces.length >= FEWEST_PIECES && certaintyOf(pieces) >= READABLE_FROM;
  const table = isReadable ? findItemTable(lines, before?.columns) : null;
  const roles = table && findRoles(table.columns, table.rows);
  if (!table || !roles) return { items: [], sums: [], columns: [], lines, above: lines, isReadable };
  return {
    items: readItems(table, roles, clearCodes(lines)),
    sums: printedSums(table, roles),
    columns: table.columns,
    lines,
    above: table.above,
    isReadable,
  };
}

function readItems(table: ItemTable, roles: Roles, codes: Set<string>): ReadItem[] {
  const byHsn = ratesByHsn(table);
  return table.rows.map(row => {
    const solved = solveRow(row, roles);
    const texts = describeRow(row, table, codes);
    const inRow = rateInRow(row, table, solved.figures.amount);
    const told = texts.gstRate ?? byHsn.get(texts.hsn) ?? null;
    return { ...solved, roles, texts, gst: inRow.rate === null ? { rate: told, certainty: 0.5 } : inRow };
  });
}
