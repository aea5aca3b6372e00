/*
 * Turns the JSON in the page's runtime element into a descriptor, or null where its mode is
 * neither of the two known ones. Just the listed text fields are copied, so anything else the page
 * says is dropped.
 */
import { readJson } from '@zarvo/values/read-json';
import { isRecord } from '@zarvo/values/record';

const TEXT_FIELDS = [
  'storeId',
  'ledgerId',
  'backupId',
  'capturedAt',
  'businessName',
  'gstin',
  'fyStart',
  'fyEnd',
  'kind',
  'source',
] as const;

/** What the online edition's server writes into the page about the backup it shows. */
export type SnapshotDescriptor = { mode: 'online_launcher' | 'snapshot_readonly' } & Partial<
  Record<(typeof TEXT_FIELDS)[number], string>
>;

function parseSnapshotDescriptor(text: string): SnapshotDescriptor | null {
  const value = readJson(text);
  if (!isRecord(value)) return null;
  const { mode } = value;
  if (mode !== 'online_launcher' && mode !== 'snapshot_readonly') return null;

  const descriptor: SnapshotDescriptor = { mode };
  for (const field of TEXT_FIELDS) {
    const text = value[field];
    // Empty texts are left out, so that callers have only a missing field to deal with.
    if (typeof text === 'string' && text !== '') descriptor[field] = text;
  }
  return descriptor;
}

/**
 * Null equals no text, so the first read always parses. Later reads return the same object until
 * the element's text changes.
 */
let parsedText: string | null = null;
let parsed: SnapshotDescriptor | null = null;

export function readSnapshotDescriptor(): SnapshotDescriptor | null {
  const text = document.getElementById('zarvo-runtime')?.textContent ?? '';
  if (text !== parsedText) {
    parsedText = text;
    parsed = parseSnapshotDescriptor(text);
  }
  return parsed;
}
