import type { ReferenceOption } from '@zarvo/native-contract/books/company/reference-options';
import { afterEach, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import '~/app/page.css';
import { accessibilityFaults } from '~/testing/accessibility';
import { closeApp, openApp } from '~/testing/open-app';

afterEach(closeApp);

test('a suggestion is found by its group, changed and added by keys; a refused one stays open', async () => {
  const saved: ReferenceOption[] = [
    { id: 'r1', kind: 'narration', label: 'Being cash received', category: '', sort_order: 1 },
    { id: 'r2', kind: 'narration', label: 'Rent of the godown', category: 'Monthly', sort_order: 0 },
  ];
  const failures = ['The books are busy.'];
  const { screen, asked } = await openApp('/settings/suggestions', {
    answer: ({ method, path }) => {
      if (!path.startsWith('/api/zarvo/reference-options')) return;
      if (method === 'GET') {
        return { body: { data: { items: saved, total: saved.length, page: 1, per_page: 200 } } };
      }
      const message = failures.pop();
      return message ? { status: 400, body: { message } } : {};
    },
  });
  await expect.element(screen.getByLabelText('List')).toHaveFocus();
  await expect.element(screen.getByText('2 saved')).toBeVisible();
  expect(await accessibilityFaults('main')).toEqual([]);
  await userEvent.click(screen.getByRole('combobox', { name: 'Search narrations' }));
  await userEvent.keyboard('monthly{Enter}');
  const label = screen.getByLabelText('Narration');
  await expect.element(label).toHaveFocus();
  await userEvent.keyboard('{End} at Guntur{Enter}{Enter}2.9{F3}');
  await expect.element(screen.getByRole('alert')).toHaveTextContent('The books are busy.');
  await userEvent.keyboard('{F3}');
  await expect.element(screen.getByText('Suggestion saved')).toBeVisible();
  const sent = () => asked.filter(({ method }) => method !== 'GET').map(({ body }) => body);
  const changed = {
    kind: 'narration',
    label: 'Rent of the godown at Guntur',
    category: 'Monthly',
    sort_order: 2,
  };
  expect(sent()).toEqual([changed, changed]);

  await userEvent.keyboard('{F9}Lost{Escape}');
  await expect.element(screen.getByText('2 saved')).toBeVisible();
  await expect.element(screen.getByLabelText('List')).toHaveFocus();
  expect(sent()).toHaveLength(2);
});
