/*
 * Reads ids out of an answer of unknown shape, and words a label for whoever saved. What is not a
 * non-empty text is dropped without an error.
 */
import { isRecord } from '@zarvo/values/record';
import type { ForwardedSave } from './bridge';

/** The ids that the books' answer to a save names. */
export function savedDocumentIds(kind: ForwardedSave['kind'], answer: unknown): string[] {
  if (!isRecord(answer)) return [];
  const { data, invoiceID } = answer;
  if (kind !== 'invoice') return texts(data);
  // Ids inside `data` come before the one beside it; an id named in both places stays twice.
  const inData = isRecord(data) ? [...texts(data.invoiceID), ...texts(data.invoiceIDs)] : [];
  return [...inData, ...texts(invoiceID)];
}

/** Who saved, and at which device. */
export function actorLabel({ name, email, device }: ForwardedSave['actor']): string {
  const who = name.trim() || email.trim() || 'Someone';
  return device.trim() ? `${who} on ${device.trim()}` : who;
}

function texts(value: unknown): string[] {
  const list: unknown[] = Array.isArray(value) ? value : [value];
  return list.filter(entry => typeof entry === 'string').filter(entry => entry !== '');
}
