/*
 * Types names key by key into `typeOn` on a made-up clock and checks which choice results. The
 * `typed` helper starts from a standing value, feeds each key the name that the last one returned,
 * and steps back through `before` for a Backspace. Most cases run at a quick and a slow pace,
 * since the pause between keys must not change what a name means. The last two tests carry on from
 * a finished name to see when a new one begins.
 */
import { expect, test } from 'vitest';
import { nothingTyped, type TypedName, takesBlank, typeOn } from './typed-name';

const QUICK_MS = 50;
const SLOW_MS = 2_000;

const LISTS = {
  purchases: [
    'Seeds purchase',
    'Seeds purchase return',
    'Fertilizers purchase',
    'Fertilizers purchase return',
  ],
  sales: ['Pesticides sale', 'Pesticides sales return', 'Seeds sale', 'Fertilizers sale'],
  categories: ['* All', 'Seeds', 'Pesticides', 'Bio pesticides', 'Fertilizers'],
  godowns: ['A', 'A1', 'Main godown', 'Main road', 'Shop'],
  accounts: ['Canara Bank', 'Cash', 'Cash 2', 'State Bank of India'],
  rates: ['0', '0.1', '0.25', '1', '1.5', '5', '18'],
  packings: ['1KG', '50KG', '50ML', '500ML'],
};

/** Types as into a closed select: "<" is Backspace. */
function typed(names: readonly string[], keys: string, pauseMs: number, standing = ''): TypedName {
  // Value and label are the same here, so a test can compare the resulting `value` with the name
  // itself.
  const choices = names.map(name => ({ value: name, label: name }));
  let name = nothingTyped(standing);
  for (const [place, key] of [...keys].entries()) {
    const now = place * pauseMs;
    // With nothing to take back the name stays as it is; the key still uses up its place on the
    // clock.
    if (key === '<') name = name.before ?? name;
    else {
      // At a closed select, a blank that `takesBlank` refuses opens the list instead of being
      // typed, so a name of several words could not be finished there.
      if (key === ' ') expect(takesBlank(name, now, choices)).toBe(true);
      name = typeOn(name, key, now, choices);
    }
  }
  return name;
}

test.each(Object.entries(LISTS))('each of the %s is chosen by its name, however slowly typed', (_, names) => {
  for (const name of names) {
    for (const pause of [QUICK_MS, SLOW_MS]) {
      for (const standing of ['', ...names]) expect(typed(names, name, pause, standing).value).toBe(name);
    }
  }
});

const { purchases, sales, categories } = LISTS;
const books = ['C- · Pesticides sale', 'S- · Seeds sale', 'CP- · Pesticides sale on credit'];

// In `sales` two names begin with "p", so "pp" goes to the second and "ppp" comes round to the
// first.
test.each<[keys: string, names: readonly string[], chosen: string]>([
  ['seeds', purchases, 'Seeds purchase'],
  ['pest', sales, 'Pesticides sale'],
  ['pesy<ticides sales r', sales, 'Pesticides sales return'],
  // A letter that was struck twice leads to the next choice, and begins the name all the same.
  ['ppes', sales, 'Pesticides sale'],
  ['pp<esticides sales r', sales, 'Pesticides sales return'],
  ['p', sales, 'Pesticides sale'],
  ['pp', sales, 'Pesticides sales return'],
  ['ppp', sales, 'Pesticides sale'],
  ['s<', sales, ''],
  // A book is called by its series or by its type.
  ['cp', books, 'CP- · Pesticides sale on credit'],
  ['c- pest', books, 'C- · Pesticides sale'],
  ['seeds sale', books, 'S- · Seeds sale'],
  ['pesticides sale o', books, 'CP- · Pesticides sale on credit'],
])('"%s" means the same at any pace', (keys, names, chosen) => {
  for (const pause of [QUICK_MS, SLOW_MS]) expect(typed(names, keys, pause)).toMatchObject({ value: chosen });
});

test.each([QUICK_MS, SLOW_MS])(
  'a name that nothing has leaves what stood there before it, at %i ms',
  pause => {
    for (const standing of ['', 'Seeds purchase']) {
      expect(typed(purchases, 'fert return', QUICK_MS, standing)).toMatchObject({
        isMissing: true,
        text: 'fert return',
        value: standing,
      });
      // “bi” still begins “Bio pesticides”; the “n” fits nothing, and the standing value must come
      // back.
      expect(typed(categories, 'bin', pause, standing)).toMatchObject({ isMissing: true, value: standing });
    }
  },
);

test('after a rest another name begins, and takes the place of the one before', () => {
  const choices = categories.map(name => ({ value: name, label: name }));
  const seeds = typed(categories, 'seeds', QUICK_MS);
  // The last letter of "seeds" fell at 200 ms: a "p" at 2000 begins anew, while one at 250 makes
  // "seedsp", which no category has.
  expect(typeOn(seeds, 'p', SLOW_MS, choices).value).toBe('Pesticides');
  expect(typeOn(seeds, 'p', 5 * QUICK_MS, choices).isMissing).toBe(true);
});

test('another name begins after a rest, also where its first letters could belong to the one before', () => {
  const names = [...purchases, ...sales];
  const choices = names.map(name => ({ value: name, label: name }));
  let name = typed(names, 'seeds', QUICK_MS);
  for (const [place, key] of [...'pesticides s'].entries()) {
    name = typeOn(name, key, SLOW_MS + place * QUICK_MS, choices);
  }
  expect(name).toMatchObject({ text: 'pesticides s', value: 'Pesticides sale' });
});
