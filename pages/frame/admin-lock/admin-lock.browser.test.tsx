import { afterEach, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import '~/app/page.css';
import { clearAdminUnlock } from '~/runtime/books/admin-unlock';
import { type BooksAnswer, closeApp, openApp } from '~/testing/open-app';

afterEach(async () => {
  clearAdminUnlock();
  await closeApp();
});

const MERGED = [
  { id: 'ravi00000000001', display_name: 'Ravi Kumar' },
  { id: 'ravi00000000002', display_name: 'Ravikumar Traders' },
];

/** An engine that changes nothing without the PIN 2468. */
const lockedEngine: BooksAnswer = ({ method, path, headers }) => {
  if (path === '/api/zarvo/admin-lock/unlock') return { body: { token: 'key', idle_seconds: 900 } };
  if (path === '/api/zarvo/accounts') return { body: MERGED };
  if (path === '/api/zarvo/account-merge' && method === 'GET') {
    const [remove, keep] = MERGED.map(({ id, display_name }) => ({ id, name: display_name, balance: 0 }));
    return { body: { data: { remove, keep } } };
  }
  const isOpen = method === 'GET' || headers.get('X-Zarvo-Admin-Unlock') === 'key';
  return isOpen
    ? undefined
    : { status: 403, body: { code: 'admin_lock_required', message: 'The admin PIN is needed.' } };
};

test.each([
  ['typed', '2468{Enter}'],
  ['refused', '{Escape}'],
])('once the PIN is %s, the focus is back in the field that was typed into', async (_, keys) => {
  const { screen } = await openApp('/settings/company', { answer: lockedEngine });
  await expect.element(screen.getByLabelText('Address', { exact: true })).toHaveFocus();
  await userEvent.keyboard('12 Main Road{F3}');
  await expect.element(screen.getByLabelText('PIN', { exact: true })).toHaveFocus();
  await userEvent.keyboard(keys);
  await expect.element(screen.getByLabelText('PIN', { exact: true })).not.toBeInTheDocument();
  await expect.element(screen.getByLabelText('Address', { exact: true })).toHaveFocus();
});

test('a question that is still open keeps the focus', async () => {
  const [remove, keep] = MERGED;
  const address = `/accounts/transfer?remove=${remove?.id}&keep=${keep?.id}`;
  const { screen } = await openApp(address, { answer: lockedEngine });
  await expect.element(screen.getByRole('button', { name: 'Merge', exact: true })).toBeEnabled();
  await userEvent.keyboard('{F3}{Tab}{Enter}');
  await expect.element(screen.getByLabelText('PIN', { exact: true })).toHaveFocus();
  await userEvent.keyboard('{Escape}');
  const question = screen.getByRole('dialog');
  await expect.element(question).toHaveTextContent('The admin PIN is needed.');
  await expect.element(question.getByRole('button', { name: 'Merge' })).toHaveFocus();
});

test('the PIN is removed as the help tells it: typed, left with Escape, and the key pressed', async () => {
  const { screen, asked } = await openApp('/settings/admin-lock', {
    answer: ({ method, path }) => {
      if (path !== '/api/zarvo/admin-lock') return undefined;
      return { body: method === 'GET' ? { pin_set: true, unlocked: false, unlocked_seconds_left: 0 } : null };
    },
  });
  await expect.element(screen.getByLabelText('Current PIN')).toHaveFocus();
  await userEvent.keyboard('2468{Escape}{Control>}{Delete}{/Control}');
  await expect.element(screen.getByText(/^Admin PIN removed/)).toBeVisible();
  expect(asked.find(({ method }) => method === 'DELETE')?.body).toEqual({ current: '2468' });
});

test('after the first PIN is set, the next change begins at the current one', async () => {
  let pin_set = false;
  const { screen } = await openApp('/settings/admin-lock', {
    answer: ({ method, path }) => {
      if (path !== '/api/zarvo/admin-lock') return undefined;
      pin_set ||= method === 'PUT';
      const state = { pin_set, unlocked: false, unlocked_seconds_left: 0 };
      return { body: method === 'GET' ? state : { recovery_code: 'AB12' } };
    },
  });
  await expect.element(screen.getByLabelText('PIN', { exact: true })).toHaveFocus();
  await userEvent.keyboard('2468{Enter}2468{Enter}');
  await expect.element(screen.getByLabelText('Current PIN')).toHaveFocus();
});
