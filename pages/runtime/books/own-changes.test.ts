import { expect, test } from 'vitest';
import { withOwnChanges } from './own-changes';

const seen = { phone: '1', opening: 38_824, kinds: ['seed'], licences: { seed: 'S1', urea: 'U1' } };

test.each([
  ['one field each', { phone: '2' }, { opening: 5000 }, { phone: '2', opening: 5000 }],
  ['the same field', { phone: '2' }, { phone: '3' }, { phone: '2' }],
  ['a field typed over and back', { phone: '1' }, { phone: '3' }, { phone: '3' }],
  ['a list that is only another copy', { kinds: ['seed'] }, { kinds: [] }, { kinds: [] }],
  [
    'two licences',
    { licences: { seed: 'S2', urea: 'U1' } },
    { licences: { seed: 'S1', urea: 'U3' } },
    { licences: { seed: 'S2', urea: 'U3' } },
  ],
])('two people change %s', (_, mine, theirs, together) => {
  expect(withOwnChanges({ ...seen, ...theirs }, { ...seen, ...mine }, seen)).toEqual({
    ...seen,
    ...together,
  });
});
