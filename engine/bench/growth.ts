/*
 * Times a set of engine reads on sample books of a year and on larger ones, and prints one line
 * for each read. Both databases are made in a temporary folder and reopened read-only with a hook
 * that collects the SQL they run. A read is first answered once in each, to compare the sizes of
 * the answers and catch its statements, then timed in alternating rounds. Its line tells whether
 * the time outgrew the answer, and which growing tables its query plans scan from end to end.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { type BooksDatabase, openWritable, tuples, value, values } from '@zarvo/service/database';
import { routeFinder } from '@zarvo/service/routes';
import Database from 'better-sqlite3';
import { AREAS } from '../src/areas';
import { OFFLINE } from '../src/outside/online';
import { FULL_YEAR, makeSampleBooks } from '../src/sample/sample-books';
import { Change } from '../src/writing/change';
import { Unlocks } from '../src/writing/unlocks';
import { httpRequest } from '../testing/http-request';
import { placeEverything } from '../testing/place-everything';

// What a shop waits for between two keys and after each save, in a year and in one with three times as many documents.
// Both are read in turns, so that a busy computer holds up both: the ratio stays.

const TIMES = 3;
const ROUNDS = 9;
/** Growth that a measurement may show by itself. */
const TOLERANCE = 1.5;
/**
 * A read that takes no longer than this in the larger year isn't marked, since a ratio of such
 * short spans is mostly noise.
 */
const SHORTEST_MS = 0.5;

const findRead = routeFinder(AREAS.flatMap(area => area.reads ?? []));
const folder = mkdtempSync(join(tmpdir(), 'zarvo-bench-'));
try {
  console.log('Making the books of two years…\n');
  // These four counts shrink, and whatever else FULL_YEAR holds goes into the smaller year
  // unchanged.
  const { bills, vouchers, goodsEntries, adjustments } = FULL_YEAR;
  const part = { ...FULL_YEAR, ...thirds({ bills, vouchers, goodsEntries, adjustments }) };
  const [year, larger] = [openYear('year.db', part), openYear('larger.db', FULL_YEAR)];
  console.log(
    `${''.padEnd(38)}${'a year'.padStart(11)}${`${TIMES} times`.padStart(11)}  longer   its answer`,
  );
  const grown = grownTables(year.database, larger.database);
  // Awaited one after another, so that no two reads compete while they are timed.
  for (const name of Object.keys(addresses(year.database))) await compare(name, year, larger, grown);
} finally {
  rmSync(folder, { recursive: true });
}

/**
 * Rounds to whole documents: a count of 1000 becomes 333.
 */
function thirds<Counts extends Record<string, number>>(counts: Counts): Counts {
  return Object.fromEntries(
    Object.entries(counts).map(([name, count]) => [name, Math.round(count / TIMES)]),
  ) as Counts;
}

interface Year {
  database: BooksDatabase;
  /** Every statement that the database has run since it was last emptied. */
  statements: Set<string>;
}

function openYear(name: string, size: typeof FULL_YEAR): Year {
  const file = join(folder, name);
  makeSampleBooks(file, size);
  const books = openWritable(file);
  // Placing writes to the books, so it must be done and closed before the read-only connection
  // opens below.
  placeEverything(new Change(books));
  books.close();
  const statements = new Set<string>();
  // The driver calls this with the text of a statement as it runs. The set keeps a repeated text
  // once.
  const verbose = (sql?: unknown) => statements.add(String(sql));
  return { database: new Database(file, { readonly: true, verbose }), statements };
}

/**
 * Looks the ids up in the given database, so that an address fits those books. These lookups run
 * through the hook of openYear, too.
 */
function addresses(database: BooksDatabase): Record<string, string> {
  const found = (sql: string) => value<string>(database, sql) ?? '';
  const item = found("SELECT id FROM stock WHERE entry_type = 'ITEM' ORDER BY rowid LIMIT 1");
  const party = found(
    `SELECT party_account FROM invoice_master WHERE party_account IS NOT NULL
     GROUP BY party_account ORDER BY count(*) DESC LIMIT 1`,
  );
  const bill = found("SELECT id FROM invoice_master WHERE invoice_type = 'SIN' ORDER BY entry DESC LIMIT 1");
  const day = 'start_date=2025-11-12&end_date=2025-11-12';
  return {
    'accounts, as sent': 'accounts',
    'items, as sent': 'items',
    'one account': `accounts/${party}`,
    'what a customer may return': `return-bill-lines?type=SR&account=${party}`,
    'what an item was sold for': `items/${item}/price-history?kind=sale&account=${party}`,
    'the same for a typed name': `items/${item}/price-history?kind=sale&name=Ramesh`,
    'stock in the godowns': 'stock-pools/godown-stock',
    'goods in and out of an item': `inventory-movements?product=${item}`,
    'bill books': 'document-books',
    'first steps': 'onboarding',
    'a bill': `invoice/${bill}`,
    'a bill laid out for printing': `invoice/print-view/${bill}`,
    'register of a day': `document-register?${day}`,
    'vouchers of a day': `voucher-register?${day}`,
    'trial balance': 'financial-reports/trial-balance?start_date=2025-04-01&end_date=2026-03-31',
    'trial balance of a day': `financial-reports/trial-balance?${day}`,
    'cash book of a day': `financial-reports/cash-book?${day}`,
    'stock of a day': `stock-reports/extended?variant=statement&${day}`,
  };
}

async function compare(name: string, year: Year, larger: Year, grown: ReadonlySet<string>): Promise<void> {
  const [first, second] = [await readsOf(year, name), await readsOf(larger, name)];
  // Finding the address has run statements of its own. Unless they go first, their tables would
  // count as read by this answer.
  larger.statements.clear();
  const bytes = (await second()) / (await first());
  // The set is copied before the walk, because explaining a statement runs on the same connection
  // and adds to the set meanwhile.
  const read = [...larger.statements].flatMap(sql => scannedTables(larger.database, sql));
  const spans: [number[], number[]] = [[], []];
  for (let round = 0; round < ROUNDS; round += 1) {
    for (const [place, work] of [first, second].entries()) {
      const start = performance.now();
      await work();
      spans[place]?.push(performance.now() - start);
    }
  }
  // The quickest of all spans counts, since nothing else held it up.
  const [shorter, longer] = [Math.min(...spans[0]), Math.min(...spans[1])];
  const ratio = longer / shorter;
  // Time may grow along with the answer: if that is 3 times as long, the ratio must pass 4.5. If
  // it is as long as before, or shorter, 1.5 is the limit.
  const isGrowing = ratio > TOLERANCE * Math.max(1, bytes) && longer > SHORTEST_MS;
  const whole = [...new Set(read)].filter(table => grown.has(table));
  const ms = (span: number) => `${span.toFixed(1)} ms`.padStart(11);
  console.log(
    `${name.padEnd(38)}${ms(shorter)}${ms(longer)}${ratio.toFixed(2).padStart(8)}${bytes.toFixed(2).padStart(13)}` +
      `${isGrowing ? '  GROWS' : ''}${whole.length ? `  reads all of ${whole.join(', ')}` : ''}`,
  );
}

/** Prepares a read by its name. Each call of it answers how many bytes it sent. */
async function readsOf({ database }: Year, name: string): Promise<() => Promise<number>> {
  const request = httpRequest('GET', `/api/zarvo/${addresses(database)[name]}`);
  const { route, parameters } = findRead('GET', request.url);
  const context = { database, now: new Date(), unlocks: new Unlocks(), online: OFFLINE };
  return async () => (await route.answer(request, parameters, context)).body.byteLength;
}

/** Tables with more rows in the larger year. */
function grownTables(year: BooksDatabase, larger: BooksDatabase): Set<string> {
  const tables = values<string>(year, "SELECT name FROM sqlite_master WHERE type = 'table'");
  const rows = (database: BooksDatabase, table: string) =>
    value<number>(database, `SELECT count(*) FROM "${table}"`) ?? 0;
  // A table of 100 rows counts once the larger year holds more than 150. One that is empty in the
  // smaller year counts from its first row.
  return new Set(tables.filter(table => rows(larger, table) > TOLERANCE * rows(year, table)));
}

/** The tables that a statement reads from one end to the other. The plan names them as the statement does. */
function scannedTables(database: BooksDatabase, sql: string): string[] {
  if (!/^\s*(SELECT|WITH)\b/i.test(sql)) return [];
  const plan = tuples<[number, number, number, detail: string]>(database, `EXPLAIN QUERY PLAN ${sql}`);
  // For `FROM invoice_items line` the plan says `SCAN line`. The pattern takes the word before
  // that name, past an optional AS, and both `invoice_items` and `line` are answered. The
  // lookahead passes over columns such as `line.id`. Words that name no table, such as the FROM
  // before a table without an alias, drop out in compare, which keeps the names of grown tables.
  return plan.flatMap(([, , , detail]) => {
    const name = /^SCAN (\w+)/.exec(detail)?.[1];
    return name
      ? (new RegExp(`(\\w+)\\s+(?:AS\\s+)?${name}\\b(?!\\.)`, 'i').exec(sql)?.slice(1) ?? []).concat(name)
      : [];
  });
}
