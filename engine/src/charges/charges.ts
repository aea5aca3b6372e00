/*
 * Lists, creates, changes and deletes the charges that a bill can carry besides its goods. They
 * are rows of the `stock` table whose entry type isn't ITEM. One query serves the list and,
 * through `findCharge`, the lookup before a change or deletion. Every check throws a `Refusal`
 * before the row is written.
 */
import type { Charge, ChargeFields } from '@zarvo/native-contract/books/charges/charges';
import { type BooksDatabase, rows } from '@zarvo/service/database';
import { Refusal } from '@zarvo/service/refusal';
import { counted } from '@zarvo/values/format';
import { unknownRateProblem } from '@zarvo/values/gst-rates';
import { isHsnCode } from '@zarvo/values/hsn';
import { listGstRates } from '../items/gst-rates';
import type { Change } from '../writing/change';

/**
 * The left join keeps charges without a posting account, whose nulls become empty strings. `lines`
 * counts the bill lines that refer to the charge, and the id settles the order of equal names.
 */
const CHARGES = `
  SELECT charge.id, charge.name, entry_type AS kind, gst_rate, hsn, coalesce(posting_account, '') AS posting_account,
    coalesce(account.display_name, '') AS posting_account_name,
    (SELECT count(*) FROM invoice_items WHERE product_id = charge.id) AS lines
  FROM stock charge LEFT JOIN accounts_master account ON account.id = posting_account
  WHERE entry_type <> 'ITEM' ORDER BY charge.name COLLATE NOCASE, charge.id`;

export function listCharges(database: BooksDatabase): Charge[] {
  return rows<Charge>(database, CHARGES);
}

export function createCharge(change: Change, fields: ChargeFields): string {
  refuseUnfiledCode(fields);
  refuseUnknownRate(change.database, fields);
  return change.insert('stock', chargeRow(fields));
}

/** Saved bills keep the name, amount and account that they were saved with. */
export function updateCharge(change: Change, id: string, fields: ChargeFields): void {
  const { hsn, gst_rate } = findCharge(change.database, id);
  // Only a code or rate that differs from the stored one is checked. A charge whose rate has left
  // the list can so still be renamed, while moving it to another unlisted rate is refused.
  if (fields.hsn !== hsn) refuseUnfiledCode(fields);
  if (fields.gst_rate !== gst_rate) refuseUnknownRate(change.database, fields);
  change.update('stock', id, chargeRow(fields));
}

export function removeCharge(change: Change, id: string): void {
  const { name, lines } = findCharge(change.database, id);
  // Deleting a used charge would leave bill lines that refer to no record.
  if (lines) {
    throw new Refusal(400, `${name} is on ${counted(lines, 'bill line')} and cannot be deleted.`);
  }
  change.delete('stock', id);
}

function refuseUnfiledCode({ hsn }: ChargeFields): void {
  // An empty code passes: a charge needs none.
  if (hsn && !isHsnCode(hsn)) throw new Refusal(400, 'An HSN or SAC code is 4, 6 or 8 digits.');
}

function refuseUnknownRate(database: BooksDatabase, { gst_rate }: ChargeFields): void {
  if (!listGstRates(database).includes(gst_rate)) throw new Refusal(400, unknownRateProblem(gst_rate));
}

/**
 * Turns the fields into a table row: `kind` becomes `entry_type`, and an empty account becomes
 * null. Kind and rate must fit each other: ADDG with 18 and ADD with 0 pass, ADDG with 0 and ADD
 * with 18 don't.
 */
function chargeRow({ kind, posting_account, ...fields }: ChargeFields) {
  if (kind === 'ADDG' && !fields.gst_rate) throw new Refusal(400, 'Enter the GST rate, for example 18.');
  if (kind !== 'ADDG' && fields.gst_rate) {
    throw new Refusal(400, 'Only a charge that is added with GST has a GST rate.');
  }
  return { ...fields, entry_type: kind, posting_account: posting_account || null };
}

/** Items are records of the same table, and no charges. */
function findCharge(database: BooksDatabase, id: string): Charge {
  // Goes through the whole list, which also brings the `lines` count that `removeCharge` needs.
  const charge = listCharges(database).find(one => one.id === id);
  if (!charge) throw new Refusal(404, 'This charge was deleted meanwhile. Choose another.');
  return charge;
}
