/*
 * Reads photographed bills for a store, keeps the answers and takes the price from the wallet. A
 * request joins a read under way for the same store and key, or else gets the stored answer;
 * failing both, the wallet is checked and the reader asked. Charge and answer are written in one
 * step after the reader is done.
 */
import type { BillPhotos } from '@zarvo/native-contract/control/bill-reads';
import { row, run } from '@zarvo/service/database';
import { Refusal } from '@zarvo/service/refusal';
import { fromBase64 } from '@zarvo/values/base64';
import { formatMoney } from '@zarvo/values/format';
import { enterInWallet, storeBalance } from '../accounts/wallet';
import { type Control, type ControlRecords, inOneStep, timeText } from '../control';
import { newId } from '../secrets';
import { readStore } from '../stores';
import type { BillRead } from './bill-reader';

/** Answers stay so long. Whoever comes for one later has typed the bill long since. */
const ANSWERS_STAY_MS = 90 * 24 * 3_600_000;

/** Reads a bill for a store: one read and one charge for each key, however often it is asked. */
export function readBill(control: Control, store: string, photos: BillPhotos): Promise<BillRead> {
  const { underWay } = control.billReader;
  const place = `${store} ${photos.key}`;
  const found = underWay.get(place);
  if (found) return found;
  // Nothing is awaited between the lookup and `set`, so two requests can't both miss the entry. It
  // goes on failure too, which lets the same key be tried again.
  const reading = readOnce(control, store, photos).finally(() => underWay.delete(place));
  underWay.set(place, reading);
  return reading;
}

async function readOnce(control: Control, store: string, { images, key, qr }: BillPhotos): Promise<BillRead> {
  const kept = row<{ id: string; result: string }>(
    control.database,
    'SELECT id, result FROM bill_reads WHERE store = ? AND key = ?',
    store,
    key,
  );
  // Comes before the wallet check, so a repeated key is answered even with an empty wallet. That
  // holds for an answer with `retake` as well: new photos need a new key.
  if (kept) return { id: kept.id, result: JSON.parse(kept.result) };

  const { readPhotos, pricePaise } = control.billReader;
  refuseWithoutMoney(control, store, pricePaise);
  const photos = images.map(({ data }) => photoBytes(data));
  const { gstin: shopGstin } = readStore(control, store);
  const read = { id: newId(), result: await readPhotos(photos, { shopGstin, qr }) };
  inOneStep(control, () => {
    // Charging comes first: if it is refused, the error leaves before the row is inserted. With
    // 250 paise and two keys read at once, the second ends here with a 402.
    if (read.result.retake.length === 0) charge(control, store, pricePaise);
    run(
      control.database,
      'INSERT INTO bill_reads (store, key, id, at, result) VALUES (?, ?, ?, ?, ?)',
      store,
      key,
      read.id,
      timeText(control),
      JSON.stringify(read.result),
    );
  });
  return read;
}

function charge(control: ControlRecords, store: string, pricePaise: number): void {
  if (!pricePaise) return;
  // The wallet is asked again, since another bill may have been paid for meanwhile.
  refuseWithoutMoney(control, store, pricePaise);
  enterInWallet(control, store, { request: 'Bill read from photos', amount: pricePaise, credit: false });
}

function refuseWithoutMoney(control: ControlRecords, store: string, pricePaise: number): void {
  if (!pricePaise) return;
  const balance = storeBalance(control, store);
  if (balance >= pricePaise) return;
  throw new Refusal(
    402,
    `Reading a bill costs ${formatMoney(pricePaise / 100)}, and the company's wallet holds ${formatMoney(balance / 100)}. Add money to it, then read the bill again.`,
  );
}

export function forgetOldReads(control: ControlRecords): void {
  // A key whose row is gone counts as new, and is read and charged again.
  run(control.database, 'DELETE FROM bill_reads WHERE at < ?', timeText(control, -ANSWERS_STAY_MS));
}

function photoBytes(data: string): Uint8Array {
  try {
    return fromBase64(data);
  } catch {
    throw new Refusal(400, 'A photo arrived damaged. Read the bill again.');
  }
}
