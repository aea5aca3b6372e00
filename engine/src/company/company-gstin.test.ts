import { expect, test } from 'vitest';
import { answeringBooks } from '../../testing/answering-books';
import { sampleShop } from '../../testing/sample-shop';
import { openNewYear } from '../../testing/test-engine';
import { AREAS } from '../areas';
import { companyValue } from '../company-value';
import { OFFLINE } from '../outside/online';
import { Change } from '../writing/change';

/**
 * Raises no doubt, so once the books hold it, a further correction is refused.
 */
const RIGHT = '37ABCDE1234F1ZZ';

/** A control service that keeps one GSTIN. */
function gstinKeeper(kept = '') {
  const online = {
    ...OFFLINE,
    readGstin: async () => kept,
    async correctGstin(gstin: string) {
      kept = gstin;
    },
  };
  // A function, because `kept` changes with `correctGstin`; the plain value would be the one from
  // the start.
  return { online, kept: () => kept };
}

test('a mistyped GSTIN is corrected with all that follows from it, and one that can be right is not', async () => {
  const database = openNewYear();
  const { online, kept } = gstinKeeper();
  const books = answeringBooks(database, AREAS, new Date(), online);
  await books.write('PUT', 'company-particulars', { pan: 'ABCDE1234F' });
  await books.write('PUT', 'company-gstin', { gstin: '36abcdf1234f1z5' });
  // Typed in small letters, the GSTIN is kept in capitals. The state is its first two digits, and
  // the PAN the ten characters after them.
  const company = ['gstin', 'state_code', 'pan'].map(key => companyValue(database, key));
  expect([kept(), ...company]).toEqual(['36ABCDF1234F1Z5', '36ABCDF1234F1Z5', '36', 'ABCDF1234F']);

  await books.write('PUT', 'company-gstin', { gstin: RIGHT });
  await expect(books.write('PUT', 'company-gstin', { gstin: RIGHT })).rejects.toThrow('cannot be changed');
});

test('nothing changes where the control service does not know of it', async () => {
  const database = openNewYear();
  const books = answeringBooks(database, AREAS);
  // The service is asked before anything is written, so its failure leaves the books as they were.
  await expect(books.write('PUT', 'company-gstin', { gstin: RIGHT })).rejects.toThrow("can't be reached");
  expect(companyValue(database, 'gstin')).not.toBe(RIGHT);
});

test('the state stays once a bill is saved', async () => {
  const { books, database, page } = sampleShop();
  await page.save(await page.plainBill('SIN', '2025-09-01', 1));
  // Written past the route, to give the books a GSTIN that is in doubt but belongs to state 37.
  // Otherwise the request would be refused for another reason than the saved bill.
  new Change(database).put('company_info', 'gstin', { value: '37ABCDE1234F1Z5' });
  const move = books.write('PUT', 'company-gstin', { gstin: '36ABCDE1234F1Z5' });
  await expect(move).rejects.toMatchObject({
    data: { gstin: { message: expect.stringContaining('state 37') } },
  });
});

test('another year follows a correction when it is opened; a GSTIN that can be right is left alone', async () => {
  const database = openNewYear();
  const follow = (gstin: string) =>
    answeringBooks(database, AREAS, new Date(), gstinKeeper(gstin).online).write(
      'POST',
      'company-gstin/follow',
    );
  await follow(RIGHT);
  expect(companyValue(database, 'gstin')).toBe(RIGHT);
  // The books now hold a GSTIN without doubt, so the service's answer no longer counts.
  await follow('29ABCDE1234F1Z5');
  expect(companyValue(database, 'gstin')).toBe(RIGHT);
});
