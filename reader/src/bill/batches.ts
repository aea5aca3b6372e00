import type { ReadCharacter } from '../text/read-text';
import type { ReadItem } from './read-page';

// Between digits an O is read as 0, and between letters a 0 as O. What batches are made of tells them apart: most begin
// with letters and end with digits, and those of one maker have both in the same places.

/**
 * The recogniser leans to digits: `even` is how certain of the letter it is, for each certainty of the digit, where
 * both are as likely. `worth` is the power to which its certainty counts: little where it hardly sees a difference.
 */
const ALIKE = [
  { letter: 'O', digit: '0', even: 0.01, worth: 0.25 },
  { letter: 'I', digit: '1', even: 0.03, worth: 1 },
  { letter: 'S', digit: '5', even: 0.03, worth: 1 },
  { letter: 'B', digit: '8', even: 0.03, worth: 1 },
];
const LEAST_CERTAINTY = 1e-7;
/** How much rarer batches are with each change between letters and digits. */
const CHANGE = 0.3;
/** What an order of letters and digits counts that no other batch of the bill has; each that has it counts 1. */
const ALONE = 0.1;
/** From here on a batch stays as it was read, or becomes another one, without a word. */
const SURE_AS_READ = 0.65;
const SURE_OF_OTHER = 0.9;
/** Of a number such as 1001101, the likeliest. */
const MOST_READINGS = 64;

interface Reading {
  batch: string;
  /** Where it has letters and digits, however many digits it ends with. */
  order: string;
  /** Of all readings of the batch, up to 1. */
  share: number;
}

interface SettledBatch {
  batch: string;
  /** How it may be printed as well; empty where it's sure. */
  other_batch: string;
}

export function withSettledBatches(read: ReadItem[]): ReadItem[] {
  const items = countsLines(read.map(({ texts }) => texts.batch)) ? read.map(withoutBatch) : read;
  const settled = settleBatches(items.map(({ texts }) => texts.batchSigns));
  return items.map((item, index) =>
    item.texts.batchSigns.length ? { ...item, texts: { ...item.texts, ...settled[index] } } : item,
  );
}

/** A column that counts 1, 2, 3 … has the lines' numbers, whatever stands over it. */
function countsLines(batches: string[]): boolean {
  const printed = batches.flatMap((batch, index) => (batch ? [{ batch, number: String(index + 1) }] : []));
  const counting = printed.filter(({ batch, number }) => batch === number);
  return counting.length > 0 && counting.length * 2 > printed.length;
}

function withoutBatch(item: ReadItem): ReadItem {
  const unclear = item.texts.unclear.filter(part => part !== 'batch');
  return { ...item, texts: { ...item.texts, batch: '', batchSigns: [], unclear } };
}

/** Reads O and 0 and the other pairs in the batches of a bill so that they go with each other. */
function settleBatches(batches: ReadCharacter[][]): SettledBatch[] {
  const read = batches.map(readingsOf);
  const orders = sharesByOrder(read.flat());
  return read.map((readings, index) => {
    const own = sharesByOrder(readings);
    const judged = inShares(
      readings.map(reading => {
        const inOthers = (orders.get(reading.order) ?? 0) - (own.get(reading.order) ?? 0);
        return { ...reading, share: reading.share * (ALONE + inOthers) };
      }),
    );
    const [best, second] = judged.toSorted((a, b) => b.share - a.share);
    const batch = asCapitals(batches[index] ?? []);
    if (!best || !second) return { batch, other_batch: '' };
    const isAsRead = best.batch === batch;
    if (best.share >= (isAsRead ? SURE_AS_READ : SURE_OF_OTHER))
      return { batch: best.batch, other_batch: '' };
    return { batch, other_batch: isAsRead ? second.batch : best.batch };
  });
}

function readingsOf(signs: ReadCharacter[]): Reading[] {
  let readings = [{ batch: '', share: 1 }];
  for (const sign of signs) {
    const ways = waysToRead(sign);
    readings = readings
      .flatMap(({ batch, share }) => ways.map(way => ({ batch: batch + way.text, share: share * way.odds })))
      .sort((a, b) => b.share - a.share)
      .slice(0, MOST_READINGS);
  }
  return inShares(
    readings.map(({ batch, share }) => {
      const order = batch.replace(/[A-Z]/g, 'A').replace(/\d/g, '0');
      return { batch, order: order.replace(/0+$/, '0'), share: share * CHANGE ** changesIn(order) };
    }),
  );
}

/** Between letters and digits, on the way from the letters of a maker to a number. */
function changesIn(order: string): number {
  const changes = `A${order.replace(/\W/g, '')}0`.match(/A(?=0)|0(?=A)/g)?.length ?? 0;
  // A lone digit at the start is as rare: 0/1885 is O/1885.
  return /^0\W/.test(order) ? changes + 1 : changes;
}

function waysToRead(sign: ReadCharacter): { text: string; odds: number }[] {
  const text = asCapitals([sign]);
  const alike = ALIKE.find(({ letter, digit }) => text === letter || text === digit);
  if (!alike) return [{ text, odds: 1 }];
  const { letter, digit, even, worth } = alike;
  const surer = sign.certainty / Math.max(sign.twin, LEAST_CERTAINTY);
  const odds = ((text === letter ? surer : 1 / surer) / even) ** worth;
  return [
    { text: letter, odds },
    { text: digit, odds: 1 },
  ];
}

/** A small l is the capital I: batches have no small letters. */
function asCapitals(signs: ReadCharacter[]): string {
  return signs.map(({ text }) => (text === 'l' ? 'I' : text.toUpperCase())).join('');
}

function sharesByOrder(readings: Reading[]): Map<string, number> {
  const shares = new Map<string, number>();
  for (const { order, share } of readings) shares.set(order, (shares.get(order) ?? 0) + share);
  return shares;
}

function inShares(readings: Reading[]): Reading[] {
  const total = readings.reduce((sum, { share }) => sum + share, 0);
  return readings.map(reading => ({ ...reading, share: reading.share / total }));
}
