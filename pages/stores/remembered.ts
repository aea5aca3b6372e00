import { readJson } from '@zarvo/values/read-json';
import { isRecord } from '@zarvo/values/record';
import { readStoredText, writeStoredText } from '~/runtime/stored-text';

// What this device remembers of companies between two starts.

const LAST_STORE = 'zarvo.launcher.store';
const CREATED_STORE = 'zarvo.created-store';
const MOVE_TRIES = 'zarvo.move-tries';
const NAMED_COPIES = 'zarvo.named-copies';
const mainHereKey = (storeId: string) => `zarvo.main-here.${storeId}`;

/** The id of the company that was opened last; empty when there is none. */
export function rememberedLauncherStore(): string {
  return read(LAST_STORE);
}

export function rememberLauncherStore(storeId: string): void {
  write(LAST_STORE, storeId);
}

/** The epoch at which this device last opened the company's books as its main device. */
export function rememberedMainHereEpoch(storeId: string): number | null {
  const text = read(mainHereKey(storeId)).trim();
  return text && Number.isFinite(Number(text)) ? Number(text) : null;
}

export function rememberMainHereEpoch(storeId: string, epoch: number): void {
  write(mainHereKey(storeId), String(epoch));
}

export function forgetMainHereEpoch(storeId: string): void {
  write(mainHereKey(storeId), '');
}

/** Whether the user was told where this copy of replaced books lies. */
export function wasCopyNamed(path: string): boolean {
  return read(NAMED_COPIES).split('\n').includes(path);
}

export function rememberNamedCopy(path: string): void {
  write(NAMED_COPIES, [...read(NAMED_COPIES).split('\n').filter(Boolean), path].join('\n'));
}

export function isJustCreatedStore(storeId: string): boolean {
  return read(CREATED_STORE) === storeId;
}

export function rememberCreatedStore(storeId: string): void {
  write(CREATED_STORE, storeId);
}

export function forgetCreatedStore(): void {
  write(CREATED_STORE, '');
}

interface MoveTry {
  /** No automatic try starts before this time, in milliseconds since 1970. */
  next: number;
  failures: number;
}

/** The tries to take over moved books, by the id of the move; every tab and window shares them. */
export type MoveTries = Record<string, MoveTry>;

export function readMoveTries(): MoveTries {
  const entries = Object.entries(readJson(read(MOVE_TRIES)) ?? {});
  return Object.fromEntries(entries.filter((entry): entry is [string, MoveTry] => isMoveTry(entry[1])));
}

export function writeMoveTries(tries: MoveTries): void {
  write(MOVE_TRIES, JSON.stringify(tries));
}

function isMoveTry(value: unknown): value is MoveTry {
  return isRecord(value) && Number.isFinite(value.next) && Number.isFinite(value.failures);
}

function read(key: string): string {
  return readStoredText(key) ?? '';
}

function write(key: string, text: string): void {
  writeStoredText(key, text || null);
}
