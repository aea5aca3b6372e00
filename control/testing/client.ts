import { createHash } from 'node:crypto';
import { readFile } from 'node:fs/promises';
import { BACKUP_PAGE_BYTES } from '@zarvo/native-contract/backup-record';
import { DIGEST_BYTES, PAGES_PER_CALL } from '@zarvo/native-contract/control/backups';

// The other side of the service, for its tests and its benchmark: what pages, devices and their engines send.

export type Headers = Record<string, string>;

/** One year of a store, as a device with these headers reaches it. */
export interface Device {
  storeUrl: string;
  ledger: string;
  headers: Headers;
}

export interface TrialBackup {
  kind: string;
  epoch: number;
  capturedAt: string;
}

/** Calls the service. A body of bytes goes as it is, any other one as JSON. */
export async function call(method: string, url: string, headers: Headers = {}, body?: object) {
  const content = body instanceof Uint8Array ? Buffer.from(body) : body && JSON.stringify(body);
  const answer = await fetch(url, { method, headers, ...(content && { body: content }) });
  const bytes = Buffer.from(await answer.arrayBuffer());
  const isJson = answer.headers.get('content-type')?.startsWith('application/json');
  return {
    status: answer.status,
    json: isJson && bytes.byteLength ? JSON.parse(bytes.toString()) : null,
    bytes,
    headers: answer.headers,
  };
}

export function pieces(bytes: Buffer, size: number): Buffer[] {
  return Array.from({ length: Math.ceil(bytes.length / size) }, (_, index) =>
    bytes.subarray(index * size, (index + 1) * size),
  );
}

/** Sends the pages that the service lacks; `list` is the page list to register then. */
export async function sendPages({ storeUrl, ledger, headers }: Device, file: Buffer) {
  const pagesUrl = `${storeUrl}/ledgers/${ledger}/pages`;
  const pages = pieces(file, BACKUP_PAGE_BYTES);
  const digests = pages.map(sha256);
  const list = Buffer.concat(digests);
  const missing = await call('POST', `${pagesUrl}/missing`, headers, list);
  const lacking = new Set(pieces(missing.bytes, DIGEST_BYTES).map(digest => digest.toString('hex')));
  const toSend = pages.filter((_, index) => lacking.delete(digests[index]?.toString('hex') ?? ''));
  for (const block of pieces(Buffer.concat(toSend), BACKUP_PAGE_BYTES * PAGES_PER_CALL)) {
    await call('PUT', pagesUrl, headers, block);
  }
  return { list, sentBytes: toSend.length * BACKUP_PAGE_BYTES };
}

export async function sendBackup(device: Device, path: string, backup: TrialBackup) {
  const file = await readFile(path);
  const { list, sentBytes } = await sendPages(device, file);
  return { ...(await registerBackup(device, file, list, backup)), sentBytes };
}

export function registerBackup(device: Device, file: Buffer, list: Buffer, backup: TrialBackup) {
  const query = new URLSearchParams({
    kind: backup.kind,
    epoch: String(backup.epoch),
    captured_at: backup.capturedAt,
    source_size: String(file.length),
    sha256: sha256(file).toString('hex'),
  });
  return call('POST', `${device.storeUrl}/ledgers/${device.ledger}/backups?${query}`, device.headers, list);
}

/** Fetches the whole file of a backup. */
export async function fetchBackup({ storeUrl, ledger, headers }: Device, backup: string): Promise<Buffer> {
  const list = await call('GET', `${storeUrl}/backups/${backup}/pages`, headers);
  const blocks: Buffer[] = [];
  for (const digests of pieces(list.bytes, DIGEST_BYTES * PAGES_PER_CALL)) {
    blocks.push((await call('POST', `${storeUrl}/ledgers/${ledger}/pages/read`, headers, digests)).bytes);
  }
  return Buffer.concat(blocks);
}

function sha256(bytes: Buffer): Buffer {
  return createHash('sha256').update(bytes).digest();
}
