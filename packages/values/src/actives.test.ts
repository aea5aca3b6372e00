/*
 * Checks how ingredients are taken out of technical names and lists.
 */
import { expect, test } from 'vitest';
import { joinActives, parseActives, splitTechnicalName } from './actives';

// "17.8 SL" loses its last word twice, but a sole word stays, as "EC" shows. A comma splits only
// before a space, which keeps "2,4-D" whole.
test.each([
  ['Chlorpyrifos 50% + Cypermethrin 5% EC', 'CHLORPYRIFOS + CYPERMETHRIN'],
  ['IMIDACLOPRID 17.8 SL', 'IMIDACLOPRID'],
  ['Mancozeb 75 WP & mancozeb', 'MANCOZEB'],
  ['METALAXYL 8 % WP and MANCOZEB', 'METALAXYL + MANCOZEB'],
  ['NPK 19:19:19', 'NPK'],
  ['EC', 'EC'],
  ['LAMBDA - CYHALOTHRIN 5 EC', 'LAMBDA-CYHALOTHRIN'],
  ['(NEEM OIL)', 'NEEM OIL'],
  ['2,4-D AMINE SALT, WATER', '2,4-D AMINE SALT + WATER'],
  ['', ''],
])('%s states %s', (name, ingredients) => {
  expect(joinActives(parseActives(name))).toBe(ingredients);
});

test('listed ingredients keep the form written first', () => {
  expect(splitTechnicalName('neem oil + Neem-Oil + + karanj')).toEqual(['NEEM OIL', 'KARANJ']);
});
