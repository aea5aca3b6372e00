import { expect, test } from 'vitest';
import {
  actorLabel,
  lateSavedMessage,
  type SavedEntry,
  savedDocumentIds,
  savedEntriesSummary,
} from './saved-entries';

const entry = (word: string, number: string, party: string): SavedEntry => ({
  word,
  number,
  party,
  amount: '₹5',
});

test.each([
  ['invoice', { data: { invoiceID: 'a', invoiceIDs: ['b', ''] }, invoiceID: 'c' }, ['a', 'b', 'c']],
  ['invoice', { data: 'a' }, []],
  ['voucher', { data: ['a', 'b'] }, ['a', 'b']],
  ['note', { data: 'a' }, ['a']],
  ['note', undefined, []],
] as const)('the ids in the answer to a saved %s', (kind, answer, ids) => {
  expect(savedDocumentIds(kind, answer)).toEqual(ids);
});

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

test('who saved, and what was saved late', () => {
  expect(actorLabel({ name: ' Lakshmi ', email: '', device: ' Counter ' })).toBe('Lakshmi on Counter');
  expect(actorLabel({ name: ' ', email: '', device: '' })).toBe('Someone');
  expect(lateSavedMessage('bill', '12')).toBe('Bill 12 was saved; the main device answered late.');
  expect(lateSavedMessage('voucher', '')).toBe('Voucher was saved; the main device answered late.');
  expect(lateSavedMessage('voucher', 'R-55', 3)).toContain('Voucher R-55 and 2 more were saved;');
  expect(lateSavedMessage('voucher', '', 3)).toContain('3 vouchers were saved;');
});
