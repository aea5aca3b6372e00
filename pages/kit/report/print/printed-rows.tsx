import { memo, type ReactNode } from 'react';
import { classNames } from '../../theme/class-names';
import { wholeParts } from '../../theme/whole-parts';
import type { PrintFit } from './fit-columns';
import type { PrintColumn } from './print-model';
import styles from './printed-report.module.css';
import type { ReportPart, ReportSection } from './report-sections';
import { isHeading, type PrintedTable, type TableRow } from './report-table';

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

interface PrintedTableProps {
  table: PrintedTable;
  fit: PrintFit;
  /** How many rows of the report are drawn so far. */
  drawnRows: number;
  /** The rows under the last lines of the report. */
  ending: ReactNode;
}

export function PrintedParts(props: PrintedTableProps & { parts: readonly ReportPart[] }) {
  const { parts, table, fit, drawnRows, ending } = props;
  return parts.map(
    part =>
      part.start < drawnRows && (
        <PrintedPart
          key={part.start}
          {...{ part, table, fit }}
          drawnRows={Math.min(drawnRows, part.end)}
          ending={part === parts.at(-1) && ending}
        />
      ),
  );
}

const PrintedPart = memo(function PrintedPart({ part, ...props }: PrintedTableProps & { part: ReportPart }) {
  const { table, ending } = props;
  if (part.kind === 'section') return <PrintedSection section={part} {...props} />;
  return (
    <tbody>
      {part.rows.map((row, place) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the rows of a layout never change.
        <PrintedRow key={place} row={row} table={table} isHeading={isHeading(part.rows, place)} />
      ))}
      {ending}
    </tbody>
  );
});

const LINE_HEIGHT = 1.25;
/** Over and under the name of a heading that goes on. */
const NAME_SPACING = 0.45;

/**
 * A table of its own in a row of the table around it, since browsers repeat what heads a table: the name of the heading
 * with "(continued)". On the first page that lies above the row, where nothing is drawn, and the heading itself follows.
 */
function PrintedSection({ section, ...props }: PrintedTableProps & { section: ReportSection }) {
  const { table, fit } = props;
  const { heading, parts } = section;
  const name = nameOf(heading, table);
  const nameHeight = name.split('\n').length * LINE_HEIGHT;
  const height = nameHeight + NAME_SPACING;
  return (
    <tbody>
      <tr className={classNames(styles.section, heading.breakBefore && styles.newPage)}>
        <td colSpan={table.columns.length}>
          <table
            className={styles.table}
            style={{ marginTop: heading.isContinued ? undefined : `${-height}em` }}
          >
            <ColumnWidths table={table} fit={fit} />
            <thead>
              <tr className={styles.continued}>
                <td colSpan={table.columns.length} style={{ height: `${height}em` }}>
                  <div style={{ height: `${nameHeight}em` }}>
                    <span>{name}</span>
                    <span>(continued)</span>
                  </div>
                </td>
              </tr>
            </thead>
            {!heading.isContinued && (
              <tbody>
                <PrintedRow row={{ ...heading, breakBefore: false }} table={table} isHeading />
              </tbody>
            )}
            <PrintedParts parts={parts} {...props} />
          </table>
        </td>
      </tr>
    </tbody>
  );
}

function nameOf(row: TableRow, { labelColumn }: PrintedTable): string {
  if (row.kind !== 'line') return row.label;
  return row.name ?? (row.values[Math.max(0, labelColumn)] || (row.values.find(Boolean) ?? ''));
}

interface PrintedRowProps {
  row: TableRow;
  table: PrintedTable;
  /** The next row belongs to it. */
  isHeading: boolean;
}

function PrintedRow({ row, table, isHeading }: PrintedRowProps) {
  return (
    <tr className={classNames(rowLook(row), isHeading && styles.keepsNext)}>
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
