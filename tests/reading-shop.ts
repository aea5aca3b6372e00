/*
 * Sets up a company, sample books without bills and an engine connected to both, for tests that
 * read photographed bills. The caller steers the reader through the returned `printed` object and
 * reaches the books through `books`.
 */
import { join } from 'node:path';
import type { PrintedBill } from '@zarvo/native-contract/control/bill-reads';
import { openShop } from '../control/testing/shop';
import { makeSampleBooks, SMALL_YEAR } from '../engine/src/sample/sample-books';
import { BillPage } from '../engine/testing/bill-page';
import { temporaryFolder } from '../engine/testing/test-engine';
import { startConnectedEngine } from './connected-engine';

/** A shop whose photos a stand-in reads: it sees bills that the test prints. */
export async function openReadingShop() {
  // The reader looks at this object anew for each reading, so a test assigns `printed.bill`
  // beforehand; until then a reading fails.
  const printed: { bill: PrintedBill | null; photos: string[] } = { bill: null, photos: [] };
  const company = await openShop({
    readPhotos: async photos => {
      printed.photos = photos.map(photo => Buffer.from(photo).toString());
      if (!printed.bill) throw new Error('No bill was printed.');
      return printed.bill;
    },
  });
  const folder = temporaryFolder();
  const { masters, random } = makeSampleBooks(join(folder, 'data.db'), { ...SMALL_YEAR, bills: 0 });
  const engine = await startConnectedEngine(company.origin, company, folder);
  // `items` becomes `/api/zarvo/items`, while a path with a leading slash is used as it is. A
  // status of 400 or more throws, so a refused call cannot pass unnoticed.
  const call = async (method: string, path: string, body?: unknown) => {
    const answer = await engine.call(method, path.startsWith('/') ? path : `/api/zarvo/${path}`, body);
    if (answer.status >= 400) throw new Error(JSON.stringify(answer.body));
    return answer.body;
  };
  const books = { read: (path: string) => call('GET', path), write: call };
  return { printed, masters, engine, books, page: new BillPage(books, masters, random) };
}
