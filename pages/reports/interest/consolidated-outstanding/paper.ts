/*
 * Makes the printed form of the consolidated outstanding. Whether only the principal is wanted
 * decides the title, the first note and the form of the totals.
 */
import { counted } from '@zarvo/values/format';
import { formatAmountOrBlank, formatBalance } from '~/kit/figures/formats';
import type { PrintedList, ReportPaper } from '~/kit/report/list-prints';
import type { Period } from '~/kit/report/period';
import { dateRangeLine } from '~/kit/report/print/print-model';
import type { ReportLine } from '~/kit/report/report-view';
import { interestPartyTotals, partyTypeLabel } from '../parties/party-paper';
import type { ConsolidatedOutstandingSearch } from './route';

export function linkedPartiesPaper(
  { rows, totals, marked, find, count }: PrintedList<ReportLine>,
  { start, end }: Period,
  { rate, basis, principal, party_type, areas, unassigned, settled }: ConsolidatedOutstandingSearch,
): ReportPaper {
  // A total that is absent counts as 0, so the formatters are given a number.
  const { debit = 0, credit = 0, closing = 0 } = totals;
  const movements = {
    debit: formatAmountOrBlank(debit),
    credit: formatAmountOrBlank(credit),
    closing: formatBalance(closing),
  };
  // A choice that needs no telling leaves an empty string in its place. Areas North and South with
  // `unassigned` on give “Areas : North, South and no area”; with it off, the next note says that
  // parties without an area are left out.
  return {
    title: principal ? 'CUSTOMERS OUTSTANDING' : 'CUSTOMERS OUTSTANDING WITH INTEREST',
    lines: [{ label: dateRangeLine(start, end), value: marked }],
    choices: [
      principal ? 'Principal only' : `Interest ${rate} % for ${basis} days on the daily balance`,
      party_type === 'all' ? '' : `Party type : ${partyTypeLabel(party_type)}`,
      areas.length ? `Areas : ${areas.join(', ')}${unassigned ? ' and no area' : ''}` : '',
      unassigned ? '' : 'Parties without an area left out',
      settled ? 'Settled parties included' : '',
      find,
    ],
    totals: principal
      ? [{ label: `Totals · ${counted(count, 'party')}`, values: movements }]
      : interestPartyTotals(rows, totals),
  };
}
