import { afterEach, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import '~/app/page.css';
import { closeApp, openApp } from '~/testing/open-app';

afterEach(closeApp);

test('types move by key or by a typed place, and the whole order is saved', async () => {
  let types = ['Cash', 'Bank', 'Sales', 'Income'].map(name => ({ id: name, name }));
  const { screen, asked } = await openApp('/settings/account-order', {
    answer: ({ method, path, body }) => {
      if (path === '/api/zarvo/accounts') return { body: [{ account_type: 'Bank' }] };
      if (path === '/api/zarvo/account-types') return { body: { data: types } };
      if (method === 'PUT') types = (body.ids as string[]).map(id => ({ id, name: id }));
      return undefined;
    },
  });
  await expect.element(screen.getByRole('grid')).toHaveFocus();
  await expect.element(screen.getByRole('row').nth(1)).toHaveTextContent('2Bank1');
  const save = screen.getByRole('button', { name: 'Save' });
  await userEvent.keyboard('{Alt>}{ArrowDown}{/Alt}');
  await expect.element(screen.getByText('Order changed — F3 saves')).toBeVisible();
  await userEvent.keyboard('{Alt>}{ArrowUp}{/Alt}');
  await expect.element(save).toBeDisabled();

  await userEvent.keyboard('0{Enter}');
  await expect.element(screen.getByRole('alert')).toHaveTextContent('The order must be 1 or more.');
  await userEvent.keyboard('{Backspace}99{Enter}{F3}');
  await expect
    .element(screen.getByText('Order saved. The trial balance and final accounts follow it.'))
    .toBeVisible();
  expect(asked.find(({ method }) => method === 'PUT')?.body.ids).toEqual(['Bank', 'Sales', 'Income', 'Cash']);
  await expect.element(save).toBeDisabled();
});
