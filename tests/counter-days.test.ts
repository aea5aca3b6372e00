import type { DocumentBooks } from '@zarvo/native-contract/books/document-books/document-books';
import type { StockItem } from '@zarvo/native-contract/books/items/items';
import { NEW_QUICK_BILL } from '@zarvo/native-contract/books/quick-bill/quick-bill';
import { expect, onTestFailed, test } from 'vitest';
import { Random } from '../engine/src/sample/random';
import { Clerk } from './counter/clerk';
import { drawEntry, drawReceipts } from './counter/entries';
import { INTERRUPTIONS } from './counter/interruptions';
import {
  bookedCashOfJournals,
  bookedTill,
  EXPENSES,
  meantCashOfJournals,
  meantTill,
  TILLS,
} from './counter/meant-books';
import { openPages } from './open-pages';
import { Shop } from './shop';

const DAYS = 3;
/** Each day's. More of them find rarer moments: `ZARVO_ROUNDS=60`. */
const ENTRIES = Number(process.env.ZARVO_ROUNDS ?? 2);
/** Chooses the entries and what interrupts them. This one has a pile, a correction, a midnight and a held entry. */
const SEED = Number(process.env.ZARVO_SEED ?? 6);
/** Each tenth entry is interrupted, and one of a shorter day. */
const INTERRUPTED_EACH = Math.min(ENTRIES, 10);
const HOLD = 'held for later';

test('days at a busy counter are in the books as they were meant, whatever interrupts the entries', async () => {
  const deeds: string[] = [];
  onTestFailed(() => console.error([`ZARVO_SEED=${SEED}`, ...deeds].join('\n')));
  const clerk = await openCounter(new Random(SEED), deed => deeds.push(deed));
  for (let day = 1; day <= DAYS; day += 1) {
    const interrupted = clerk.random.between(1, INTERRUPTED_EACH);
    for (let number = 1; number <= ENTRIES; number += 1) {
      await typeEntry(clerk, (number - interrupted) % INTERRUPTED_EACH === 0);
    }
    await countTills(clerk);
    await clerk.passNight();
  }
  await clerk.finishHeld();
}, 3_600_000);

async function openCounter(random: Random, note: (deed: string) => void): Promise<Clerk> {
  const shop = await Shop.open();
  await shop.addAccount('Sita Devi', 'Customer');
  await shop.addAccount('Rama Rao', 'Customer');
  await shop.addAccount('Coastal Agro', 'Supplier');
  for (const name of EXPENSES) await shop.addAccount(name, 'Expense');
  await shop.addAccount('Petty Cash', 'Cash');
  await setUpSales(shop);
  return Clerk.atWork(shop, await openPages(shop.engine), random, note);
}

/** Lets the shop's book be used for multi-book sales, and for quick bills of its item. */
async function setUpSales(shop: Shop): Promise<void> {
  const { data }: { data: DocumentBooks } = await shop.read('document-books');
  const [book] = data.series.filter(({ series }) => series === 'P-');
  if (!book) throw new Error('The shop has no book of sales.');
  const items: StockItem[] = await shop.read('items');
  await shop.write(`document-series/${book.id}`, { ...book, multi_key: 'ALL' }, 'PUT');
  const sold = items.filter(({ sku }) => sku === 'NG1').map(({ id }) => id);
  await shop.write('quick-bill', { ...NEW_QUICK_BILL, items: sold, book: book.id }, 'PUT');
}

async function typeEntry(clerk: Clerk, isInterrupted: boolean): Promise<void> {
  const { random, note } = clerk;
  if (clerk.held.length && random.chance(0.3)) await clerk.finishHeld();
  if (!isInterrupted && random.chance(0.1)) return typePile(clerk);
  let entry = drawEntry(random);
  while (isInterrupted && entry.parts.length < 2) entry = drawEntry(random);
  const { name, parts } = entry;
  note(`${clerk.workingDate} ${name}: ${JSON.stringify(parts)}`);
  await clerk.begin(entry);
  const before = isInterrupted ? parts.slice(0, random.between(1, parts.length - 1)) : [];
  const rest = parts.slice(before.length);
  for (const { keys } of before) await clerk.type(keys);
  const last = before.at(-1);
  if (last) {
    const how = random.pick([...Object.keys(INTERRUPTIONS), ...(clerk.held.length ? [] : [HOLD])]);
    const { leadsTo: at } = last;
    await clerk.typed(last);
    note(`  ${how} at ${at}`);
    if (how === HOLD) return clerk.hold(entry, rest, at);
    await INTERRUPTIONS[how]?.(clerk);
    await clerk.typist.arrivesAt(at);
  }
  await clerk.finish(entry, rest);
}

async function typePile(clerk: Clerk): Promise<void> {
  const sheets = Array.from({ length: clerk.random.between(2, 4) }, () => drawReceipts(clerk.random));
  clerk.note(
    `${clerk.workingDate} pile of the day before: ${JSON.stringify(sheets.map(({ parts }) => parts))}`,
  );
  await clerk.finishPile(sheets);
}

async function countTills(clerk: Clerk): Promise<void> {
  const { shop, meant } = clerk;
  for (const till of TILLS) {
    await clerk.countDrawer(till);
    expect(await bookedTill(shop, till), till).toEqual(meantTill(meant, till));
  }
  const cash = meantCashOfJournals(meant);
  expect(await bookedCashOfJournals(shop)).toEqual({ cashBook: cash, dayBook: cash });
}
