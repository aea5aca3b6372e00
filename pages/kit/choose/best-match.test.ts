import { expect, test } from 'vitest';
import { bestMatch } from './best-match';

const GROUPS = [
  { code: '', name: 'Stock groups' },
  { code: 'MOP', name: 'Muriate of Potash' },
  { code: 'NCU', name: 'Neem-coated Urea' },
  { code: 'UREA+', name: 'Urea Super' },
  { code: 'URE', name: 'Prilled' },
];

test.each([
  ['URE', 'Prilled'],
  ['urea', 'Urea Super'],
  ['coated', 'Neem-coated Urea'],
  ['xyz', 'Muriate of Potash'],
])('"%s" means %s', (typed, name) => {
  const place = bestMatch(GROUPS, typed, group => (group.code ? [group.code, group.name] : null));
  expect(GROUPS[place]?.name).toBe(name);
});
