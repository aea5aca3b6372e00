/*
 * Pins the exact sentences for saved entries, from none to several, and for saves confirmed late,
 * where a missing number or party must leave no stray space or separator.
 */
import { expect, test } from 'vitest';
import { lateSavedMessage, type SavedEntry, savedEntriesSummary } from './saved-entries';

const entry = (word: string, number: string, party: string): SavedEntry => ({
  word,
  number,
  party,
  amount: '₹5',
});

// The kind matters only when there are no entries; otherwise the entry's own word is used. With
// several entries the amounts are dropped, and the party stays only if all share it.
test.each([
  ['R saved a bill', [], 'invoice'],
  ['R saved a note', [], 'note'],
  ['R saved sale bill 12 · Rama · ₹5', [entry('sale bill', '12', 'Rama')], 'invoice'],
  ['R saved journal entry · ₹5', [entry('journal entry', '', '')], 'voucher'],
  [
    'R saved 2 journal entries 1, 2',
    [entry('journal entry', '1', ''), entry('journal entry', '2', '')],
    'voucher',
  ],
  [
    'R saved 2 sale bills 1, 2 · Rama',
    [entry('sale bill', '1', 'Rama'), entry('sale bill', '2', 'Rama')],
    'invoice',
  ],
  [
    'R saved 2 sale bills 1, 2',
    [entry('sale bill', '1', 'Rama'), entry('sale bill', '2', 'Sita')],
    'invoice',
  ],
] as const)('%s', (sentence, entries, kind) => {
  expect(savedEntriesSummary('R', entries, kind)).toBe(sentence);
});

test('what was saved late', () => {
  expect(lateSavedMessage('bill', '12')).toBe('Bill 12 was saved; the main device answered late.');
  expect(lateSavedMessage('voucher', '')).toBe('Voucher was saved; the main device answered late.');
  // Three documents with a first number leave 3 - 1 = 2 more; without a number the full count is
  // given.
  expect(lateSavedMessage('voucher', 'R-55', 3)).toContain('Voucher R-55 and 2 more were saved;');
  expect(lateSavedMessage('voucher', '', 3)).toContain('3 vouchers were saved;');
});
