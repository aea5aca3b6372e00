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

const beingFiled = new WeakMap<BooksDatabase, Set<string>>();

/** Asks the portal about a document that nobody changes, deletes or files a second time before the answer is kept. */
export async function whileFiled<Result>(
  database: BooksDatabase,
  invoice: string,
  ask: () => Promise<Result>,
): Promise<Result> {
  refuseWhileFiled(database, invoice);
  const invoices = beingFiled.get(database) ?? new Set();
  beingFiled.set(database, invoices.add(invoice));
  try {
    return await ask();
  } finally {
    invoices.delete(invoice);
  }
}

function refuseWhileFiled(database: BooksDatabase, invoice: string): void {
  if (!beingFiled.get(database)?.has(invoice)) return;
  throw new Refusal(
    409,
    "The government's portal is being asked about this document. Try again in a moment.",
  );
}

/** The portal's copy must not come to differ from the books. */
export function refuseFiled(database: BooksDatabase, invoice: string): void {
  refuseWhileFiled(database, invoice);
  const filed = row<{ irn: string; ewb: string; asked: string | null }>(
    database,
    `SELECT ${IRN_STATUS} AS irn, ${EWB_STATUS} AS ewb, irn.details ->> '$.asked.call' AS asked
     FROM irn_details irn WHERE irn.invoice = ?`,
    invoice,
  );
  if (filed?.irn === 'active') throw new Refusal(400, 'Cancel its e-invoice first.');
  if (filed?.ewb === 'active') throw new Refusal(400, 'Cancel its e-way bill first.');
  if (!filed?.asked) return;
  throw new Refusal(
    400,
    'The portal may have this bill: it was asked for it, and the answer got lost. Open the bill and press F4, which asks again.',
  );
}
