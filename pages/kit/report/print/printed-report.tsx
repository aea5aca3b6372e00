import { formatDate } from '@zarvo/values/format';
import { type ReactNode, useId, useMemo } from 'react';
import type { CompanyInfo } from '~/runtime/company/company-info';
import { clockTime } from '~/runtime/working-date';
import { classNames } from '../../theme/class-names';
import { companyAddress } from './company-address';
import { isHeadingRepeated } from './heading-height';
import { nodeText } from './node-text';
import styles from './printed-report.module.css';
import { breakable, ColumnWidths, LabelledCells, PrintedParts } from './printed-rows';
import type { ReportLayout } from './report-layout';
import { reportParts } from './report-sections';

interface PrintedReportProps {
  report: ReportLayout;
  company: CompanyInfo | undefined;
  printedAt: Date;
  /** How many rows are drawn so far. */
  drawnRows?: number;
  /** "2 of 3", where a report is too long for one document. */
  part?: string;
  /** Pages count through a document, which would tell nothing to those who get one of its letters. */
  hasPageNumbers?: boolean;
  /** Shows the paper on the screen. */
  preview?: boolean;
}

/** One report on A4: its heading repeats on every page, which has the browser's own page numbers. */
export function PrintedReport(props: PrintedReportProps) {
  const { report, company, printedAt, drawnRows = Number.POSITIVE_INFINITY, preview = false } = props;
  const { part = '', hasPageNumbers = true } = props;
  const { model, table, fit, font } = report;
  const isRepeated = isHeadingRepeated(report);
  const page = useId().replace(/\W/g, '');
  const family = [font && quoted(font.family), '"Inter Variable"', 'sans-serif'].filter(Boolean).join(', ');
  const footer = [
    company?.name,
    model.footer,
    part && `Part ${part}`,
    `Printed ${unbroken(`${formatDate(printedAt)} ${clockTime(printedAt)}`)}`,
  ];
  const rule: PageRule = {
    page,
    orientation: fit.orientation,
    family,
    footer: footer.filter(Boolean).join(' · '),
    hasPageNumbers,
  };
  const parts = useMemo(() => reportParts(table.rows), [table.rows]);
  const ending = <ReportEnding report={report} />;
  return (
    <section
      aria-label={`Printed ${model.footer}`}
      data-print-orientation={fit.orientation}
      data-print-font={fit.fontSize}
      className={classNames(styles.report, preview && styles.preview, model.boxed && styles.boxed)}
      style={{ fontFamily: family, fontSize: `${fit.fontSize}pt`, page: preview ? undefined : page }}
    >
      {!preview && <style>{pageRule(rule)}</style>}
      {!isRepeated && (
        <div className={classNames(styles.heading, styles.tallHeading)}>
          <HeadingLines report={report} company={company} />
        </div>
      )}
      <table className={classNames(styles.table, !isRepeated && styles.belowTallHeading)}>
        <ColumnWidths table={table} fit={fit} />
        <thead>
          <tr>
            <td colSpan={table.columns.length} className={isRepeated ? styles.heading : styles.shortHeading}>
              {isRepeated ? (
                <HeadingLines report={report} company={company} />
              ) : (
                shortHeading(report, company)
              )}
            </td>
          </tr>
          <tr className={styles.titles}>
            {table.columns.map(({ key, title, kind }) => (
              <th key={key} scope="col" className={styles[kind]}>
                {title}
              </th>
            ))}
          </tr>
        </thead>
        <PrintedParts {...{ parts, table, fit, drawnRows, ending }} />
        {!parts.length && <tbody>{ending}</tbody>}
      </table>
      {model.isLetter && model.after}
    </section>
  );
}

/** Rows under the last lines, among which browsers find one to go on with: no page holds these alone. */
function ReportEnding({ report: { model, table } }: Pick<PrintedReportProps, 'report'>) {
  return (
    <>
      {!table.rows.length && (
        <tr>
          <td colSpan={table.columns.length}>{model.emptyText ?? 'Nothing to print for these choices.'}</td>
        </tr>
      )}
      {table.totals.map((total, place) => (
        <tr
          key={total.label}
          className={classNames(
            styles.total,
            total.isSigned && styles.signed,
            place === 0 && styles.firstTotal,
            place === table.totals.length - 1 && styles.lastTotal,
          )}
        >
          <LabelledCells
            table={table}
            label={breakable(total.label)}
            values={total.values}
            // A sentence, such as what the party is to sign.
            alone={!total.values.some(Boolean)}
          />
        </tr>
      ))}
      {!model.isLetter && model.after && (
        <tr className={styles.after}>
          <td colSpan={table.columns.length}>{model.after}</td>
        </tr>
      )}
    </>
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
          <span>{whole(line.label)}</span>
          <span>{whole(line.value)}</span>
        </div>
      ))}
      <div className={styles.choices}>{breakable(choices.filter(Boolean).join(' · '))}</div>
    </>
  );
}

/** No line ends within a date of the heading. */
function whole(content: ReactNode): ReactNode {
  return typeof content === 'string' ? breakable(content) : content;
}

/** For pages after the first, where the whole heading would take too much of each: its end may be cut, its period not. */
function shortHeading({ model }: ReportLayout, company: CompanyInfo | undefined): string {
  const lines = (model.lines ?? []).map(({ label, value }) => nodeText([label, ' ', value]).trim());
  const isPeriod = (line: string) => /\d-\d/.test(line);
  const [periods, others] = [lines.filter(isPeriod), lines.filter(line => !isPeriod(line))];
  return [model.title, ...periods, company?.name, ...others].filter(Boolean).join(' · ');
}

interface PageRule {
  page: string;
  orientation: string;
  family: string;
  footer: string;
  hasPageNumbers: boolean;
}

function pageRule({ page, orientation, family, footer, hasPageNumbers }: PageRule): string {
  // A second line would reach into the strip that printers leave white, if these stood in the middle of the margin.
  const type = `font: 7pt ${family}; vertical-align: top; padding-top: 1.5mm;`;
  const number = hasPageNumbers
    ? '"\u00a0\u00a0Page\u00a0" counter(page) "\u00a0of\u00a0" counter(pages)'
    : '""';
  return `@page ${page} {
  size: A4 ${orientation};
  margin: 10mm 8mm 12mm;
  @bottom-left { content: ${quoted(footer)}; ${type} }
  @bottom-right { content: ${number}; ${type} white-space: nowrap; }
}`;
}

/** A footer has no elements that could keep a date in one piece. */
function unbroken(text: string): string {
  return text.replaceAll(' ', '\u00a0').replaceAll('-', '\u2060-\u2060');
}

/** A text as it stands in a style sheet, where a "<" could end the sheet. */
function quoted(text: string): string {
  const line = text.replace(/[^\S\u00a0]+/g, ' ');
  return `"${line.replace(/[\\"]/g, '\\$&').replaceAll('<', '\\3c ')}"`;
}
