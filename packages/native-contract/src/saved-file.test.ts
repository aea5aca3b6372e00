/*
 * Holds `checkSavedFile` to its cleaning of names, its refusals and its size limit.
 */
import { expect, test } from 'vitest';
import { checkSavedFile, MAX_SAVED_FILE_BYTES } from './saved-file';

// In the last row 204 characters exceed the 150 allowed, so the stem keeps 150 - 3 - 1 = 146.
test.each([
  ['Ledger: April?.xlsx', 'Ledger April .xlsx'],
  ['  Day   book.CSV ', 'Day book.CSV'],
  ['../../etc/rules.json', '.. .. etc rules.json'],
  [`${'x'.repeat(200)}.csv`, `${'x'.repeat(146)}.csv`],
])('%s is saved as %s', (name, cleaned) => {
  expect(checkSavedFile({ name, data: 'AAAA' }).name).toBe(cleaned);
});

// The longest Base64 text allowed is ceil(16777216 / 3) * 4 = 22369624 characters; the last row
// has one group of four more.
test.each([
  [{ name: 5, data: 'AAAA' }, 'Invalid file'],
  [{ name: '.csv', data: 'AAAA' }, 'Only Excel, CSV and JSON files can be saved'],
  [{ name: 'setup.exe', data: 'AAAA' }, 'Only Excel, CSV and JSON files can be saved'],
  [{ name: 'constructor.constructor', data: 'AAAA' }, 'Only Excel, CSV and JSON files can be saved'],
  [{ name: 'a.csv', data: 'A!' }, 'The file is too large or damaged'],
  [{ name: 'a.csv', data: 'A'.repeat(22_369_628) }, 'The file is too large or damaged'],
])('%j is refused', (file, sentence) => {
  expect(() => checkSavedFile(file)).toThrow(sentence);
});

test('the largest file passes', () => {
  const data = Buffer.alloc(MAX_SAVED_FILE_BYTES).toString('base64');
  expect(checkSavedFile({ name: 'full.xlsx', data }).extension).toBe('xlsx');
});
