/*
 * Tests bill reading over HTTP together with the wallet that pays for it, using a reader whose
 * answers the test gives by hand. The first two tests price a read at 250 paise, add money through
 * the `credit` command, send photos, wait until the reader has been asked and then settle that
 * read. What was charged is checked in the wallet's usage list, newest entry first.
 */
import { dirname } from 'node:path';
import type { PrintedBill } from '@zarvo/native-contract/control/bill-reads';
import { expect, test } from 'vitest';
import { call } from '../../testing/client';
import { command, openService, openShop, registerDevice, type Shop } from '../../testing/shop';

const KEY = 'AbCdEfGhIjKlMnOpQrStUv';
const PHOTO = { media_type: 'image/jpeg', data: Buffer.from('a photo').toString('base64') };

test('a key is read and charged once, however often and from however many tabs it is sent', async () => {
  const reads = readsByHand();
  const { shop, send, entries } = await openPayingShop(reads.readPhotos);

  const refused = await send();
  expect([refused.status, refused.json.message]).toEqual([402, expect.stringContaining('costs ₹2.50')]);
  expect(reads.asked).toHaveLength(0);
  addMoney(shop, '5');

  const both = [send(), send()];
  // The requests travel over HTTP, so the test waits until the reader is asked. An answer given
  // earlier would find nothing to settle, and both requests would hang.
  await expect.poll(() => reads.asked.length).toBe(1);
  reads.answer(printedBill('INV-7'));
  const [first, second] = await Promise.all(both);
  expect(first?.json).toMatchObject({ id: expect.any(String), result: { invoice_number: 'INV-7' } });
  expect(second?.json).toEqual(first?.json);

  // The answer outlives the service that gave it.
  const dataFolder = dirname(shop.control.database.name);
  await shop.close();
  // The second service opens the same data folder with a reader that throws, so an equal answer
  // can only come from the stored row.
  const later = await openService({ dataFolder, readPhotos: refuseToRead, billReadPaise: 250 });
  expect((await send(KEY, later.origin)).json).toEqual(first?.json);
  // The arrays must agree in length too, so a second charge would fail here: 500 paise less one
  // read of 250 leaves 250.
  expect(await entries(later.origin)).toMatchObject([
    { request: 'Bill read from photos', amount: 250, credit: false, balance: 250 },
    { request: 'Money added', amount: 500, credit: true, store: '' },
  ]);
});

test('photos to take again and failures cost nothing', async () => {
  const reads = readsByHand();
  const { shop, send, entries } = await openPayingShop(reads.readPhotos);
  addMoney(shop, '2.50');

  const blurred = send();
  await expect.poll(() => reads.asked.length).toBe(1);
  const retake = [{ photo: 1, problem: 'it is blurred', part: '' }];
  // An answer that asks for a photo again is stored but not charged, so the ₹2.50 is still there
  // for the next key.
  reads.answer({ ...printedBill(''), retake });
  expect((await blurred).json.result.retake).toEqual(retake);

  const failing = send('another-key');
  await expect.poll(() => reads.asked.length).toBe(2);
  reads.fail(new Error('The reader is gone.'));
  expect((await failing).status).toBe(500);

  // The shop sends the photos again, and the one read that the wallet can pay for hasn't been charged.
  const again = send('another-key');
  // The failed read stored nothing under its key, so the same key reaches the reader once more, as
  // its third call.
  await expect.poll(() => reads.asked.length).toBe(3);
  reads.answer(printedBill('INV-8'));
  expect((await again).json.result.invoice_number).toBe('INV-8');
  // The one charge took 250 of 250 paise, so a new key is refused before the reader is asked.
  expect((await send('a-third-key')).status).toBe(402);
  expect(await entries()).toMatchObject([{ amount: 250, balance: 0 }, { credit: true }]);
});

test('money is added to known accounts only, in rupees, and what was too much is taken back', async () => {
  const shop = await openShop();
  expect(addMoney(shop, '0').stderr).toContain('credit asha@shop.example 500');
  expect(addMoney(shop, '10', 'nobody@shop.example')).toMatchObject({
    status: 1,
    stderr: 'There is no account with this e-mail address.\n',
  });
  expect(addMoney(shop, '1200.50').stdout).toContain('The wallet holds ₹1,200.50.');
  expect(addMoney(shop, '-1000').stdout).toContain('₹1,000.00 taken back. The wallet holds ₹200.50.');
});

async function openPayingShop(readPhotos: () => Promise<PrintedBill>) {
  const shop = await openShop({ readPhotos, billReadPaise: 250 });
  const device = await registerDevice(shop, shop.owner, 'Counter');
  // Photos are sent with the device's remaining headers, without `authorization`; the usage list
  // is asked for with the owner's.
  const { authorization: _, ...credential } = device.headers;
  const path = `/api/control/stores/${shop.store}`;
  return {
    shop,
    send: (key = KEY, origin = shop.origin) =>
      call('POST', `${origin}${path}/bill-reads`, credential, { images: [PHOTO], key }),
    entries: async (origin = shop.origin) =>
      (await call('GET', `${origin}${path}/wallet/usage`, shop.owner)).json.items,
  };
}

/** A reader that answers when the test says so. */
function readsByHand() {
  const asked: { resolve(bill: PrintedBill): void; reject(error: Error): void }[] = [];
  return {
    asked,
    readPhotos: () => new Promise<PrintedBill>((resolve, reject) => asked.push({ resolve, reject })),
    // Settles the newest read only, so a test has to wait for its own request to arrive in `asked`
    // before it calls this or `fail`.
    answer: (bill: PrintedBill) => asked.at(-1)?.resolve(bill),
    fail: (error: Error) => asked.at(-1)?.reject(error),
  };
}

async function refuseToRead(): Promise<never> {
  throw new Error('Nothing is to be read here.');
}

function addMoney(shop: Pick<Shop, 'control'>, rupees: string, email = 'asha@shop.example') {
  return command(shop, ['credit', email, rupees]);
}

/**
 * A bill with nothing in `retake`, which is what makes a read cost money; tests that want a free
 * one override that field.
 */
function printedBill(invoice_number: string): PrintedBill {
  return {
    supplier_gstin: '',
    supplier_name: '',
    supplier_place: '',
    supplier_phone: '',
    supplier_address: '',
    supplier_pincode: '',
    invoice_number,
    invoice_date: '',
    buyer_gstin: '',
    lines: [],
    charges: [],
    totals: { taxable: 0, cgst: 0, sgst: 0, igst: 0, net: 0 },
    round_off: 0,
    checks: [],
    submissions: 1,
    retake: [],
    notes: '',
  };
}
