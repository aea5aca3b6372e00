import { type BooksDatabase, rows } from '@zarvo/service/database';
import { compareCodeOrder } from '@zarvo/values/text-order';
import { IRN_STATUS } from '../../documents/portal-status';
import type { GstLineChoice } from '../../figures/gst-lines';
import { registeredParty } from '../../figures/registered';
import { type Period, yearBounds } from '../../figures/year-bounds';
import { fromLastYear } from '../../other-books/last-year';
import { groupRows } from './group-rows';

// Where a return has a note follows from the bills that it corrects. They may be of last year.

interface Bill {
  number: string;
  /** Notes may leave it out. */
  date: string;
  /** Of the party; empty without one. */
  account: string;
}

/** The bill that a line of a note names, with the note's own party. */
interface Correction extends Bill {
  invoice: string;
}

/** Bills to other states above these limits are named one by one, though their buyers have no GSTIN; newest first. */
const LARGE_LIMITS = [
  { from: '2024-08-01', paise: 100_000_00 },
  { from: '', paise: 250_000_00 },
];
const LOWEST_LIMIT = Math.min(...LARGE_LIMITS.map(({ paise }) => paise));

const ACCOUNT = "coalesce(party_account, '') AS account";
const OWN_NAME = `invoice_number AS number, invoice_date AS date, ${ACCOUNT}`;
const NAMED_BILL = `invoice, original_invoice_number AS number, original_invoice_date AS date, ${ACCOUNT}`;

export function isLarge({ date, value }: { date: string; value: number }): boolean {
  const limit = LARGE_LIMITS.find(({ from }) => date >= from);
  return limit !== undefined && value > limit.paise;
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
    `SELECT ${NAMED_BILL} FROM invoice_master bill JOIN invoice_items line ON line.invoice = bill.id
     WHERE bill.id IN (SELECT value FROM json_each(?)) AND original_invoice_number <> ''`,
    JSON.stringify(notes.map(({ invoice_id }) => invoice_id)),
  );
  const days = billedDays(corrections);
  const bills = findBills(database, corrections, books => largeBills(books, state, days));
  return new Set(
    corrections.filter(correction => bills.has(billKey(correction))).map(({ invoice }) => invoice),
  );
}

function largeBills(database: BooksDatabase, state: string, days: Period): Bill[] {
  const bills = rows<Bill & { value: number }>(
    database,
    `SELECT ${OWN_NAME}, net_amount AS value
     FROM invoice_master bill JOIN invoice_party_details party ON party.id = bill.party
     WHERE invoice_type IN ('SIN', 'OSL') AND invoice_date BETWEEN @start AND @end AND net_amount > ${LOWEST_LIMIT}
       AND ${registeredParty('party.gstin', false)} AND party.state_code NOT IN ('', @state)`,
    { ...days, state },
  );
  return bills.filter(isLarge);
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
    `SELECT ${NAMED_BILL} FROM invoice_master bill JOIN invoice_items line ON line.invoice = bill.id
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
    rows<Bill>(
      books,
      `SELECT ${OWN_NAME} FROM invoice_master
       WHERE invoice_type IN ('SIN', 'OSL') AND NOT party_has_gstin
         AND invoice_date BETWEEN @start AND @end
         AND upper(trim(invoice_number)) IN (SELECT value FROM json_each(@named))`,
      { ...days, named },
    ),
  );
  return groupRows(corrections, ({ invoice }) => invoice)
    .filter(lines => lines.every(line => bills.has(billKey(line))))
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
  find: (books: BooksDatabase) => Bill[],
): Set<string> {
  const { start } = yearBounds(database);
  const isOfLastYear = corrections.some(({ date }) => date && date < start);
  return new Set([
    ...find(database).flatMap(bill => [billKey(bill), billKey({ ...bill, date: '' })]),
    ...(isOfLastYear ? fromLastYear(database, find).found.map(billKey) : []),
  ]);
}

/** Without its date, a number means a bill of the party's own: last year had a P-1, too, for somebody else. */
function billKey({ number, date, account }: Bill): string {
  return `${number.trim().toUpperCase()} ${date || account}`;
}
