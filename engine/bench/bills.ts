/*
 * Times whole requests against a year of sample books: saving, changing and deleting bills first,
 * then reading them. Results feed later steps: the median of the smallest save is the bound for
 * new bills, and the median of a new large bill is the bound for changes, deletions and the
 * photographed bill. The saves also leave behind the bills that later steps delete and read, so
 * the order of the steps matters.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { sampleRead, sampleReadLine } from '@zarvo/bill-model/bill-read/sample-read';
import { openWritable } from '@zarvo/service/database';
import { AREAS } from '../src/areas';
import { OFFLINE } from '../src/outside/online';
import { FULL_YEAR, makeSampleBooks } from '../src/sample/sample-books';
import { answeringBooks } from '../testing/answering-books';
import { BillPage, type TypedBill } from '../testing/bill-page';
import { report as print } from '../testing/measure';

// How long a shop with a full year of bills waits for the next one, from the request to its answer: saves beside the
// smallest save there is, changes beside the same bill saved new, reads beside the bare rows.

const folder = mkdtempSync(join(tmpdir(), 'zarvo-bench-'));
const file = join(folder, 'data.db');
const TIMES = 25;
const DAY = '2026-03-31';
const YEAR = 'start_date=2025-04-01&end_date=2026-03-31';

try {
  console.log('Making the books of a large shop…\n');
  const { masters, random } = makeSampleBooks(file, FULL_YEAR);
  const database = openWritable(file);
  // The first supplier that has a GSTIN; the sample reading needs one to name.
  const supplier = masters.suppliers.find(({ gstin }) => gstin)?.gstin ?? '';
  const photographed = sampleRead({
    supplier_gstin: supplier,
    lines: masters.items
      .slice(0, 30)
      .map(({ name }) => sampleReadLine({ description: name, printed_pack: '' })),
  });
  // Only readBill is replaced, by an answer that is ready at once, so the time of an outside
  // reader isn't part of the measurement.
  const online = { ...OFFLINE, readBill: async () => photographed };
  const books = answeringBooks(database, AREAS, new Date(), online);
  const page = new BillPage(books, masters, random);

  const small = await page.plainBill('SIN', DAY, 2);
  const large = withLines(small, 50);
  const bought = withLines(await page.plainBill('PIN', DAY, 2), 50);
  // Filled by the timed saves below, one id for each of the 25 runs, and emptied by the 25 timed
  // deletions, so every deletion has a bill of its own.
  const ids: string[] = [];
  const option = { kind: 'narration', label: 'By cash' };
  const smallest = await typical(() => books.write('POST', 'reference-options', option));
  await report('a bill of one line saved', smallest, () => page.save(small));
  const asNew = await typical(async () => ids.push(await page.save(large)));
  print('a bill of 50 lines saved', asNew, smallest);
  // Saved apart from `ids`, so the deletions leave it alone and it can still be read further down.
  const id = await page.save(large);
  const opened = await page.openBill(id);
  await report('a bill of 50 lines changed', asNew, () => page.save(opened));
  await report('a bill of 50 lines deleted', asNew, () => books.write('DELETE', `invoice/${ids.pop()}`));
  const purchase = await page.openBill(await page.save(bought));
  let turn = 0;
  await report('a purchase with its batches corrected', asNew, () => {
    // A new turn gives batch numbers that no earlier run used: the third run names its first line
    // C3-0. Otherwise later runs would save the same batches again and correct nothing.
    turn += 1;
    const lines = purchase.lines.map((line, place) => ({
      ...line,
      batch_id: '',
      batch_number: `C${turn}-${place}`,
    }));
    return page.save({ ...purchase, lines });
  });
  const photos = {
    kind: 'bill',
    images: [{ media_type: 'image/jpeg', data: 'AAAA' }],
    key: 'a-photographed-bill',
  };
  await report('a photographed bill of 30 lines', asNew, () => books.write('POST', 'bill-reads', photos));

  const bare = database.prepare(
    'SELECT * FROM invoice_master bill JOIN invoice_items line ON line.invoice = bill.id WHERE bill.id = ?',
  );
  const lines = await typical(() => bare.all(id));
  await report('a bill read', lines, () => books.read(`invoice/${id}`));
  await report('a bill laid out for printing', lines, () => books.read(`invoice/print-view/${id}`));
  const bills = database.prepare('SELECT * FROM invoice_master WHERE date BETWEEN ? AND ?');
  // The same days as YEAR asks of the register, so both read the same span.
  const yearOfBills = await typical(() => bills.all('2025-04-01', DAY));
  await report('the register of the year, read', yearOfBills, () => books.read(`document-register?${YEAR}`));
  database.close();
} finally {
  rmSync(folder, { recursive: true });
}

/**
 * Repeats the whole list of lines, not a single line: a bill of one line gets `count` lines, a
 * bill of two gets twice as many. The repeated lines are the same objects, so changing one in
 * place would change its copies.
 */
function withLines(bill: TypedBill, count: number): TypedBill {
  return { ...bill, lines: Array.from({ length: count }, () => bill.lines).flat() };
}

async function report(name: string, bound: number, work: () => unknown): Promise<void> {
  print(name, await typical(work), bound);
}

/**
 * Awaits each run before the next starts, so requests don't overlap and a span lasts until the
 * answer is there. Work that throws ends the bench.
 */
async function typical(work: () => unknown): Promise<number> {
  const spans: number[] = [];
  for (let count = 0; count < TIMES; count += 1) {
    const start = performance.now();
    await work();
    spans.push(performance.now() - start);
  }
  // With 25 runs the index is floor(12.5) = 12, the middle of the sorted spans, so a few slow runs
  // don't move the result.
  return spans.sort((a, b) => a - b)[Math.floor(TIMES / 2)] ?? 0;
}
