/*
 * Types random months into copies of a sample shop, spoils them with faults and checks that July
 * can still be filed. typeMonths mixes bills, faults and changed GSTINs from one seed; fileMonth
 * then files, correcting what a refusal names. The filed return is finally measured against sums
 * taken straight from the invoice tables, so that no bill is lost or counted twice.
 */
import { type BooksDatabase, rows, run, value, values } from '@zarvo/service/database';
import { Refusal } from '@zarvo/service/refusal';
import { addDays } from '@zarvo/values/calendar-date';
import Database from 'better-sqlite3';
import fc from 'fast-check';
import { expect, test } from 'vitest';
import { expectReturnsToAgree } from '../../../testing/agreeing-returns';
import { portalFile } from '../../../testing/portal-file';
import { registerParty } from '../../../testing/register-party';
import { readInvoice } from '../../documents/saved-invoice';
import { draftInvoice } from '../../sample/draft-invoice';
import { openSample } from '../../sample/open-sample';
import { Random } from '../../sample/random';
import { INVOICE_KINDS } from '../../sample/random-change';
import { deleteInvoice, saveInvoice } from '../../sample/save-invoice';
import { Change } from '../../writing/change';
import { filingRemarks } from './filing-remarks';
import { gstr1 } from './gstr-1';
import { gstr1Json } from './gstr-1-layout';

/** Hours instead of seconds, when somebody looks for the rare case. */
const SECONDS = Number(process.env.PROPERTY_SECONDS ?? 3);

/**
 * The sample is built once and serialized. Each run opens its own copy of these bytes, so nothing
 * typed under one seed reaches the next, while the masters of the base still fit the ids in the
 * copy.
 */
const base = openSample();
const file = base.database.serialize();
const JULY = { start: '2025-07-01', end: '2025-07-31' };

/** What went wrong in shops: series that grow out of the portal's rule or share their numbers, skipped ones, mistyped codes and GSTINs. */
const FAULTS: ((database: BooksDatabase, random: Random) => void)[] = [
  (database, random) =>
    run(
      database,
      `UPDATE document_series SET series = series || ?, current_number = current_number + ?
       WHERE id = (SELECT document_series FROM invoice_master ORDER BY entry DESC LIMIT 1)`,
      ...[random.pick(['', '&', '/2025-26/']), random.pick([0, 3, 990])],
    ),
  // The portal has one list of notes for what these books number apart.
  database =>
    run(
      database,
      `UPDATE document_series SET series = 'CN-' WHERE transaction_type IN
         (SELECT id FROM transaction_types WHERE invoice_type IN ('SR', 'CNI'))`,
    ),
  (database, random) => run(database, 'UPDATE stock SET hsn = ?', random.pick(['', '99651'])),
  (database, random) => run(database, 'UPDATE stock_groups SET hsn = ?', random.pick(['', '310', '3102'])),
  database =>
    run(database, "UPDATE invoice_party_details SET gstin = substr(gstin, 1, 14) || '1' WHERE gstin <> ''"),
  (database, random) => {
    // Only the newest bill is deleted, and only about half the time. The property below expects it
    // among the cancelled numbers.
    const id = value<string>(database, 'SELECT id FROM invoice_master ORDER BY entry DESC LIMIT 1');
    if (id && random.chance(0.5)) deleteInvoice(new Change(database), id);
  },
];

function typeMonths(database: BooksDatabase, random: Random): void {
  for (let count = 0; count < 40; count++) {
    // July stands twice among four, so about half the bills fall into the filed month and the
    // others lie around it. Days from 10 to 28 need no padding and exist in each of these months.
    const date = `2025-${random.pick(['06', '07', '07', '08'])}-${random.between(10, 28)}`;
    try {
      const draft = draftInvoice(database, random, base.masters, random.pick(INVOICE_KINDS), date);
      // Dealers send goods back weeks after they have written their paper.
      if (draft.type === 'SR' && 'lines' in draft) draft.dated = addDays(date, -random.between(0, 40));
      // The transaction takes back a bill that is refused halfway, so the loop can go on with
      // whole books.
      database.transaction(() => saveInvoice(new Change(database), base.masters, draft))();
    } catch (error) {
      // Faults typed earlier may rightly make a later bill impossible. Anything but a Refusal is
      // an error of the program and ends the run.
      if (!(error instanceof Refusal)) throw error;
    }
    // Faults come between the bills, not after them, so later bills are typed into books that are
    // already spoilt.
    if (random.chance(0.4)) random.pick(FAULTS)(database, random);
    if (random.chance(0.3)) chooseAgain(database, random);
  }
}

/** A party brings its GSTIN, or turns out to have none: it is chosen again on a bill that is saved already. */
function chooseAgain(database: BooksDatabase, random: Random): void {
  const ids = values<string>(database, "SELECT id FROM invoice_master WHERE invoice_type IN ('SIN', 'PIN')");
  if (!ids.length) return;
  const saved = readInvoice(database, random.pick(ids));
  // The choice turns the bill round: one with a GSTIN loses it, and one without gets this one.
  const gstin = saved.party_details.gstin ? '' : '37AAAPL1111A1ZP';
  database.transaction(() => registerParty(database, saved.id, gstin))();
  // Each of its taxes may be rounded in another way.
  const changed = readInvoice(database, saved.id).net_amount - saved.net_amount;
  // Two items and one charge, for instance, may move the net amount by less than 0.02 * 3 + 0.005
  // = 0.065.
  const lines = saved.items.length + saved.other_charges.length;
  expect(Math.abs(changed)).toBeLessThan(0.02 * lines + 0.005);
}

/** Corrects what a refusal names, as its sentence says. */
const CORRECTIONS: Record<string, (database: BooksDatabase) => void> = {
  'needs an HSN code': database => {
    run(database, "UPDATE stock_groups SET hsn = '3102'");
    run(database, "UPDATE stock SET hsn = '996511'");
    run(database, "UPDATE invoice_items SET hsn = '3102' WHERE product_id IS NULL");
  },
};

function fileMonth(
  database: BooksDatabase,
  corrections = Object.entries(CORRECTIONS),
): ReturnType<typeof gstr1> {
  try {
    return gstr1(database, '2025-07');
  } catch (error) {
    // A correction is found by a piece of the refusal's message, so rewording that message breaks
    // the match and the refusal is thrown on.
    const named = corrections.find(
      ([sentence]) => error instanceof Refusal && error.message.includes(sentence),
    );
    if (!named) throw error;
    named[1](database);
    // The correction just made is taken off the list. That ends the recursion, and a refusal that
    // its own correction doesn't cure fails the test.
    return fileMonth(
      database,
      corrections.filter(other => other !== named),
    );
  }
}

test('any month is filed after the corrections that are named, and its returns and ledger agree', {
  timeout: (SECONDS + 60) * 1000,
}, () => {
  // The number of runs is practically unlimited, so the time limit ends the test; its timeout is a
  // minute longer to let the last run finish. All choices come from the seed, so a failing seed
  // repeats its month.
  fc.assert(
    fc.property(fc.nat(), seed => {
      const database = new Database(file);
      database.pragma('foreign_keys = ON');
      typeMonths(database, new Random(seed));
      // This looks at the books as they were typed, before fileMonth may write codes into them.
      expectReturnsToAgree(database, JULY);

      const filed = fileMonth(database);
      expect(portalFile.safeParse(gstr1Json(filed)).error).toBeUndefined();
      const leftOut = filingRemarks(database, filed)
        .filter(({ text }) => text.startsWith('Not in the file'))
        .flatMap(({ documents }) => documents);
      // The expected figures come from the tables, not from the return. Returns and credit notes
      // count as minus: a sale of 1000 and a return of 200 give 800 taxable and 2 documents.
      // Deleted bills are no longer in invoice_master, so they are counted from their stored
      // copies, by posting date or else by invoice date.
      const [due] = rows<{ taxable: number; documents: number; deleted: number }>(
        database,
        `SELECT coalesce(sum(iif(invoice_type IN ('SR', 'CNI'), -taxable_amount, taxable_amount)), 0) / 100.0 AS taxable,
           count(*) AS documents,
           (SELECT count(*) FROM altered_invoices WHERE status = 'D' AND document ->> 'invoice_type' IN (${OUTPUT})
             AND coalesce(nullif(document ->> 'posting_date', ''), document ->> 'invoice_date') BETWEEN @start AND @end
           ) AS deleted
         FROM invoice_master WHERE invoice_type IN (${OUTPUT}) AND date BETWEEN @start AND @end`,
        JULY,
      );
      const sum = (amounts: readonly number[]) => amounts.reduce((total, amount) => total + amount, 0);
      const missing = filed.leftOut.map(({ taxable }) => taxable / 100);
      expect(sum([...filed.hsn.map(({ taxable }) => taxable), ...missing])).toBeCloseTo(due?.taxable ?? 0);
      // A bill may be left out with several entries, yet the remarks must name it once.
      expect(leftOut).toHaveLength(new Set(filed.leftOut.map(({ invoice_id }) => invoice_id)).size);
      // Ranges that the file can't tell count as well. Their total includes cancelled numbers, so
      // 10 numbers with 2 cancelled stand for 8 living documents.
      const ranges = [...filed.issued, ...filed.untold];
      expect(sum(ranges.map(({ cancelled }) => cancelled))).toBe(due?.deleted);
      expect(sum(ranges.map(({ total, cancelled }) => total - cancelled))).toBe(due?.documents);
      database.close();
    }),
    { numRuns: Number.MAX_SAFE_INTEGER, interruptAfterTimeLimit: SECONDS * 1000 },
  );
});

/**
 * Declared below its use, which works because the property runs only after the whole module is
 * loaded. The quotes belong to it, as it is put into SQL lists as it stands.
 */
const OUTPUT = "'SIN', 'OSL', 'SR', 'CNI', 'DNI'";
