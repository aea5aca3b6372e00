/*
 * Swaps the open books under a page that already shows a list, and expects the list to be fetched
 * again without a reload.
 */
import { listPlaces } from '@zarvo/native-contract/books/places/places';
import { expect, test } from 'vitest';
import { answered } from '~/testing/answered';
import { openApp } from '~/testing/open-app';
import { applyOpenedSession } from './open-year';

test('a page without tabs asks for what it shows as soon as it has opened other books', async () => {
  let name = 'GUNTUR';
  const { screen } = await openApp('/accounts/places', {
    mode: 'managed_readonly',
    answers: [answered(listPlaces, () => ({ data: [{ id: 'p1', name }] }))],
  });
  await expect.element(screen.getByText('GUNTUR')).toBeVisible();
  name = 'TENALI';
  // A null ticket is what beginOpening gives without desktop tabs, so this goes through
  // showOpenedBooks.
  await applyOpenedSession(null, {
    ...{ apiBaseUrl: 'http://127.0.0.1:4200', headers: {}, storeId: 's1', ledgerId: 'y1' },
    mode: 'connected_primary',
  });
  await expect.element(screen.getByText('TENALI')).toBeVisible();
});
