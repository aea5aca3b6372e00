/*
 * Opens the app as a read-only copy in a browser and checks which of the two default lists Home
 * shows.
 */
import { expect, test } from 'vitest';
import { openApp } from '~/testing/open-app';

test('a copy that is only read begins with what there is to read', async () => {
  const { screen } = await openApp('/', { mode: 'managed_readonly' });
  const favourites = screen.getByRole('list', { name: 'Favourites' });
  // The text stands twice in the row, as the name and within the screen's title, so one match has
  // to be picked.
  await expect.element(favourites.getByText('Customer Outstanding').first()).toBeVisible();
  await expect.element(favourites.getByText('New Bill')).not.toBeInTheDocument();
});
