/*
 * Drives the suggestions screen by keyboard in a real browser, against prepared answers. One saved
 * text is found, changed, refused once and saved at the second try; then a new one is begun and
 * dropped. The bodies sent to updateReferenceOption show what reached the books.
 */
import {
  listReferenceOptions,
  type ReferenceOption,
  updateReferenceOption,
} from '@zarvo/native-contract/books/company/reference-options';
import { Refusal } from '@zarvo/service/refusal';
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import '~/app/page.css';
import { accessibilityFaults } from '~/testing/accessibility';
import { answered } from '~/testing/answered';
import { openApp } from '~/testing/open-app';

test('a suggestion is found by its group, changed and added by keys; a refused one stays open', async () => {
  const saved: ReferenceOption[] = [
    { id: 'r1', kind: 'narration', label: 'Being cash received', category: '', sort_order: 1 },
    { id: 'r2', kind: 'narration', label: 'Rent of the godown', category: 'Monthly', sort_order: 0 },
  ];
  // Emptied by pop: the first update is refused with this text, the second finds nothing left and
  // succeeds.
  const failures = ['The books are busy.'];
  const { screen, sent } = await openApp('/settings/suggestions', {
    answers: [
      answered(listReferenceOptions, { data: { items: saved, total: saved.length, page: 1, per_page: 200 } }),
      answered(updateReferenceOption, () => {
        const message = failures.pop();
        return message ? new Refusal(400, message) : undefined;
      }),
    ],
  });
  await expect.element(screen.getByLabelText('List')).toHaveFocus();
  await expect.element(screen.getByText('2 saved')).toBeVisible();
  expect(await accessibilityFaults('main')).toEqual([]);
  await userEvent.click(screen.getByRole('combobox', { name: 'Search narrations' }));
  // Only the category of r2 holds this word, and in another letter case.
  await userEvent.keyboard('monthly{Enter}');
  const label = screen.getByLabelText('Narration');
  await expect.element(label).toHaveFocus();
  // The two Enters lead from the label over the group to the order, and F3 saves.
  await userEvent.keyboard('{End} at Guntur{Enter}{Enter}2.9{F3}');
  await expect.element(screen.getByRole('alert')).toHaveTextContent('The books are busy.');
  await userEvent.keyboard('{F3}');
  await expect.element(screen.getByText('Suggestion saved')).toBeVisible();
  const changed = {
    kind: 'narration',
    label: 'Rent of the godown at Guntur',
    category: 'Monthly',
    sort_order: 2,
  };
  // Both bodies are alike, so the refusal lost nothing that was typed; 2.9 was cut to 2.
  expect(sent(updateReferenceOption).map(({ body }) => body)).toEqual([changed, changed]);

  await userEvent.keyboard('{F9}Lost{Escape}');
  await expect.element(screen.getByText('2 saved')).toBeVisible();
  await expect.element(screen.getByLabelText('List')).toHaveFocus();
  // A call that would add it has no answer here.
  expect(sent(updateReferenceOption)).toHaveLength(2);
});
