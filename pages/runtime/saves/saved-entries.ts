import type { ForwardedSave } from '@zarvo/native-contract/bridge';
import { capitalised, counted } from '@zarvo/values/format';

// Sentences about saves that went through the main device.

export type SavedKind = ForwardedSave['kind'];

/** What a message says of one saved document. */
export interface SavedEntry {
  /** The kind of document, such as "sale bill". */
  word: string;
  number: string;
  party: string;
  amount: string;
}

export function savedEntriesSummary(who: string, entries: readonly SavedEntry[], kind: SavedKind): string {
  const [first, ...others] = entries;
  if (!first) return `${who} saved a ${kind === 'invoice' ? 'bill' : kind}`;
  const { word, number, party, amount } = first;
  if (!others.length) return joined([spaced([who, 'saved', word, number]), party, amount]);

  const numbers = entries.map(entry => entry.number).filter(Boolean);
  const isOneParty = others.every(entry => entry.party === party);
  return joined([
    spaced([who, 'saved', counted(entries.length, word), numbers.join(', ')]),
    isOneParty ? party : '',
  ]);
}

/**
 * Says that an entry was saved after all; `count` is how many documents the save has made, `number` the first one's.
 */
export function lateSavedMessage(noun: string, number: string, count = 1): string {
  return `${savedAs(noun, number, count)}; the main device answered late.`;
}

/** Says that the books lack what was typed after the save key: it isn't lost without a word. */
export function outdatedSavedMessage(noun: string, number: string, count = 1): string {
  return `${savedAs(noun, number, count)} as first sent. What you typed after that is not saved: open it to change it.`;
}

function savedAs(noun: string, number: string, count: number): string {
  if (count > 1 && !number) return `${counted(count, noun)} were saved`;
  const first = spaced([capitalised(noun), number]);
  return count > 1 ? `${first} and ${count - 1} more were saved` : `${first} was saved`;
}

function spaced(parts: readonly string[]): string {
  return parts.filter(Boolean).join(' ');
}

function joined(parts: readonly string[]): string {
  return parts.filter(Boolean).join(' · ');
}
