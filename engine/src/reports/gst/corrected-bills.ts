import { type BooksDatabase, rows } from '@zarvo/service/database';
import { compareCodeOrder } from '@zarvo/values/text-order';
import { IRN_STATUS } from '../../documents/portal-status';
import type { GstLineChoice } from '../../figures/gst-lines';
import { registeredParty } from '../../figures/registered';
import { type Period, yearBounds } from '../../figures/year-bounds';
import { fromLastYear } from '../../other-books/last-year';
import { groupRows } from './group-rows';

// Where a return has a note follows from the bills that it corrects. They may be of last year.

interface Correction {
  invoice: string;
  /** The bill that a line of the note names. */
  number: string;
  date: string;
}

const LARGE_PAISE = 100_000_00;

/** Bills to other states above it are named one by one, though their buyers have no GSTIN. */
export function isLarge({ date, value }: { date: string; value: number }): boolean {
  return value > (date < '2024-08-01' ? 250_000_00 : LARGE_PAISE);
}

/**
 * Those of these notes that correct such a bill. One is named as a whole, though its charges or other goods are of no
 * such bill.
 */
export function ofLargeBills(
  database: BooksDatabase,
  state: string,
  notes: readonly { invoice_id: string }[],
): Set<string> {
  if (!notes.length) return new Set();
  const corrections = rows<Correction>(
    database,
    `SELECT invoice, original_invoice_number AS number, original_invoice_date AS date FROM invoice_items
     WHERE invoice IN (SELECT value FROM json_each(?)) AND original_invoice_number <> ''`,
    JSON.stringify(notes.map(({ invoice_id }) => invoice_id)),
  );
  const days = billedDays(corrections);
  const bills = findBills(database, corrections, books => largeBills(books, state, days));
  return new Set(
    corrections.filter(({ number, date }) => bills.has(billKey(number, date))).map(({ invoice }) => invoice),
  );
}

function largeBills(database: BooksDatabase, state: string, days: Period): string[] {
  const bills = rows<{ number: string; date: string; value: number }>(
    database,
    `SELECT invoice_number AS number, invoice_date AS date, net_amount AS value
     FROM invoice_master bill JOIN invoice_party_details party ON party.id = bill.party
     WHERE invoice_type IN ('SIN', 'OSL') AND invoice_date BETWEEN @start AND @end AND net_amount > ${LARGE_PAISE}
       AND ${registeredParty('party.gstin', false)} AND party.state_code NOT IN ('', @state)`,
    { ...days, state },
  );
  return bills.filter(isLarge).flatMap(keysOfBill);
}

/**
 * The returns and notes of customers who had no GSTIN yet when they were billed. Under the GSTIN that they have by now,
 * these would take off a credit that they never got. One that is of later bills, too, stays under it, and so does one
 * with an e-invoice, by which the portal knows it.
 */
export function billedWithoutGstin(
  database: BooksDatabase,
  { period, only }: Pick<GstLineChoice, 'period' | 'only'>,
): string[] {
  const corrections = rows<Correction>(
    database,
    `SELECT invoice, original_invoice_number AS number, original_invoice_date AS date
     FROM invoice_master bill JOIN invoice_items line ON line.invoice = bill.id
     WHERE invoice_type IN ('SR', 'CNI', 'DNI') AND bill.date BETWEEN @start AND @end AND party_has_gstin
       ${only ? 'AND bill.id IN (SELECT value FROM json_each(@only))' : ''}
       AND original_invoice_number <> '' AND NOT EXISTS (
         SELECT 1 FROM irn_details irn WHERE irn.invoice = bill.id AND ${IRN_STATUS} = 'active')`,
    { ...period, ...(only && { only: JSON.stringify(only) }) },
  );
  if (!corrections.length) return [];
  const named = JSON.stringify([...new Set(corrections.map(({ number }) => number.trim().toUpperCase()))]);
  const days = billedDays(corrections);
  const bills = findBills(database, corrections, books =>
    rows<{ number: string; date: string }>(
      books,
      `SELECT invoice_number AS number, invoice_date AS date FROM invoice_master
       WHERE invoice_type IN ('SIN', 'OSL') AND NOT party_has_gstin
         AND invoice_date BETWEEN @start AND @end
         AND upper(trim(invoice_number)) IN (SELECT value FROM json_each(@named))`,
      { ...days, named },
    ).flatMap(keysOfBill),
  );
  return groupRows(corrections, ({ invoice }) => invoice)
    .filter(lines => lines.every(({ number, date }) => bills.has(billKey(number, date))))
    .map(([{ invoice }]) => invoice);
}

/** A month's notes are about the bills of a few weeks: only where one leaves the date out are all looked through. */
function billedDays(corrections: readonly Correction[]): Period {
  const dates = corrections.map(({ date }) => date).sort(compareCodeOrder);
  const [start = ''] = dates;
  return { start, end: (start && dates.at(-1)) || '9' };
}

/** What is found in these books, and in last year's where something of them is corrected. */
function findBills(
  database: BooksDatabase,
  corrections: readonly Correction[],
  find: (books: BooksDatabase) => string[],
): Set<string> {
  const { start } = yearBounds(database);
  const isOfLastYear = corrections.some(({ date }) => date && date < start);
  return new Set([...find(database), ...(isOfLastYear ? fromLastYear(database, find).found : [])]);
}

/** Notes may name a bill by its number alone. */
function keysOfBill({ number, date }: { number: string; date: string }): string[] {
  return [billKey(number, date), billKey(number)];
}

function billKey(number: string, date = ''): string {
  return `${number.trim().toUpperCase()} ${date}`;
}
