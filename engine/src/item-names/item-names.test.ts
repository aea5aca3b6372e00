/*
 * Tests the lists of companies and technical names through their routes, on sample books. The
 * stock group routes are loaded beside them to show what a change of a list does to the groups
 * that point at it. The tests cover sets of changes that are applied or refused as a whole, and
 * how a technical name gets its ingredients.
 */
import type { ListedName, TechnicalName } from '@zarvo/native-contract/books/item-names/item-names';
import { expect, test } from 'vitest';
import { answeringBooks } from '../../testing/answering-books';
import { openSample } from '../sample/open-sample';
import * as stockGroups from '../stock-groups/routes';
import { Change } from '../writing/change';
import * as itemNames from './routes';

function openNames() {
  const { database } = openSample();
  const { read, write } = answeringBooks(database, [itemNames, stockGroups]);
  // Compares exactly, so a test has to ask for a name in the form in which it is saved.
  const find = <Name extends ListedName>(names: Name[], name: string) => names.find(one => one.name === name);
  return {
    companies: async (): Promise<ListedName[]> => (await read('item-companies')).data,
    saveCompanies: (...companies: unknown[]) => write('PUT', 'item-companies', { companies }),
    technical: async (name: string) => find<TechnicalName>((await read('technical-names')).data, name),
    saveTechnical: (...technical_names: unknown[]) => write('PUT', 'technical-names', { technical_names }),
    /** The companies of all groups, by the group's id. */
    companyOf: async (): Promise<Map<string, string>> =>
      new Map(
        (await read('stock-groups')).data.map((group: { id: string; company_name: string }) => [
          group.id,
          group.company_name,
        ]),
      ),
    // Adds a company past the route and returns its id, for a company that no group uses.
    addCompany: (name: string) => new Change(database).insert('item_companies', { name }),
  };
}

test('names are swapped, merged, deleted and added in one set', async () => {
  const { companies, saveCompanies, companyOf, addCompany } = openNames();
  const unused = addCompany('NOBODY');
  // Only companies with groups will do, as the test follows the groups through the swap and the
  // merge.
  const [first, second, third] = (await companies()).filter(company => company.groups > 0);
  const before = await companyOf();
  // The first two swap names, one typed in small letters with spaces around it. The third is
  // merged by id into the first, which by then bears the name of the second.
  await saveCompanies(
    { id: first?.id, name: ` ${second?.name.toLowerCase()}  ` },
    { id: second?.id, name: first?.name },
    { id: third?.id, merge_into: first?.id },
    { id: unused, delete: true },
    { name: 'acme  agro' },
  );
  // Old company name to new one, as the groups see it. The third ends at the second's name because
  // its groups moved to the first.
  const renamed = new Map([
    [first?.name, second?.name],
    [second?.name, first?.name],
    [third?.name, second?.name],
  ]);
  expect(await companyOf()).toEqual(
    new Map([...before].map(([group, company]) => [group, renamed.get(company) ?? company])),
  );
  const after = await companies();
  expect(after.map(company => company.name)).not.toContain('NOBODY');
  expect(after).toContainEqual({ id: expect.any(String), name: 'ACME AGRO', groups: 0 });
  // The first company keeps its own groups and gets those of the third.
  expect(after.find(company => company.id === first?.id)?.groups).toBe(
    (first?.groups ?? 0) + (third?.groups ?? 0),
  );
});

test('a set that leaves two equal names or takes one in use is refused whole', async () => {
  const { companies, saveCompanies } = openNames();
  const before = await companies();
  const [used, other] = before.filter(company => company.groups > 0);
  // Each change is refused for a reason of its own: in use, double when added, double when
  // renamed, empty, one character too long, and merged into nothing.
  const refusals: [change: object, sentence: string][] = [
    [{ id: used?.id, delete: true }, `${used?.name} is the company of`],
    [{ name: other?.name }, `${other?.name} is already listed.`],
    [{ id: used?.id, name: other?.name }, `${other?.name} is already listed.`],
    [{ id: used?.id, name: ' ' }, 'Enter the company.'],
    [{ name: 'x'.repeat(61) }, 'A company can have up to 60 characters.'],
    [{ id: used?.id, merge_into: 'nothing' }, 'meanwhile'],
  ];
  for (const [change, sentence] of refusals) {
    // The good name comes first in each set, so the comparison below would find it if a refused
    // set were kept in part.
    await expect(saveCompanies({ name: 'NEW' }, change)).rejects.toThrow(sentence);
  }
  expect(await companies()).toEqual(before);
});

test('a technical name takes the ingredients that it states, unless others were typed', async () => {
  const { technical, saveTechnical } = openNames();
  await saveTechnical({ name: 'Mancozeb 63% + Carbendazim 12% WP', ingredients: [] });
  const stated = await technical('MANCOZEB 63% + CARBENDAZIM 12% WP');
  expect(stated?.ingredients).toEqual(['MANCOZEB', 'CARBENDAZIM']);

  // No ingredients are sent, and the new name states one, which replaces the two saved before.
  await saveTechnical({ id: stated?.id, name: 'Mancozeb 75 WP' });
  expect((await technical('MANCOZEB 75 WP'))?.ingredients).toEqual(['MANCOZEB']);
  // Typed ingredients win over the name, in capitals and without doubles.
  await saveTechnical({ id: stated?.id, name: 'M-45', ingredients: ['mancozeb', 'Mancozeb', 'zinc'] });
  expect((await technical('M-45'))?.ingredients).toEqual(['MANCOZEB', 'ZINC']);
  // Neither the change nor the name states any ingredient, so the saved ones stay.
  await saveTechnical({ id: stated?.id, name: 'M 45' });
  expect((await technical('M 45'))?.ingredients).toEqual(['MANCOZEB', 'ZINC']);
  // An empty list counts as nothing typed, so the name decides again.
  await saveTechnical({ id: stated?.id, name: 'Mancozeb 75 WP', ingredients: [] });
  expect((await technical('MANCOZEB 75 WP'))?.ingredients).toEqual(['MANCOZEB']);
});
