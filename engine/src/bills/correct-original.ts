import type { SavedInvoice } from '@zarvo/native-contract/books/documents/saved-invoice';
import { values } from '@zarvo/service/database';
import type { Change } from '../writing/change';
import { BILLED_PARTY, partyCondition } from './bill-party';

/** Returns and notes know their bill by its number and date alone: when these are corrected, they take them over. */
export function correctOriginal(
  change: Change,
  saved: SavedInvoice,
  { invoice_number, invoice_date }: Pick<SavedInvoice, 'invoice_number' | 'invoice_date'>,
): void {
  const isSame = invoice_number === saved.invoice_number && invoice_date === saved.invoice_date;
  if (isSame || !saved.invoice_number) return;
  const { account_id: account, gstin, name } = saved.party_details;
  const { isParty, party } = partyCondition({ account, gstin, name });
  const lines = values<string>(
    change.database,
    `SELECT line.id FROM invoice_master bill ${BILLED_PARTY} JOIN invoice_items line ON line.invoice = bill.id
     WHERE ${isParty} AND line.original_invoice_date = @date
       AND upper(trim(line.original_invoice_number)) = upper(trim(@number))`,
    { party, date: saved.invoice_date, number: saved.invoice_number },
  );
  for (const line of lines) {
    change.update('invoice_items', line, {
      original_invoice_number: invoice_number,
      original_invoice_date: invoice_date,
    });
  }
}
