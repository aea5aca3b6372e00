/*
 * Checks that a new year's books take over what is entered in the year before after they were
 * made. Real books of two or three years lie side by side in a temporary folder: the new year is
 * made first, the older books change afterwards, and a started engine is then asked through its
 * API to follow. Where openings are compared, those of the later year must equal what the earlier
 * one closes with. Engines are stopped at the end of a test or before the next one starts.
 */
import { join } from 'node:path';
import { type BooksDatabase, value } from '@zarvo/service/database';
import { expect, test } from 'vitest';
import { forgetCarried, UNMERGED } from '../../testing/follow-year';
import { startEngine, temporaryFolder } from '../../testing/test-engine';
import { FOLLOW, YearInUse } from '../../testing/year-in-use';
import { storeDraft } from '../entry-drafts/drafts';
import { cancelCheque, issueCheque } from '../issued-cheques/change-cheque';
import { chequePayment } from '../issued-cheques/cheque-payment';
import { issuedCheques } from '../issued-cheques/list-cheques';
import { makeNextYear } from '../next-year';
import { Random } from '../sample/random';
import { changeBooks } from '../sample/random-change';
import { makeSampleBooks } from '../sample/sample-books';
import { saveVoucher } from '../sample/save-voucher';
import { Change } from '../writing/change';

test('a year that was made before asks once, and follows after a yes', async () => {
  const root = temporaryFolder();
  const [old, next] = [new YearInUse(join(root, 'shop/old')), new YearInUse(join(root, 'shop/next'))];
  const { masters } = makeSampleBooks(old.file);
  makeNextYear(old.file, next.file);
  // Must come after the new year is made: books that don't list the kinds of records they got are
  // the ones that ask before they follow.
  next.write(forgetCarried);
  old.write(books => {
    // The seed is fixed, and each deed starts from it anew, so a failure can be repeated.
    for (const deed of UNMERGED) changeBooks(books, masters, new Random(7), deed);
    const draft = {
      family: 'bill',
      kind: 'SIN',
      document_id: '',
      number: '',
      party: 'Ravi',
      lines: 1,
    } as const;
    const rest = { amount: 1200, opener: { path: '/', search: {} }, value: {}, source: null, revision: 0 };
    const typist = { name: 'Asha', device: 'Counter', device_id: 'counter' };
    storeDraft(books, 'abcdefghijklmno', { ...draft, ...rest }, { now: new Date(), typist });
  });
  const engine = await startEngine({ folder: next.folder });
  const state = async () => (await engine.call('GET', '/api/zarvo/last-year')).body.data;
  // The look at the old year takes its time after the start, so the first answers may still be
  // without differences.
  await expect.poll(async () => (await state()).differences.length).toBeGreaterThan(0);
  expect(await state()).toMatchObject({ previous_year: '2025-26', unfinished: [{ party: 'Ravi' }] });
  const figures = () => next.openingsBeside(old);
  // Asking alone must not move the openings; this also shows that the equality after the answer is
  // the work of following.
  expect(figures().opened).not.toEqual(figures().closed);
  // The unpaid bills have come over already, so that debts have their age before the user answers.
  const aged = "SELECT count(account) FROM carried_records WHERE kind = 'open bills'";
  expect(next.write(books => value(books, aged))).toBeGreaterThan(0);

  expect((await engine.call('POST', FOLLOW, { answer: 'yes' })).status).toBe(200);
  expect(figures().opened).toEqual(figures().closed);
  expect((await state()).differences).toEqual([]);
  await engine.stop();
});

test('the new year follows without the admin PIN, also where something is gone from the old one', async () => {
  const root = temporaryFolder();
  const [old, next] = [new YearInUse(join(root, 'shop/old')), new YearInUse(join(root, 'shop/next'))];
  const { masters } = makeSampleBooks(old.file);
  const cheque = {
    ...{ bank_account: masters.bank, payee_account: masters.suppliers[0]?.account ?? '', amount: 500 },
    ...{ cheque_number: '1', issued_date: '2026-03-20', cheque_date: '', narration: '' },
  };
  // Has the number and amount of cheque 2, so that one counts as paid while cheque 1 stays open.
  const paid = { account: cheque.payee_account, debit: 500, cheque_number: '2' };
  old.write(books => {
    const change = new Change(books);
    issueCheque(change, { ...cheque, cheque_number: '2' });
    saveVoucher(change, masters, { type: 'BP', date: '2026-03-20', rows: [paid] });
    issueCheque(change, cheque);
  });
  makeNextYear(old.file, next.file);
  const isPaid = (books: BooksDatabase) =>
    issuedCheques(books, {}).map(one => Boolean(chequePayment(books, one)));
  // Cheque 1 is listed first, though it was issued last.
  expect(next.write(isPaid)).toEqual([false, true]);
  const engine = await startEngine({ folder: next.folder });
  await engine.call('PUT', '/api/zarvo/admin-lock', { pin: '2468', current: '' });
  old.write(books => cancelCheque(new Change(books), issuedCheques(books, {})[0]?.id ?? '', '2026-03-31'));
  // The request carries no PIN though one was set above, and no answer, since this year knows what
  // it got.
  expect((await engine.call('POST', FOLLOW, {})).status).toBe(200);
  expect(next.write(books => issuedCheques(books, {}))).toHaveLength(1);
});

test('a year asks for the one before it, where that has yet to get what came late before both', async () => {
  const root = temporaryFolder();
  const [first, second, third] = ['first', 'second', 'third'].map(
    name => new YearInUse(join(root, 'shop', name)),
  );
  if (!first || !second || !third) throw new Error('The company has no years.');
  const { masters } = makeSampleBooks(first.file);
  makeNextYear(first.file, second.file);
  makeNextYear(second.file, third.file);
  const paid = { account: masters.customers[0]?.account ?? '', credit: 500 };
  first.write(books =>
    saveVoucher(new Change(books), masters, { type: 'CR', date: '2026-03-20', rows: [paid] }),
  );
  // Hands back the engine still running: the caller has to stop it.
  const neededBy = async ({ folder }: YearInUse, expected: string) => {
    const engine = await startEngine({ folder });
    const status = async () => (await engine.call('GET', '/api/zarvo/runtime/status')).body;
    await expect.poll(async () => (await status()).needed_year, { timeout: 20_000 }).toBe(expected);
    return engine;
  };
  await (await neededBy(third, 'second')).stop();
  // The middle year has to follow first. The 500 received in the first year lowers the customer's
  // closing balance there, then the opening and closing of the second, and only then can the third
  // take it over.
  const middle = await startEngine({ folder: second.folder });
  await middle.call('POST', FOLLOW, {});
  await middle.stop();
  const youngest = await startEngine({ folder: third.folder });
  await youngest.call('POST', FOLLOW, {});
  const figures = third.openingsBeside(second);
  expect(figures.opened).toEqual(figures.closed);
  await youngest.stop();
});
