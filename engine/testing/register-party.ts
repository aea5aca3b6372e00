import { billHeaderPayload, editItemsPayload } from '@zarvo/bill-model/bill-payload';
import { billTaxFor } from '@zarvo/bill-model/bill-tax';
import { setSavedLineTax } from '@zarvo/bill-model/line-changes';
import { billFromSaved, linesFromSaved } from '@zarvo/bill-model/saved-bill';
import type { BooksDatabase } from '@zarvo/service/database';
import { updateBill } from '../src/bills/save-bill';
import { companyValue } from '../src/company-value';
import { readInvoice } from '../src/documents/saved-invoice';
import { Change } from '../src/writing/change';

/** On a saved bill its party is chosen again, which has this GSTIN by now, or has none. */
export function registerParty(database: BooksDatabase, bill: string, gstin: string): void {
  const saved = readInvoice(database, bill);
  const draft = billFromSaved(saved);
  if (!draft.invoice_type) throw new Error(`${saved.invoice_number} is no bill.`);
  const party = { ...draft.party, gstin };
  const taxOf = (billed: typeof party) => billTaxFor(billed, companyValue(database, 'state_code'));
  const lines = linesFromSaved(saved).map(line => setSavedLineTax(line, taxOf(party), taxOf(draft.party)));
  const header = billHeaderPayload({ ...draft, party }, false, draft.invoice_type);
  const { invoice_number, posting_date, delivery_date } = draft;
  const changed = { ...header, invoice_number, posting_date, delivery_date, items: editItemsPayload(lines) };
  updateBill(new Change(database), bill, changed, new Date(2025, 8, 12));
}
