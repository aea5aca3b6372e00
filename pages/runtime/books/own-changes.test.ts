/*
 * Tests how a user's unsaved changes are combined with a record that somebody else has changed
 * meanwhile. Each case starts from `seen` and checks both the merged record and the list of the
 * other person's values that it replaces.
 */
import { expect, test } from 'vitest';
import { overruledFields, typeOn, withOwnChanges } from './own-changes';

const seen = { phone: '1', opening: 38_824, kinds: ['seed'], licences: { seed: 'S1', urea: 'U1' } };

test.each([
  ['one field each', { phone: '2' }, { opening: 5000 }, { phone: '2', opening: 5000 }, []],
  ['the same field', { phone: '2' }, { phone: '3' }, { phone: '2' }, [['phone', '3']]],
  ['the same field in the same way', { phone: '2' }, { phone: '2' }, { phone: '2' }, []],
  ['a field typed over and back', { phone: '1' }, { phone: '3' }, { phone: '3' }, []],
  ['a list that is only another copy', { kinds: ['seed'] }, { kinds: [] }, { kinds: [] }, []],
  [
    'licences',
    { licences: { seed: 'S2', urea: 'U2' } },
    { licences: { seed: 'S1', urea: 'U3' } },
    { licences: { seed: 'S2', urea: 'U2' } },
    [['licences.urea', 'U3']],
  ],
])('two people change %s', (_, mine, theirs, together, overruled) => {
  const [newest, typed] = [
    { ...seen, ...theirs },
    { ...seen, ...mine },
  ];
  expect(withOwnChanges(newest, typed, seen)).toEqual({ ...seen, ...together });
  expect(overruledFields(newest, typed, seen).map(({ field, theirs }) => [field, theirs])).toEqual(overruled);
});

test('who types on in a record that follows the books still overrules what somebody else has set there', () => {
  const newest = { ...seen, phone: '3', opening: 5000 };
  const before = { typed: { ...seen, phone: '2' }, seen };
  // Phone keeps '1' as its `seen` value, so their '3' still counts as overruled. Opening takes
  // 5000 from `newest`, so 7000 overrules nobody.
  const own = typeOn(before, newest, { opening: 7000 });
  expect(withOwnChanges(newest, own.typed, own.seen)).toEqual({ ...seen, phone: '2', opening: 7000 });
  expect(overruledFields(newest, own.typed, own.seen)).toEqual([{ field: 'phone', theirs: '3' }]);
  // The phone number that stood there at first was typed again, and is the user's own by now.
  const back = typeOn(before, newest, { phone: '1' });
  // Since '1' equals the old `seen` value, `typeOn` takes '3' as the new one, and '1' now differs
  // from it.
  expect(withOwnChanges(newest, back.typed, back.seen)).toMatchObject({ phone: '1', opening: 5000 });
});
