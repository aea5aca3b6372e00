/*
 * Acts as one shop towards the service until told to end, so that many of them make a load. After
 * a first lease renewal, four loops run side by side: authority and lease, backups, a second
 * computer's reads, and the main device's answers to those reads. The first three go through
 * `timed`, which measures them; the answers don't, but the reads depend on them. Calls go through
 * `ask`, which turns a refusal or a long silence into an error.
 */
import { createHash, randomBytes } from 'node:crypto';
import { setTimeout as pause } from 'node:timers/promises';
import { BACKUP_PAGE_BYTES } from '@zarvo/native-contract/backup-record';
import { DIGEST_BYTES } from '@zarvo/native-contract/control/backups';
import { exchange } from '@zarvo/service/http-client';
import type { Headers } from './client';
import type { MeasuredYear } from './measured-service';

// A shop as the service sees it: its main device keeps its lease, answers a second computer and backs up.

const BEAT_MS = 8_000;
const BACKUP_EVERY_MS = 30_000;
/** How many pages of the database one bill touches. */
const CHANGED_PAGES = 60;
/**
 * The 60 changed pages of a usual backup fit into one call; only a first, whole year may need
 * several.
 */
const UPLOAD_BYTES = 512 * BACKUP_PAGE_BYTES;
/** A device gives up a question after this time. */
const PATIENCE_MS = 25_000;

export type Work = 'Questions about authority and leases' | 'Reads of second computers' | 'Backups';

export interface PretendedShop extends MeasuredYear {
  url: string;
  headers: Headers;
}

/**
 * The year has to be a whole number of pages, more than 20 of them. `ended` stops the loops and
 * cuts their pauses short.
 */
export interface Play {
  year: Buffer;
  ended: AbortSignal;
  timed(work: Work, run: () => Promise<unknown>): Promise<void>;
}

/** Plays one shop. `phase` spreads the shops over the time, as their users would. */
export async function playShop(
  shop: PretendedShop,
  phase: number,
  { year, ended, timed }: Play,
): Promise<void> {
  // The second computer comes later: nobody answers it before the main device has its lease.
  await rest(phase * BEAT_MS, ended);
  // A failure here doesn't stop the shop: the loop below renews again.
  await renewLease(shop).catch(() => undefined);
  // Starts come `ms` apart, counted from the start of the work. With a beat of 8 s, work of 3 s is
  // followed by a rest of 5 s; work of 10 s by none. Rounds of one loop don't overlap.
  const every = async (ms: number, work: () => Promise<void>) => {
    // A phase of 0.25 delays the backups by 7.5 s and the beats by 2 s, each on top of the wait
    // before the first lease.
    await rest(phase * ms, ended);
    while (!ended.aborted) {
      const start = performance.now();
      await work();
      await rest(ms - (performance.now() - start), ended);
    }
  };
  await Promise.all([
    every(BEAT_MS, () =>
      timed('Questions about authority and leases', async () => {
        await ask(shop, 'GET', 'authority');
        await renewLease(shop);
      }),
    ),
    every(BACKUP_EVERY_MS, () => timed('Backups', () => sendChanges(shop, year))),
    every(BEAT_MS, () =>
      timed('Reads of second computers', () => ask(shop, 'GET', `live/${shop.ledger}/api/zarvo/places`)),
    ),
    answerReads(shop, ended),
  ]);
}

async function renewLease(shop: PretendedShop): Promise<void> {
  await ask(shop, 'POST', 'lease/renew', { epoch: 1 });
}

/**
 * Ends early, without an error, when the play is over, so a caller has to look at `ended` itself
 * afterwards.
 */
async function rest(ms: number, ended: AbortSignal): Promise<void> {
  await pause(Math.max(0, ms), null, { signal: ended }).catch(() => undefined);
}

/**
 * Asks for the next read to answer and hands back the id of the last one as `got`. No job, or a
 * failed question, simply leads to the next question with the same id.
 */
async function answerReads(shop: PretendedShop, ended: AbortSignal): Promise<void> {
  let got = '';
  while (!ended.aborted) {
    const path = `relay/${shop.ledger}?epoch=1&got=${got}`;
    const job = await ask(shop, 'GET', path, undefined, ended).catch(() => null);
    if (!job?.length) continue;
    got = JSON.parse(job.toString()).id;
    const answer = { status: 200, content_type: 'application/json', body: 'e30=' };
    await ask(shop, 'POST', `relay/${shop.ledger}/${got}?epoch=1`, answer, ended).catch(() => undefined);
  }
}

/** All shops have the same year, each with changes of its own. */
export async function sendChanges(shop: PretendedShop, year: Buffer, isFirst = false): Promise<void> {
  const pages = year.length / BACKUP_PAGE_BYTES;
  // The first pages stay, since they say what the file is.
  const places = Array.from(
    { length: isFirst ? 0 : CHANGED_PAGES },
    () => 20 + Math.floor(Math.random() * (pages - 20)),
  );
  // Copies, because the year and its list are shared by the shops and have to stay as they are.
  const file = Buffer.from(year);
  const list = Buffer.from(listOf(year));
  // Keyed by digest and kept in the order of insertion, so the digests asked about and the pages
  // sent go in the same order.
  const changed = new Map<string, Buffer>();
  for (const place of places) {
    const page = randomBytes(BACKUP_PAGE_BYTES);
    const digest = sha256(page);
    changed.set(digest.toString('hex'), page);
    // The page and its digest change at the same place in file and list; otherwise the list would
    // not describe the file that is registered.
    page.copy(file, place * BACKUP_PAGE_BYTES);
    digest.copy(list, place * DIGEST_BYTES);
  }
  const pagesPath = `ledgers/${shop.ledger}/pages`;
  const asked = isFirst ? list : Buffer.from([...changed.keys()].join(''), 'hex');
  // Asked as a device would, but the answer doesn't decide what is sent.
  await ask(shop, 'POST', `${pagesPath}/missing`, asked);
  const sent = isFirst ? file : Buffer.concat([...changed.values()]);
  // Cut at whole pages: 1200 of them go as 512, 512 and 176.
  for (let start = 0; start < sent.length; start += UPLOAD_BYTES) {
    await ask(shop, 'PUT', pagesPath, sent.subarray(start, start + UPLOAD_BYTES));
  }
  const query = new URLSearchParams({
    kind: 'auto',
    epoch: '1',
    captured_at: new Date().toISOString(),
    source_size: String(file.length),
    sha256: sha256(file).toString('hex'),
  });
  // Comes last, because the list refers to pages that the service has to hold by then.
  await ask(shop, 'POST', `ledgers/${shop.ledger}/backups?${query}`, list);
}

/**
 * Worked out once, for the first year given. Every later call gets that same list, so one process
 * can play with one year only.
 */
let yearList: Buffer | null = null;

function listOf(year: Buffer): Buffer {
  yearList ??= Buffer.concat(
    Array.from({ length: year.length / BACKUP_PAGE_BYTES }, (_, place) =>
      sha256(year.subarray(place * BACKUP_PAGE_BYTES, (place + 1) * BACKUP_PAGE_BYTES)),
    ),
  );
  return yearList;
}

async function ask(
  { url, headers }: PretendedShop,
  method: string,
  path: string,
  body?: object,
  ended?: AbortSignal,
): Promise<Buffer> {
  // Whichever comes first ends the call: the end of the play, if given, or the device's patience.
  const late = AbortSignal.timeout(PATIENCE_MS);
  const { status, bytes } = await exchange(`${url}/${path}`, {
    method,
    headers,
    signal: ended ? AbortSignal.any([ended, late]) : late,
    ...(body && { body: body instanceof Uint8Array ? body : JSON.stringify(body) }),
  });
  if (status < 300) return bytes;
  // The service's own words go into the error, so that a failed run tells why.
  throw new Error(`${method} ${path}: ${status} ${bytes}`);
}

function sha256(bytes: Uint8Array): Buffer {
  return createHash('sha256').update(bytes).digest();
}
