import { formatDate } from '@zarvo/values/format';
import { memo, type ReactNode, useId } from 'react';
import type { CompanyInfo } from '~/runtime/company/company-info';
import { clockTime } from '~/runtime/working-date';
import { classNames } from '../../theme/class-names';
import { wholeParts } from '../../theme/whole-parts';
import { companyAddress } from './company-address';
import { isHeadingRepeated } from './heading-height';
import styles from './printed-report.module.css';
import type { ReportLayout } from './report-layout';
import type { PrintedTable, TableRow } from './report-table';

const ROWS_A_PIECE = 250;

const ROW_LOOKS = { line: styles.lineRow, heading: styles.headingRow, group: styles.groupRow };

interface PrintedReportProps {
  report: ReportLayout;
  company: CompanyInfo | undefined;
  printedAt: Date;
  /** How many rows are drawn so far. */
  drawnRows?: number;
  /** Shows the paper on the screen. */
  preview?: boolean;
}

/** One report on A4: its heading repeats on every page, which has the browser's own page numbers. */
export function PrintedReport(props: PrintedReportProps) {
  const { report, company, printedAt, drawnRows = Number.POSITIVE_INFINITY, preview = false } = props;
  const { model, table, fit, font } = report;
  // The titles alone are better than nothing on the pages after the first.
  const isRepeated = isHeadingRepeated(report);
  const page = useId().replace(/\W/g, '');
  const family = [font && quoted(font.family), '"Inter Variable"', 'sans-serif'].filter(Boolean).join(', ');
  const footer = [company?.name, model.footer, `Printed ${formatDate(printedAt)} ${clockTime(printedAt)}`];
  const pieces = Array.from(
    { length: Math.ceil(Math.min(drawnRows, table.rows.length) / ROWS_A_PIECE) },
    (_, place) => table.rows.slice(place * ROWS_A_PIECE, (place + 1) * ROWS_A_PIECE),
  );
  return (
    <section
      aria-label={`Printed ${model.footer}`}
      data-print-orientation={fit.orientation}
      data-print-font={fit.fontSize}
      className={classNames(styles.report, preview && styles.preview, model.boxed && styles.boxed)}
      style={{ fontFamily: family, fontSize: `${fit.fontSize}pt`, page: preview ? undefined : page }}
    >
      {!preview && (
        <style>{pageRule(page, fit.orientation, family, footer.filter(Boolean).join(' · '))}</style>
      )}
      {!isRepeated && (
        <div className={styles.heading}>
          <HeadingLines report={report} company={company} />
        </div>
      )}
      <table className={styles.table}>
        <colgroup>
          {table.columns.map(({ key }) => (
            <col key={key} style={{ width: fit.widths[key] && `${fit.widths[key]}em` }} />
          ))}
        </colgroup>
        <thead>
          {isRepeated && (
            <tr>
              <td colSpan={table.columns.length} className={styles.heading}>
                <HeadingLines report={report} company={company} />
              </td>
            </tr>
          )}
          <tr className={styles.titles}>
            {table.columns.map(({ key, title, kind }) => (
              <th key={key} scope="col" className={styles[kind]}>
                {title}
              </th>
            ))}
          </tr>
        </thead>
        {pieces.map((rows, place) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: the rows of a layout never change.
          <Piece key={place} rows={rows} table={table} />
        ))}
        <tbody>
          {!table.rows.length && (
            <tr>
              <td colSpan={table.columns.length}>
                {model.emptyText ?? 'Nothing to print for these choices.'}
              </td>
            </tr>
          )}
          {table.totals.map((total, place) => (
            <tr
              key={total.label}
              className={classNames(
                styles.total,
                place === 0 && styles.firstTotal,
                place === table.totals.length - 1 && styles.lastTotal,
              )}
            >
              <LabelledCells
                table={table}
                label={total.label}
                values={total.values}
                // A sentence, such as what the party is to sign.
                alone={!total.values.some(Boolean)}
              />
            </tr>
          ))}
        </tbody>
      </table>
      {model.after}
    </section>
  );
}

function HeadingLines({ report, company }: Pick<PrintedReportProps, 'report' | 'company'>) {
  const { title, lines = [], choices = [], subtitles = [] } = report.model;
  return (
    <>
      <div className={styles.company}>{company?.name.toUpperCase()}</div>
      <div>{companyAddress(company)}</div>
      <div className={styles.title}>{title}</div>
      {subtitles.map(subtitle => (
        <div key={subtitle}>{subtitle}</div>
      ))}
      {lines.map((line, place) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the lines of a layout never change.
        <div key={place} className={styles.line}>
          <span>{line.label}</span>
          <span>{line.value}</span>
        </div>
      ))}
      <div className={styles.choices}>{choices.filter(Boolean).join(' · ')}</div>
    </>
  );
}

const Piece = memo(function Piece({ rows, table }: { rows: readonly TableRow[]; table: PrintedTable }) {
  return (
    <tbody>
      {rows.map((row, place) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the rows of a layout never change.
        <tr key={place} className={rowLook(row)}>
          {row.kind === 'heading' && <td colSpan={table.columns.length}>{breakable(row.label)}</td>}
          {row.kind === 'group' && <LabelledCells table={table} label={row.label} values={row.values} />}
          {row.kind === 'line' &&
            table.columns.map(({ key, kind, ruleBefore }, index) => (
              <td key={key} className={classNames(styles[kind], ruleBefore && styles.ruled)}>
                {kind === 'text' ? breakable(row.values[index] ?? '') : row.values[index]}
                {row.details?.[index] && <div className={styles.detail}>{breakable(row.details[index])}</div>}
              </td>
            ))}
        </tr>
      ))}
    </tbody>
  );
});

function rowLook(row: TableRow): string {
  const closes = row.kind === 'group' && row.closes;
  return classNames(ROW_LOOKS[row.kind], closes && styles.closing, row.breakBefore && styles.newPage);
}

interface LabelledCellsProps {
  table: PrintedTable;
  label: string;
  values: readonly string[];
  /** There is nothing but the label: it has the room of the figures, too. */
  alone?: boolean;
}

/** The cells of a group or a total: the label runs on over the texts after it, up to the next figure. */
function LabelledCells({ table: { columns, labelColumn }, label, values, alone }: LabelledCellsProps) {
  const start = Math.max(0, labelColumn);
  const figure = columns.findIndex((column, index) => index > start && column.kind === 'figure');
  const end = alone || figure < 0 ? columns.length : figure;
  return columns.map(({ key, kind, ruleBefore }, index) => {
    if (index > start && index < end) return null;
    const look = classNames(styles[kind], ruleBefore && styles.ruled);
    if (index === start) {
      return (
        <td key={key} colSpan={end - start} className={classNames(look, styles.label)}>
          {breakable(label)}
        </td>
      );
    }
    return (
      <td key={key} className={look}>
        {(kind === 'figure' || index > start) && values[index]}
      </td>
    );
  });
}

const DATE = /\b(\d\d-\d\d-\d{4})\b/;

/** A long name may go on in the next line before its "(", but nobody looks for half of a date there. */
function breakable(text: string): ReactNode {
  return wholeParts(text.replace(/(?<=\S)\(/g, '\u200b('), DATE);
}

function pageRule(page: string, orientation: string, family: string, footer: string): string {
  const type = `font: 7pt ${family};`;
  return `@page ${page} {
  size: A4 ${orientation};
  margin: 10mm 8mm 12mm;
  @bottom-left { content: ${quoted(footer)}; ${type} }
  @bottom-right { content: "Page " counter(page) " of " counter(pages); ${type} }
}`;
}

/** A text as it stands in a style sheet, where a "<" could end the sheet. */
function quoted(text: string): string {
  return `"${text.replace(/[\\"]/g, '\\$&').replace(/\s+/g, ' ').replaceAll('<', '\\3c ')}"`;
}
