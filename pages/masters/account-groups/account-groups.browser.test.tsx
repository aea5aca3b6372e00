import {
  createAccountGroup,
  listAccountGroups,
  removeAccountGroup,
  updateAccountGroup,
} from '@zarvo/native-contract/books/account-groups/account-groups';
import { Refusal } from '@zarvo/service/refusal';
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import '~/app/page.css';
import { accessibilityFaults } from '~/testing/accessibility';
import { answered } from '~/testing/answered';
import { openApp } from '~/testing/open-app';

const IN_USE = 'An account is in this group.';

test('groups are found by type, added and changed; a refusal leaves the form as it is', async () => {
  const groups = [
    { id: 'g1', name: 'Sundry Debtors', classification: 'asset', schedule_number: 0 },
    { id: 'g2', name: 'Old heading', classification: 'reserve', schedule_number: 12 },
  ];
  const { screen, sent } = await openApp('/accounts/?view=groups', {
    answers: [
      answered(listAccountGroups, { data: groups }),
      answered(createAccountGroup, { data: 'g3' }),
      answered(updateAccountGroup, undefined),
      answered(removeAccountGroup, new Refusal(400, IN_USE)),
    ],
  });
  const search = screen.getByRole('combobox', { name: 'Search account groups' });
  await expect.element(screen.getByRole('option', { name: 'Sundry Debtors' })).toHaveTextContent('Asset—');
  await userEvent.keyboard('{F9}');
  await expect.element(screen.getByLabelText('Group name')).toHaveFocus();
  await userEvent.keyboard('   {F3}');
  await expect
    .element(screen.getByLabelText('Group name'))
    .toHaveAccessibleDescription('Enter a group name.');
  await userEvent.keyboard(' Long  term loans {Enter}l{Enter}120{F3}');
  await expect.element(screen.getByLabelText('Schedule', { exact: true })).toHaveFocus();
  expect(await accessibilityFaults('main')).toEqual([]);
  await userEvent.keyboard('12{F3}');
  await expect.element(screen.getByText('Long  term loans saved.')).toBeVisible();
  await expect.element(search).toHaveFocus();

  await userEvent.keyboard('reserve{Enter}');
  await expect.element(screen.getByLabelText('Group name')).toHaveValue('Old heading');
  await userEvent.click(screen.getByRole('button', { name: 'Delete unused group' }));
  await expect.element(screen.getByRole('alert')).toHaveTextContent(IN_USE);
  await userEvent.fill(screen.getByLabelText('Group name'), 'Reserves');
  await userEvent.keyboard('{F3}');
  await expect.element(screen.getByText('Reserves saved.')).toBeVisible();
  expect(sent(createAccountGroup).map(({ body }) => body)).toEqual([
    { name: 'Long  term loans', classification: 'liability', schedule_number: 12 },
  ]);
  expect(sent(updateAccountGroup)).toMatchObject([
    {
      parameters: { id: 'g2' },
      body: { name: 'Reserves', classification: 'reserve', schedule_number: 12 },
    },
  ]);

  await userEvent.keyboard('{F9}Loans');
  const cancel = screen.getByRole('main').getByRole('button', { name: 'Cancel' });
  const question = screen.getByRole('alertdialog');
  await userEvent.click(cancel);
  await userEvent.click(question.getByRole('button', { name: 'Cancel' }));
  await expect.element(screen.getByLabelText('Group name')).toHaveValue('Loans');
  await userEvent.click(cancel);
  await userEvent.click(question.getByRole('button', { name: 'Leave' }));
  await expect.element(screen.getByLabelText('Group name')).not.toBeInTheDocument();
  await expect.element(search).toHaveFocus();
});
