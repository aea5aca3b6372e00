import Database from 'better-sqlite3';
import { expect, test } from 'vitest';
import { answeringBooks } from '../testing/answering-books';
import { readAddresses } from '../testing/read-addresses';
import { AREAS } from './areas';
import { openSample } from './sample/open-sample';
import { SMALL_YEAR } from './sample/sample-books';

/** Each about a record that the sample has none of, or that isn't in the books at all. */
const REFUSED = [
  '/api/zarvo/altered-invoices',
  '/api/zarvo/company-databases',
  '/api/zarvo/entry-drafts',
  '/api/zarvo/ewb/transporters',
  '/api/zarvo/financial-reports/consolidated-interest',
  '/api/zarvo/financial-reports/consolidated-ledger',
  '/api/zarvo/invoice/print-view/ewb',
  '/api/zarvo/taken-stock/openings',
];

test('an answer is the same whatever was asked before it', async () => {
  const file = openSample(SMALL_YEAR).database.serialize();
  const together = new Database(file);
  const addresses = readAddresses(together);

  const answersOf = async (database: Database.Database, list: string[]) => {
    const books = answeringBooks(database, AREAS, new Date(2025, 8, 12));
    const answers: [string, unknown][] = [];
    for (const address of list) {
      answers.push([address, await books.read(address).catch((error: Error) => error)]);
    }
    return answers;
  };
  const alone = await Promise.all(addresses.map(address => answersOf(new Database(file), [address])));
  // A read that is refused for want of a choice in `read-addresses.ts` would be compared with nothing.
  const refused = alone
    .flat()
    .filter(
      ([address, answer]) => answer instanceof Error && !REFUSED.some(path => address.startsWith(path)),
    );
  expect(refused).toEqual([]);

  await answersOf(together, addresses);
  expect(await answersOf(together, addresses.toReversed())).toEqual(alone.flat().toReversed());
});
