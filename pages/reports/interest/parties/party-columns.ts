/*
 * Builds the column table for lists of parties with their balances and interest. Each figure
 * column is declared for every list, but shown only where `titles` has its key, so lists with
 * different figures share one table. The keys are the sort keys of the party search, which are
 * also the names of the figures on a line.
 */
import { blankZero, formatAmountOrBlank, formatBalance } from '~/kit/figures/formats';
import { type ColumnTable, type FigureColumn, figureColumn, textColumn } from '~/kit/report/list-columns';
import type { ReportLine } from '~/kit/report/report-view';
import styles from './party-columns.module.css';
import type { interestOutstandingSortKeys } from './party-search';

type PartyColumn = (typeof interestOutstandingSortKeys)[number];

/** The columns of a list of parties; `titles` names the figures that it has. */
export function interestPartyColumns(
  partyTitle: string,
  titles: Partial<Record<PartyColumn, string>>,
  hasMobile: boolean,
): ColumnTable<ReportLine, PartyColumn> {
  // `more` is spread last, so a column can replace the shared format or width. A title that is an
  // empty string still shows its column; only a missing one hides it.
  const figure = (key: PartyColumn, more: Partial<FigureColumn<ReportLine>> = {}) =>
    figureColumn(titles[key] ?? '', formatBalance, {
      width: '9.5rem',
      shown: titles[key] !== undefined,
      // A figure that the line lacks counts as zero and gets no credit style.
      cellClass: line => ((line.figures[key] ?? 0) < 0 ? styles.credit : undefined),
      ...more,
    });
  const amount = { format: formatAmountOrBlank, width: '8.5rem', phone: 'late' } as const;
  return {
    party: {
      title: partyTitle,
      width: 'minmax(14rem, 1fr)',
      fill: true,
      text: line => line.name,
      paper: { title: 'Account', minEm: 14 },
    },
    mobile: textColumn('Mobile', '7.5rem', {
      shown: hasMobile,
      muted: true,
      phone: 'late',
      paper: { kind: 'code' },
    }),
    // The column has no total, since the openings of some of the parties would say nothing.
    opening: figure('opening', { format: blankZero(formatBalance), summed: false, phone: 'late' }),
    debit: figure('debit', amount),
    credit: figure('credit', amount),
    closing: figure('closing', { bold: titles.total === undefined }),
    interest: figure('interest'),
    total: figure('total', { bold: true, phone: 'main' }),
  };
}
