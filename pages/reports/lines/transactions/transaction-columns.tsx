/*
 * Builds column definitions for the tables of stock transaction reports on top of the kit's
 * textColumn and figureColumn. A report's config passes the titles, and for some columns the
 * widths, and gets back plain objects for its table. The same object also carries how the column
 * is titled on paper.
 */
import { formatDate } from '@zarvo/values/format';
import { formatCount, formatFixedAmount, formatReportQuantity } from '~/kit/figures/formats';
import { type FigureColumn, figureColumn, type TextColumn, textColumn } from '~/kit/report/list-columns';
import type { ReportGroup, ReportLine } from '~/kit/report/report-view';
import styles from './transaction-columns.module.css';

// The columns that the reports of stock transactions share; each names them in its own way.

export function codeColumn(title: string, paperTitle: string, width: string): TextColumn<ReportLine> {
  return textColumn(title, width, { muted: true, paper: { title: paperTitle, kind: 'code' } });
}

/**
 * The paper title follows the screen title unless it is given, so one argument renames both.
 */
export function dateColumn(title = 'Date', paperTitle = title): TextColumn<ReportLine> {
  return {
    ...codeColumn(title, paperTitle, '6.5rem'),
    // An empty invoice date falls through to the line's own date as well as a missing one, because
    // of the || here.
    text: line => formatDate(line.text.invoiceDate || line.text.date),
  };
}

/**
 * The width is the least the column may have; above it the column takes a 0.4 share of the free
 * space.
 */
export function partyColumn(title: string, width: string): TextColumn<ReportLine> {
  return textColumn(title, `minmax(${width}, 0.4fr)`, { muted: true, phone: 'late', paper: { maxEm: 18 } });
}

/**
 * What is passed in more is spread last, so it can replace the width and the phone setting.
 */
export function quantityColumn(title: string, more: Partial<FigureColumn<ReportLine>> = {}) {
  return figureColumn(title, formatReportQuantity, { width: '5.5rem', phone: 'main', ...more });
}

export function amountColumn(title: string, more: Partial<FigureColumn<ReportLine>> = {}) {
  return figureColumn(title, formatFixedAmount, { width: '8rem', ...more });
}

/** The column of what the groups name: its cells stay empty in the lines. */
export function labelColumn(
  title: string,
  paperTitle: string,
  noteOf: (group: ReportGroup) => string,
  text: (line: ReportLine) => string = () => '',
): TextColumn<ReportLine> {
  return {
    title,
    width: 'minmax(16rem, 1fr)',
    fill: true,
    text,
    // Groups at level 0, or without a level, get no inner style; deeper ones do.
    groupCell: group => (
      <span className={group.level ? styles.inner : undefined}>
        {group.label} ({formatCount(group.count)}) <span className={styles.note}>{noteOf(group)}</span>
      </span>
    ),
    paper: { title: paperTitle },
  };
}
