import sharp from 'sharp';
import { readBill } from '../src/bill/read-bill';
import { loadTextReader, THREADS } from '../src/text/models';
import { openPicture } from '../src/text/open-picture';
import { readUpright } from '../src/text/upright';
import { compareBill } from '../testing/compare-bill';
import { drawBill } from '../testing/draw-bill';
import { LAYOUTS, type Layout, termsOf } from '../testing/layouts';
import { photograph, type Taking } from '../testing/photograph';
import { Random } from '../testing/random';
import { makeSupplierBill } from '../testing/supplier-bill';

// How long a page of 30 lines takes, beside what the models alone take of it, and how well bills of all layouts are
// read from photos that were taken in a hurry: ZARVO_BENCH_PHOTOS says how many, 12 unless it's set.

const PHOTOS = Number(process.env.ZARVO_BENCH_PHOTOS ?? 12);

const reader = await loadTextReader();
let modelsMs = 0;

async function read(layout: Layout, seed: number, lines: number, taking: Partial<Taking>) {
  const bill = makeSupplierBill(new Random(seed), lines, termsOf(layout));
  const photo = await photograph(sharp, drawBill(bill, layout), taking);
  modelsMs = 0;
  const start = performance.now();
  const pieces = await readUpright(
    {
      find: picture => timed(() => reader.find(picture)),
      read: (picture, rectangles) => timed(() => reader.read(picture, rectangles)),
    },
    await openPicture(photo),
  );
  const result = readBill([pieces], { shopGstin: bill.buyer.gstin });
  return { bill, result, ms: performance.now() - start };
}

async function timed<Result>(work: () => Promise<Result>): Promise<Result> {
  const start = performance.now();
  const result = await work();
  modelsMs += performance.now() - start;
  return result;
}

const [first] = LAYOUTS;
if (!first) throw new Error('There is no layout.');
await read(first, 1, 5, {});
const times: { ms: number; models: number }[] = [];
for (const seed of [1, 2, 3, 4, 5]) {
  const { ms } = await read(first, seed, 30, { turned: 3, blur: 0.5, noise: 4 });
  times.push({ ms, models: modelsMs });
}

const median = times.sort((a, b) => a.ms - b.ms)[2] ?? { ms: 0, models: 0 };
console.log(
  `A page of 30 lines: ${median.ms.toFixed(0)} ms on ${THREADS} threads (wanted: under 5000 ms; finding and recognising text: ${median.models.toFixed(0)} ms)`,
);

let [lines, right, unnoticed] = [0, 0, 0];
for (let seed = 0; seed < PHOTOS; seed++) {
  const random = new Random(seed + 1000);
  const layout = LAYOUTS[seed % LAYOUTS.length] ?? first;
  const { bill, result } = await read(layout, seed, random.whole(6, layout.pageWidth < 600 ? 12 : 30), {
    turned: random.of([0, 0, 0, 0, 90, 180]) + random.between(-8, 8),
    tilt: [random.between(-0.14, 0.14), random.between(-0.14, 0.14)],
    shadow: random.chance(0.5) ? random.between(0.2, 0.5) : 0,
    blur: random.between(0, 1.1),
    noise: random.between(2, 12),
    ink: random.between(0.6, 1),
    seed,
  });
  const found = compareBill(result, bill);
  lines += bill.lines.length;
  right += found.right;
  unnoticed += found.unnoticed.length;
  for (const text of found.unnoticed) console.log(`  photo ${seed}, ${layout.name}: ${text}`);
}
console.log(
  `${PHOTOS} photos taken in a hurry: ${right} of ${lines} lines right, ${unnoticed} wrong figures unnoticed (wanted: none)`,
);
