/*
 * Fills a database with a made-up year of books. makeSampleBooks opens and closes a file around
 * fillSampleBooks, which sets up the company, then makes the masters and then the documents that
 * refer to them. One seeded Random runs through these steps and is returned with the masters, so
 * that further documents carry on from the same sequence.
 */
import type { BooksDatabase } from '@zarvo/service/database';
import Database from 'better-sqlite3';
import { type Period, yearBounds } from '../figures/year-bounds';
import { fillNewBooks, type NewCompany } from '../new-books';
import { finishFirstSteps } from '../onboarding/first-steps';
import type { InvoiceType } from '../schema/invoice-type';
import { Change } from '../writing/change';
import { draftInvoice } from './draft-invoice';
import { type Masters, makeMasters, type SampleSize } from './masters';
import { Random } from './random';
import { saveAdjustment, saveGoodsEntry } from './save-goods';
import { saveInvoice } from './save-invoice';
import { draftVoucher, saveVoucher } from './save-voucher';

export interface YearSize extends SampleSize {
  bills: number;
  vouchers: number;
  goodsEntries: number;
  adjustments: number;
}

/** For tests and pictures: made in well under a second. */
export const SMALL_YEAR: YearSize = {
  accounts: 60,
  items: 40,
  batches: 80,
  bills: 200,
  vouchers: 80,
  goodsEntries: 10,
  adjustments: 10,
};

/** A large shop's year: 300,000 postings and 170,000 moves of goods. */
export const FULL_YEAR: YearSize = {
  accounts: 10_000,
  items: 5_000,
  batches: 20_000,
  bills: 50_000,
  vouchers: 35_000,
  goodsEntries: 500,
  adjustments: 1_000,
};

/**
 * Holds 102 entries, so a draw gives SIN in about 80 of 100 cases and PIN in about 9.
 */
const BILL_TYPES: InvoiceType[] = [
  ...Array<InvoiceType>(82).fill('SIN'),
  ...Array<InvoiceType>(9).fill('PIN'),
  ...(['SR', 'SR', 'SR', 'PR', 'PR', 'CNI', 'CNR', 'DNI', 'DNR', 'OPN', 'OSL'] as const),
];

const COMPANY: NewCompany = {
  name: 'SRI LAKSHMI AGRO AGENCIES',
  legalName: 'Gorantla Srinivasa Rao',
  place: 'Tenali',
  gstin: '37ABCPG4821K1ZQ',
  fyStart: '2025-04-01',
  fyEnd: '2026-03-31',
};

/** Makes the books of one year as a closed file; the same seed gives the same figures. */
export function makeSampleBooks(file: string, size: YearSize = SMALL_YEAR, seed = 1): SampleBooks {
  const database = new Database(file);
  try {
    // Nobody's books are lost with a sample.
    database.pragma('synchronous = OFF');
    // With the journal in memory a rollback still works, but a crash midway can leave the file
    // corrupt. The mode has to be set before the transaction starts.
    database.pragma('journal_mode = MEMORY');
    const sample = fillSampleBooks(database, size, seed);
    database.pragma('journal_mode = DELETE');
    return sample;
  } finally {
    // Also runs when filling fails, so the file isn't left open; the error still reaches the
    // caller.
    database.close();
  }
}

/** The same in a database that is open and empty. */
export function fillSampleBooks(database: BooksDatabase, size: YearSize, seed: number): SampleBooks {
  // The company comes first, since fillYear reads the bounds of the year from the books. It stands
  // outside the transaction below, so a later failure leaves the new books without masters or
  // documents.
  fillNewBooks(database, COMPANY);
  return database.transaction(() => {
    const random = new Random(seed);
    const change = new Change(database);
    finishFirstSteps(change);
    const masters = makeMasters(change, random, size);
    fillYear(database, masters, random, size);
    return { masters, random };
  })();
}

/** What further documents are written with. */
export interface SampleBooks {
  masters: Masters;
  random: Random;
}

function fillYear(database: BooksDatabase, masters: Masters, random: Random, size: YearSize): void {
  const year = yearBounds(database);
  const kinds: { left: number; save(change: Change, date: string): void }[] = [
    {
      left: size.bills,
      save(change, date) {
        const type = random.pick(BILL_TYPES);
        saveInvoice(change, masters, draftInvoice(database, random, masters, type, date));
      },
    },
    {
      left: size.vouchers,
      save: (change, date) => saveVoucher(change, masters, draftVoucher(random, masters, date)),
    },
    { left: size.goodsEntries, save: (change, date) => saveGoodsEntry(change, random, masters, date) },
    { left: size.adjustments, save: (change, date) => saveAdjustment(change, random, masters, date) },
  ];
  const total = kinds.reduce((sum, kind) => sum + kind.left, 0);
  // Draws without putting back, so each kind ends with exactly the number asked for. In SMALL_YEAR
  // there are 300 documents at first: places 1 to 200 are bills, 201 to 280 vouchers, 281 to 290
  // goods entries and 291 to 300 adjustments. left must stay equal to the sum of the kinds' own
  // counts, or drawn could run out. The dates rise with each turn, so documents are entered in
  // order of date.
  for (let left = total; left > 0; left--) {
    const kind = drawn(kinds, random.between(1, left));
    kind.left--;
    kind.save(new Change(database), dayOfYear(year, (total - left) / total));
  }
}

/** The kind that holds the n-th of all documents that are left. */
function drawn<T extends { left: number }>(kinds: readonly T[], place: number): T {
  let before = 0;
  for (const kind of kinds) {
    before += kind.left;
    if (place <= before) return kind;
  }
  throw new Error('No documents are left.');
}

function dayOfYear(year: Period, fraction: number): string {
  const [first, last] = [Date.parse(year.start), Date.parse(year.end)];
  // Dates are read and written in UTC, so the machine's time zone doesn't shift the day. From
  // 2025-04-01 to 2026-03-31 a fraction of 0.5 adds 182 days and gives 2025-09-30.
  return new Date(first + fraction * (last - first)).toISOString().slice(0, 10);
}
