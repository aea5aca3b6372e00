import { type BillDraft, blankInvoiceForm } from '@zarvo/bill-model/bill-draft';
import { type BillLine, type BillTax, blankBillLine, isEmptyLine } from '@zarvo/bill-model/bill-line';
import type { ReadLineEntry } from '@zarvo/bill-model/bill-read/read-entries';
import { printedName } from '@zarvo/bill-model/bill-read/read-lines';
import { recordLineOfRead } from '@zarvo/bill-model/bill-read/read-record';
import { type BillTotals, billTotals } from '@zarvo/bill-model/bill-totals';
import { type BillGodowns, withDefaultGodown } from '@zarvo/bill-model/line-godowns';
import type { DraftSummary } from '~/runtime/drafts/draft-keeper';
import type { PhotoBillState } from '~/runtime/photo-bill/photo-bill';
import { type BillDraftValue, billSummary } from '../bill-entry/bill-draft-value';
import { withDates } from '../bill-entry/header-changes';
import { photoBillTax } from './read-bill';

/** The purchase bill that the photo bill makes. */
export interface BillToSave {
  tax: BillTax;
  totals: BillTotals;
  /** The lines that the books get. */
  lines: readonly BillLine[];
  /**
   * These lines with an empty one for each that was left out, so that they are counted as the printed bill counts them.
   */
  inPlace: readonly BillLine[];
  /** The bill as a draft; absent as long as nobody says whose bill it is. */
  draft?: { value: BillDraftValue; summary: DraftSummary };
}

interface CompanyFacts {
  companyState: string;
  selfDetails: string;
  godowns?: BillGodowns | undefined;
}

export function photoBillFromState(
  bill: PhotoBillState,
  { companyState, selfDetails, godowns }: CompanyFacts,
): BillToSave {
  const { party, fields, record, header } = bill;
  const inPlace = [...bill.lines, ...bill.charges].map(({ id, line, skipped }) =>
    line && !skipped ? withDefaultGodown(line, godowns, 'PIN') : blankBillLine(id),
  );
  const lines = inPlace.filter(line => !isEmptyLine(line));
  const tax = photoBillTax(party, header, companyState);
  const totals = billTotals(lines, tax);
  if (!party || !fields) return { tax, totals, lines, inPlace };

  const invoice: BillDraft = {
    ...blankInvoiceForm(fields.posting_date),
    ...withDates(fields, {}, 'PIN'),
    invoice_type: 'PIN',
    self_details_id: selfDetails,
    party,
  };
  // The draft has the lines without an item, too. They can't be saved, but whoever goes on with it must see that there
  // are some.
  const read = bill.lines.filter(({ skipped }) => !skipped);
  const kept = read.map(entry =>
    withDefaultGodown(draftLineOfRead(entry, fields.invoice_date), godowns, 'PIN'),
  );
  const open = read.filter(({ line }) => !line).map(entry => [entry.id, entry.read] as const);
  const charges = inPlace.slice(bill.lines.length).filter(line => !isEmptyLine(line));
  const value: BillDraftValue = {
    invoice,
    lines: [...kept, ...charges],
    shipTo: false,
    tax,
    ...(record && { read: record }),
    ...(open.length && { printed: Object.fromEntries(open) }),
  };
  const facts = { kind: 'PIN', document_id: '', lines: value.lines.length, amount: totals.net };
  const summary = {
    ...billSummary(value, { ...facts, hasOwnNumber: true }),
    opener: { path: '/transactions/invoice-inward/new', search: {} },
  };
  return { tax, totals, lines, inPlace, draft: { value, summary } };
}

function draftLineOfRead({ id, read, line }: ReadLineEntry, billDate: string): BillLine {
  if (line) return line;
  const { batch, mfg, exp } = recordLineOfRead(id, read, billDate);
  const { printed_quantity, printed_free, printed_unit, printed_rate } = read;
  return {
    ...blankBillLine(id),
    name: printedName(read),
    printed: { printed_quantity, printed_free, printed_unit, printed_rate },
    batch_number: batch,
    manufactured: mfg,
    expiry: exp,
  };
}
