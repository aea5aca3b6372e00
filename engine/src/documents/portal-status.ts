import { type BooksDatabase, row } from '@zarvo/service/database';
import { Refusal } from '@zarvo/service/refusal';

// "active", "cancelled" or "", read from the answers of the government's portal as SQL over a row `irn` of them.

const status = (number: string, isCancelled: string) => `
  CASE WHEN coalesce(trim(irn.details ->> '${number}'), '') = '' THEN ''
    WHEN ${isCancelled} THEN 'cancelled' ELSE 'active' END`;

export const IRN_STATUS = status('irn', "irn.details ->> 'einvoice_status' IS 'CNL'");
export const EWB_STATUS = status(
  'eway_bill_number',
  "coalesce(irn.details ->> 'eway_bill_cancelled_at', '') <> ''",
);

/** The portal's copy must not come to differ from the books. */
export function refuseFiled(database: BooksDatabase, invoice: string): void {
  const filed = row<{ irn: string; ewb: string }>(
    database,
    `SELECT ${IRN_STATUS} AS irn, ${EWB_STATUS} AS ewb FROM irn_details irn WHERE irn.invoice = ?`,
    invoice,
  );
  if (filed?.irn === 'active') throw new Refusal(400, 'Cancel its e-invoice first.');
  if (filed?.ewb === 'active') throw new Refusal(400, 'Cancel its e-way bill first.');
}
