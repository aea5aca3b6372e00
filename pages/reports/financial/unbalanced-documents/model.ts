/*
 * Turns the documents as the books send them into list lines with row keys and summed totals, and
 * words the type, fault and count that the columns and the screen show.
 */
import { DOC_NAMES } from '@zarvo/bill-model/document-types';
import type { UnbalancedDocument } from '@zarvo/native-contract/books/reports/financial/unbalanced-documents';
import { counted } from '@zarvo/values/format';
import { roundToPaise } from '@zarvo/values/rounding';
import { type ListLine, plainView } from '~/kit/report/report-view';

export type UnbalancedLine = UnbalancedDocument & ListLine;

/**
 * The names given here come after the spread, so they win over a shared name for the same code.
 */
const checkDocumentTypeNames: Readonly<Record<string, string>> = {
  ...DOC_NAMES,
  CR: 'Cash receipt',
  BR: 'Bank receipt',
  CP: 'Cash payment',
  BP: 'Bank payment',
  JV: 'Journal',
  OB: 'Opening balances',
};

export function documentTypeName({ voucher_type }: Pick<UnbalancedDocument, 'voucher_type'>): string {
  // A code without a name is shown as it is, so its row never has an empty type.
  return checkDocumentTypeNames[voucher_type] ?? voucher_type;
}

export function unbalancedView(documents: readonly UnbalancedDocument[]) {
  const totals = { debit: 0, credit: 0, difference: 0 };
  for (const document of documents) {
    for (const key of ['debit', 'credit', 'difference'] as const) {
      // Rounded after each addition, so that binary fractions cannot pile up over a long list.
      // Differences keep their sign and may cancel out, so a total of 0 does not mean an empty
      // list; go by the count for that.
      totals[key] = roundToPaise(totals[key] + document[key]);
    }
  }
  return plainView<UnbalancedLine>(
    documents.map(document => ({ ...document, id: unbalancedRowKey(document) })),
    totals,
  );
}

export function unbalancedRowKey({ voucher_type, invoice_id, reference, date }: UnbalancedDocument): string {
  // Opening balances have neither invoice nor reference and get a key such as OB::2026-06-01. The
  // screen keeps its place in the list by this key.
  return `${voucher_type}:${invoice_id || reference}:${date}`;
}

export function missingAccountNote({
  missing_accounts,
}: Pick<UnbalancedDocument, 'missing_accounts'>): string {
  if (!missing_accounts) return '';
  return `${counted(missing_accounts, 'line posts', 'lines post')} to a missing account`;
}

export function documentCount(count: number): string {
  return counted(count, 'document');
}
