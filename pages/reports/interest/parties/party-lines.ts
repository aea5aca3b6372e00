import { roundToPaise } from '@zarvo/values/rounding';
import { compareCodeOrder, compareText } from '@zarvo/values/text-order';
import { rowMatcher } from '~/kit/choose/fuzzy-search';
import { formatFixedAmount } from '~/kit/figures/formats';
import type { ColumnTable } from '~/kit/report/list-columns';
import {
  isGroupRow,
  type ReportLine,
  type ReportModelResult,
  type ReportRow,
} from '~/kit/report/report-view';
import { buildVariantView } from '~/kit/report/variant-view';
import { interestOutstandingSortKeys } from './party-search';

/** A party with its balance: what it owes is above zero, what it is owed below. */
export interface InterestParty {
  id: string;
  name: string;
  legalName: string;
  mobile: string;
  areas: readonly string[];
  opening: number;
  debit: number;
  credit: number;
  closing: number;
  interest: number;
  total: number;
}

const FIGURES = ['opening', 'debit', 'credit', 'closing', 'interest', 'total'] as const;

export function partyLine(party: InterestParty): ReportLine {
  const { id, name, legalName, mobile, areas } = party;
  return {
    kind: 'line',
    id,
    item: '',
    name,
    text: { party: name, legal: legalName, mobile, area: areas.join(', ') },
    figures: Object.fromEntries(FIGURES.map(key => [key, party[key]])),
  };
}

const matcher = rowMatcher(({ name, text }: ReportLine) => [
  name,
  text.legal ?? '',
  text.mobile ?? '',
  text.area ?? '',
]);

/** The parties area by area, and sorted inside each; those without one stand last. */
export function buildInterestOutstandingModel(
  parties: readonly ReportLine[],
  { q, sort }: { q: string; sort: string },
  table: ColumnTable<ReportLine>,
): ReportModelResult {
  return buildVariantView(parties.filter(matcher(q)), {
    sort,
    sortKeys: interestOutstandingSortKeys,
    table,
    fallback: (a, b) => compareText(a.name, b.name) || compareCodeOrder(a.id, b.id),
    group: { of: ({ text }) => text.area ?? '', label: area => area || 'Unassigned', sort: [] },
  });
}

/** The sums of both sides: "Dr 1,000.00 · Cr 250.00" is what the parties owe, and what they are owed. */
export function bothSides(rows: readonly ReportRow[], key: 'closing' | 'interest'): string {
  const sums = { debit: 0, credit: 0 };
  for (const row of rows) {
    if (isGroupRow(row)) continue;
    const figure = row.figures[key] ?? 0;
    sums[figure < 0 ? 'credit' : 'debit'] += Math.abs(figure);
  }
  const [debit, credit] = [sums.debit, sums.credit].map(sum => formatFixedAmount(roundToPaise(sum)));
  return `Dr ${debit} · Cr ${credit}`;
}
