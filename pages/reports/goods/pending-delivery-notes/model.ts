/*
 * Turns pending delivery notes into a list grouped by party, and makes the choice of parties that
 * goes with it. Both use the same party key, so a party picked from the choice finds exactly the
 * notes grouped under it.
 */
import type { PendingDeliveryNote } from '@zarvo/native-contract/books/reports/goods/pending-delivery-notes';
import { partyKey } from '@zarvo/values/party-key';
import { compareText } from '@zarvo/values/text-order';
import type { ColumnTable } from '~/kit/report/list-columns';
import { type ReportLine, type ReportModelResult, reportLineMatcher } from '~/kit/report/report-view';
import { buildVariantView } from '~/kit/report/variant-view';
import { type PendingDeliveryKind, type PendingDeliverySearch, pendingDeliverySortKeys } from './route';

function partyOf({ account_id, account_name }: PendingDeliveryNote): string {
  return partyKey(account_id, account_name);
}

export function buildPendingDeliveryLines(
  rows: readonly PendingDeliveryNote[],
  { kind, party, q, sort }: Pick<PendingDeliverySearch, 'kind' | 'party' | 'q' | 'sort'>,
  table: ColumnTable<ReportLine>,
): ReportModelResult {
  // An empty choice of parties lets every party through. Kind and party are tested on the raw
  // notes, Find only afterwards, because it matches finished lines.
  const lines = rows
    .filter(row => row.business_purpose === kind && (!party.length || party.includes(partyOf(row))))
    .map(pendingLine);
  return buildVariantView(lines.filter(reportLineMatcher(q)), {
    sort,
    sortKeys: pendingDeliverySortKeys,
    table,
    group: {
      // Grouped by key and headed by the first line's name. Two accounts of the same name thus
      // stay apart, and the key settles their order.
      of: line => line.hidden?.party ?? '',
      label: (_, first) => first.text.party ?? '',
      compare: (a, b) => compareText(a.label, b.label) || compareText(a.value, b.value),
    },
  });
}

/**
 * The number is the document reference or, where that is blank, the note's own reference. Figures
 * are numbers, so a missing price is flagged as 1: a price of 0 gives 1, a price of 5 gives 0.
 */
function pendingLine(row: PendingDeliveryNote): ReportLine {
  return {
    kind: 'line',
    id: row.id,
    item: row.item_id,
    name: row.item_name.trim(),
    text: {
      date: row.date.slice(0, 10),
      dc: row.document_reference.trim() || row.reference.trim(),
      reference: row.reference,
      party: row.account_name.trim(),
      sku: row.sku,
    },
    hidden: { party: partyOf(row) },
    figures: {
      units: row.pending_quantity,
      price: row.quoted_unit_price,
      amount: row.pending_value,
      unpriced: Number(!row.quoted_unit_price),
    },
  };
}

export function isUnpriced({ figures }: ReportLine): boolean {
  return Boolean(figures.unpriced);
}

/** The suppliers to choose from. */
export function pendingDeliveryParties(
  rows: readonly PendingDeliveryNote[],
  kind: PendingDeliveryKind,
): { value: string; label: string }[] {
  const names = new Map<string, string>();
  for (const row of rows) {
    const party = partyOf(row);
    // The first spelling of a name is kept for the label, so ' Coastal ' followed by 'COASTAL'
    // gives one entry, Coastal.
    if (row.business_purpose === kind && !names.has(party)) names.set(party, row.account_name.trim());
  }
  return [...names].map(([value, label]) => ({ value, label })).sort((a, b) => compareText(a.label, b.label));
}
