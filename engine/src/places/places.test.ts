/*
 * Checks through the read and write routes that saving places replaces the list.
 */
import type { Place } from '@zarvo/native-contract/books/places/places';
import { expect, test } from 'vitest';
import { answeringBooks } from '../../testing/answering-books';
import { openSample } from '../sample/open-sample';
import * as places from './routes';

test('the list becomes equal to what is sent, and a place that stays keeps its id', async () => {
  const books = answeringBooks(openSample().database, [places]);
  const save = async (...names: string[]): Promise<Place[]> => {
    await books.write('PUT', 'places', { names });
    return (await books.read('places')).data;
  };
  // Four names leave two: the blank one drops out and both spellings of Tenali become one. The
  // list is sorted by name, so GUNTUR comes first.
  const [guntur] = await save('tenali', ' guntur ', '', 'Tenali');
  expect(guntur).toMatchObject({ name: 'GUNTUR' });
  expect(await save('GUNTUR', 'old   town')).toEqual([guntur, { id: expect.any(String), name: 'OLD TOWN' }]);
});
