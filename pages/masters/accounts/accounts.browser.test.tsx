import { listAccountGroups } from '@zarvo/native-contract/books/account-groups/account-groups';
import { getAccount, listAccounts } from '@zarvo/native-contract/books/accounts/accounts';
import { afterEach, beforeEach, expect, onTestFinished, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import '~/app/page.css';
import { answered } from '~/testing/answered';
import { openApp } from '~/testing/open-app';
import { sampleAccount } from '../testing/sample-account';

const answers = [answered(listAccounts, [sampleAccount({ total_debit: 12_345_678 })])];

beforeEach(() => page.viewport(1024, 600));
afterEach(() => page.viewport(1280, 800));

test('on a small screen every account stands with its balance in sight', async () => {
  const { screen } = await openApp('/accounts', { answers });
  const balance = screen.getByRole('gridcell', { name: '1,23,45,678.00 Dr' });
  await expect.element(balance).toBeVisible();
  expect(balance.element().getBoundingClientRect().right).toBeLessThanOrEqual(1024);
});

test('text that leaves no room for the list brings it into sight once the keys go there', async () => {
  const { style } = document.documentElement;
  style.fontSize = '300%';
  onTestFinished(() => {
    style.fontSize = '';
  });
  const { screen } = await openApp('/accounts', { answers });
  const name = screen.getByRole('gridcell').first();
  await expect.element(screen.getByLabelText('Find')).toHaveFocus();
  // What stays at the window's foot may stand over it.
  const isSeen = () => {
    const { x, y, height } = name.element().getBoundingClientRect();
    return name.element().contains(document.elementFromPoint(x + 1, y + height / 2));
  };
  await expect.element(name).toBeInTheDocument();
  // The rest of the screen may come a moment after the list, and move it into sight.
  const isSeenFromTop = () => {
    screen.getByRole('heading', { level: 1 }).element().scrollIntoView();
    return isSeen();
  };
  await expect.poll(isSeenFromTop).toBe(false);
  await userEvent.keyboard('{ArrowDown}');
  await expect.poll(isSeen).toBe(true);
});

test('Find lists who has the text, and Enter is at the one who was meant; else it says that these are similar', async () => {
  const names = ['Amaravathi Ravi', 'Hanumantha Rao, Amaravathi', 'Ravi Kumar'];
  const accounts = names.map((name, place) =>
    sampleAccount({ id: `account0000000${place}`, display_name: name }),
  );
  const { screen, path } = await openApp('/accounts', {
    answers: [
      answered(listAccounts, accounts),
      answered(getAccount, ({ parameters }) => sampleAccount(parameters)),
    ],
  });
  await expect.element(screen.getByLabelText('Find')).toHaveFocus();
  await userEvent.keyboard('rvkm');
  await expect
    .element(screen.getByRole('alert'))
    .toHaveTextContent('No accounts with “rvkm”: these are similar.');
  await userEvent.keyboard('{Control>}a{/Control}ravi');
  await expect.element(screen.getByRole('alert')).not.toBeInTheDocument();
  await expect.element(screen.getByRole('gridcell', { name: 'Hanumantha Rao' })).not.toBeInTheDocument();
  await userEvent.keyboard('{Enter}{Enter}');
  await expect.poll(path).toBe('/accounts/account00000002');
});

test('a view gets all that is typed of its name, though each view has a choice of its own', async () => {
  const { screen } = await openApp('/accounts', {
    answers: [...answers, answered(listAccountGroups, { data: [] })],
  });
  await expect.element(screen.getByLabelText('Find')).toHaveFocus();
  await userEvent.keyboard('{Shift>}{Tab}{Tab}{/Shift}');
  await expect.element(screen.getByLabelText('Show')).toHaveFocus();
  await userEvent.keyboard('a/c groups');
  await expect.element(screen.getByRole('heading', { name: 'A/c Groups' })).toBeVisible();
  await expect.element(screen.getByLabelText('Show')).toHaveFocus();
  await expect.element(screen.getByRole('combobox', { name: 'Search account groups' })).toHaveValue('');
});
