/*
 * Fits the engine's outstanding rows to the party lines that the interest reports share, and maps
 * the party types of the address to the engine's words. Each type needs an entry, or the
 * `satisfies` check fails.
 */
import type { OutstandingInterestRow } from '@zarvo/native-contract/books/reports/interest/outstanding-interest';
import type { ReportLine } from '~/kit/report/report-view';
import { partyLine } from '../parties/party-lines';
import type { interestPartyTypeOptions } from '../parties/party-search';

/** The engine's names for the kinds of party. */
export const interestPartyTypeParams = {
  all: 'all',
  farmer: 'farmer',
  customer: 'customer',
  'customer-supplier': 'mixed',
} as const satisfies Record<(typeof interestPartyTypeOptions)[number]['value'], string>;

export function toOutstandingInterestLines(rows: readonly OutstandingInterestRow[]): ReportLine[] {
  // An empty legal name falls back to the account name. An empty group gives no area at all, so
  // the party isn't filed under a blank heading.
  return rows.map(({ account_id, account_name, legal_name, phone, group_name, ...figures }) =>
    partyLine({
      id: account_id,
      name: account_name,
      legalName: legal_name || account_name,
      mobile: phone,
      areas: group_name ? [group_name] : [],
      opening: figures.opening,
      debit: figures.debits,
      credit: figures.credits,
      closing: figures.closing,
      interest: figures.interest,
      total: figures.total,
    }),
  );
}
