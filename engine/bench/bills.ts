import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { sampleRead, sampleReadLine } from '@zarvo/bill-model/bill-read/sample-read';
import { openWritable } from '@zarvo/service/database';
import { AREAS } from '../src/areas';
import { OFFLINE } from '../src/online';
import { FULL_YEAR, makeSampleBooks } from '../src/sample/sample-books';
import { answeringBooks } from '../testing/answering-books';
import { BillPage, type TypedBill } from '../testing/bill-page';

// How long a shop with a full year of bills waits for the next one: each figure from the request to its answer.

const folder = mkdtempSync(join(tmpdir(), 'zarvo-bench-'));
const file = join(folder, 'data.db');
const TIMES = 25;
const DAY = '2026-03-31';
const YEAR = 'start_date=2025-04-01&end_date=2026-03-31';

try {
  console.log('Making the books of a large shop…\n');
  const { masters, random } = makeSampleBooks(file, FULL_YEAR);
  const database = openWritable(file);
  const supplier = masters.suppliers.find(({ gstin }) => gstin)?.gstin ?? '';
  const photographed = sampleRead({
    supplier_gstin: supplier,
    lines: masters.items
      .slice(0, 30)
      .map(({ name }) => sampleReadLine({ description: name, printed_pack: '' })),
  });
  const online = { ...OFFLINE, readBill: async () => photographed };
  const books = answeringBooks(database, AREAS, new Date(), online);
  const page = new BillPage(books, masters, random);

  const small = await page.plainBill('SIN', DAY, 2);
  const large = withLines(small, 50);
  const ids: string[] = [];
  await report('a bill of one line saved', 10, () => page.save(small));
  await report('a bill of 50 lines saved', 20, async () => {
    ids.push(await page.save(large));
  });
  const id = await page.save(large);
  const opened = await page.openBill(id);
  await report('a bill of 50 lines changed', 40, () => page.save(opened));
  await report('a bill of 50 lines deleted', 40, () => books.write('DELETE', `invoice/${ids.pop()}`));

  const party = `account=${small.draft.party.account_id}`;
  const product = small.lines[0]?.product_id;
  await report('what a customer may return', 50, () => books.read(`return-bill-lines?type=SR&${party}`));
  await report('what an item was sold for', 50, () =>
    books.read(`items/${product}/price-history?kind=sale&${party}`),
  );
  await report('the stock in the godowns', 100, () => books.read('stock-pools/godown-stock'));
  await report('goods in and out of an item', 20, () => books.read(`inventory-movements?product=${product}`));
  await report('the register of the last day', 20, () =>
    books.read(`document-register?start_date=${DAY}&end_date=${DAY}`),
  );
  await report('the register of the year, read', 2000, () => books.read(`document-register?${YEAR}`));
  await report('a bill read', 5, () => books.read(`invoice/${id}`));
  const photos = {
    kind: 'bill',
    images: [{ media_type: 'image/jpeg', data: 'AAAA' }],
    key: 'a-photographed-bill',
  };
  await report('a photographed bill of 30 lines', 150, () => books.write('POST', 'bill-reads', photos));
  await report('a bill laid out for printing', 20, () => books.read(`invoice/print-view/${id}`));
  database.close();
} finally {
  rmSync(folder, { recursive: true });
}

function withLines(bill: TypedBill, count: number): TypedBill {
  return { ...bill, lines: Array.from({ length: count }, () => bill.lines).flat() };
}

async function report(name: string, limitMs: number, work: () => Promise<unknown>): Promise<void> {
  const spans: number[] = [];
  for (let count = 0; count < TIMES; count += 1) {
    const start = performance.now();
    await work();
    spans.push(performance.now() - start);
  }
  spans.sort((a, b) => a - b);
  const at = (share: number) => `${(spans[Math.floor((TIMES - 1) * share)] ?? 0).toFixed(1)} ms`.padStart(10);
  console.log(`${name.padEnd(36)}${at(0.5)}${at(0.95)}   wanted below ${limitMs} ms`);
}
