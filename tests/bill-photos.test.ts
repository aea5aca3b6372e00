/*
 * Draws supplier bills, turns them into photos and has a shop's control service read them, then
 * compares the answer with the bill that was drawn. The bill is thus both the source of the
 * picture and the measure of the result. The reader must be installed before the first photo is
 * sent, and it comes from the built dist folder, which has to exist.
 */
import { createRequire } from 'node:module';
import { resolve } from 'node:path';
import type { PrintedBill } from '@zarvo/native-contract/control/bill-reads';
import { expect, test } from 'vitest';
import { call } from '../control/testing/client';
import { openShop, registerDevice } from '../control/testing/shop';
import { compareBill } from '../reader/testing/compare-bill';
import { drawBill } from '../reader/testing/draw-bill';
import { LAYOUTS, termsOf } from '../reader/testing/layouts';
import { photograph, type Taking } from '../reader/testing/photograph';
import { Random } from '../reader/testing/random';
import { makeSupplierBill } from '../reader/testing/supplier-bill';

/** Small bills on small photos, so that a busy computer is done with them soon. */
const longestSide = 1400;

/**
 * Also the number of lines that must come out right for each photo.
 */
const LINES = 6;

/**
 * The place in this list also chooses the layout and goes into the bill's random numbers and the
 * keys of the reads. The second photo is held almost upside down.
 */
const TAKINGS: Partial<Taking>[] = [
  { longestSide, turned: 5, tilt: [0.1, -0.08], shadow: 0.4, blur: 0.6, noise: 8, ink: 0.8 },
  { longestSide, turned: 183, tilt: [-0.05, 0.1], noise: 4 },
];

// On a fresh computer, what reads photos is installed first: 330 MB.
test('photographed bills are read to the paisa, however they were held', { timeout: 600_000 }, async () => {
  const shop = await openShop({ resources: resolve('dist') });
  const { headers, storeUrl } = await registerDevice(shop, shop.owner, 'Counter');
  const read = (photo: Uint8Array, key: string) => {
    const images = [{ media_type: 'image/jpeg', data: Buffer.from(photo).toString('base64') }];
    return call('POST', `${storeUrl}/bill-reads`, headers, { images, key });
  };
  await shop.installReader();
  // Resolved as if the built reader itself asked for it, so the photos are made with the sharp
  // that it finds from dist/reader.
  const sharp = createRequire(resolve('dist/reader/main.js'))('sharp');
  for (const [index, taking] of TAKINGS.entries()) {
    const layout = LAYOUTS[index] ?? LAYOUTS[0];
    if (!layout) throw new Error('There is no layout.');
    const bill = makeSupplierBill(new Random(index), LINES, termsOf(layout));
    const drawn = drawBill(bill, layout);
    // A drawing sent under the name of a JPEG must be refused with 503. The real photo follows
    // under a key of its own, which shows that the refusal doesn't hinder the next read.
    expect((await read(Buffer.from(drawn.svg), `no-photo-${index}`)).status).toBe(503);
    const { status, json } = await read(await photograph(sharp, drawn, taking), `first-read-${index}`);
    expect(status).toBe(200);
    const result: PrintedBill = json.result;
    expect(compareBill(result, bill)).toEqual({ right: LINES, unnoticed: [] });
    // The drawn bill counts in paise and the read one in rupees: a net of 118050 must come back as
    // 1180.5. An empty list of checks means that the reading found nothing to doubt.
    expect(result).toMatchObject({
      supplier_gstin: bill.supplier.gstin,
      invoice_number: bill.number,
      invoice_date: bill.date,
      totals: { net: bill.net / 100 },
      checks: [],
    });
  }
});
