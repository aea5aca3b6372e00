import { memo, type ReactNode } from 'react';
import { classNames } from '../../theme/class-names';
import { wholeParts } from '../../theme/whole-parts';
import type { PrintFit } from './fit-columns';
import type { PrintColumn } from './print-model';
import styles from './printed-report.module.css';
import type { HeadingRow, ReportSection } from './report-sections';
import type { PrintedTable, TableRow } from './report-table';

const ROW_LOOKS = { line: styles.lineRow, heading: styles.headingRow, group: styles.groupRow };

export function ColumnWidths({ table, fit }: { table: PrintedTable; fit: PrintFit }) {
  return (
    <colgroup>
      {table.columns.map(({ key }) => (
        <col key={key} style={{ width: fit.widths[key] && `${fit.widths[key]}em` }} />
      ))}
    </colgroup>
  );
}

interface PrintedSectionProps {
  section: ReportSection;
  table: PrintedTable;
  fit: PrintFit;
  /** How many of its pieces are drawn so far. */
  drawnPieces: number;
  /** The rows under the last lines of the report. */
  ending: ReactNode;
}

/** Lines with a heading are a table of their own in a row of the report's, since browsers repeat what heads a table. */
export const PrintedSection = memo(function PrintedSection(props: PrintedSectionProps) {
  const { section, table, fit, drawnPieces, ending } = props;
  const { heading } = section;
  const pieces = section.pieces.slice(0, drawnPieces).map((rows, place) => (
    // biome-ignore lint/suspicious/noArrayIndexKey: the rows of a layout never change.
    <Piece key={place} rows={rows} table={table} ending={place === section.pieces.length - 1 && ending} />
  ));
  if (!heading) return pieces;
  const look = heading.kind === 'group' && hasWideFigures(table, fit) ? styles.overFigures : undefined;
  return (
    <tbody>
      <tr className={classNames(styles.section, heading.breakBefore && styles.newPage)}>
        <td colSpan={table.columns.length}>
          <table className={styles.table}>
            <ColumnWidths table={table} fit={fit} />
            <thead>
              <tr className={classNames(ROW_LOOKS[heading.kind], look)}>
                <HeadingCells heading={heading} table={table} />
              </tr>
            </thead>
            {!heading.isContinued && <OnFirstPage heading={heading} table={table} look={look} />}
            {pieces}
          </table>
        </td>
      </tr>
    </tbody>
  );
});

const CONTINUED = '(continued)';
/** What it takes in the widest font. */
const CONTINUED_EM = 8.5;

/** The figures after a group's label stand on its first page alone, and leave their room to "(continued)" on the others. */
function hasWideFigures({ columns, labelColumn }: PrintedTable, { widths }: PrintFit): boolean {
  const figures = columns.slice(firstFigure(columns, Math.max(0, labelColumn)));
  return figures.reduce((sum, { key }) => sum + (widths[key] ?? CONTINUED_EM), 0) >= CONTINUED_EM;
}

const NO_VALUES: readonly string[] = [];

interface HeadingProps {
  heading: HeadingRow;
  table: PrintedTable;
}

function HeadingCells({ heading, table }: HeadingProps) {
  const label = (
    <>
      {breakable(heading.label)}
      <span className={styles.continued}>{CONTINUED}</span>
    </>
  );
  if (heading.kind === 'group') return <LabelledCells table={table} label={label} values={NO_VALUES} />;
  return <td colSpan={table.columns.length}>{label}</td>;
}

/**
 * A repeated heading is the same on all its pages. This row stands below the first one and reaches up into it, with white
 * over the "(continued)" and with the group's figures, which nobody should add up twice.
 */
function OnFirstPage({ heading, table, look }: HeadingProps & { look: string | undefined }) {
  const cover = <span className={styles.cover}>{CONTINUED}</span>;
  return (
    <tbody>
      <tr className={classNames(styles.onFirstPage, look)}>
        {heading.kind === 'group' ? (
          <LabelledCells
            table={table}
            label={cover}
            values={heading.values.map(value => value || '\u00a0')}
          />
        ) : (
          <td colSpan={table.columns.length}>{cover}</td>
        )}
      </tr>
    </tbody>
  );
}

interface PieceProps extends Pick<PrintedSectionProps, 'table' | 'ending'> {
  rows: readonly TableRow[];
}

function Piece({ rows, table, ending }: PieceProps) {
  return (
    <tbody>
      {rows.map((row, place) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the rows of a layout never change.
        <tr key={place} className={rowLook(row)}>
          {row.kind === 'heading' && <td colSpan={table.columns.length}>{breakable(row.label)}</td>}
          {row.kind === 'group' && (
            <LabelledCells table={table} label={breakable(row.label)} values={row.values} />
          )}
          {row.kind === 'line' &&
            table.columns.map(({ key, kind, ruleBefore }, index) => (
              <td key={key} className={classNames(styles[kind], ruleBefore && styles.ruled)}>
                {kind === 'text' ? breakable(row.values[index] ?? '') : row.values[index]}
                {row.details?.[index] && <div className={styles.detail}>{breakable(row.details[index])}</div>}
              </td>
            ))}
        </tr>
      ))}
      {ending}
    </tbody>
  );
}

function rowLook(row: TableRow): string {
  const closes = row.kind === 'group' && row.closes;
  return classNames(ROW_LOOKS[row.kind], closes && styles.closing, row.breakBefore && styles.newPage);
}

interface LabelledCellsProps {
  table: PrintedTable;
  label: ReactNode;
  values: readonly string[];
  /** There is nothing but the label: it has the room of the figures, too. */
  alone?: boolean;
}

/** The cells of a group or a total: the label runs on over the texts after it, up to the next figure. */
export function LabelledCells({ table: { columns, labelColumn }, label, values, alone }: LabelledCellsProps) {
  const start = Math.max(0, labelColumn);
  const end = alone ? columns.length : firstFigure(columns, start);
  return columns.map(({ key, kind, ruleBefore }, index) => {
    if (index > start && index < end) return null;
    const look = classNames(styles[kind], ruleBefore && styles.ruled);
    if (index === start) {
      return (
        <td key={key} colSpan={end - start} className={classNames(look, styles.label)}>
          {label}
        </td>
      );
    }
    return (
      <td key={key} className={look}>
        {(kind === 'figure' || index > start) && values[index] && <span>{values[index]}</span>}
      </td>
    );
  });
}

/** Where a label that stands in a column ends. */
function firstFigure(columns: readonly PrintColumn[], label: number): number {
  const figure = columns.findIndex((column, index) => index > label && column.kind === 'figure');
  return figure < 0 ? columns.length : figure;
}

/** A date, a bill's number such as P-119, or what a fertiliser holds: 20-20-0-13. */
const WHOLE = /(?<![\w/-])([\w/]+(?:-[\w/]*\d[\w/]*)+)/;

/** A long name may go on in the next line before its "(", but nobody looks for half of a number there. */
export function breakable(text: string): ReactNode {
  return wholeParts(text.replace(/(?<=\S)\(/g, '\u200b('), WHOLE);
}
