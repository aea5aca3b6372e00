/*
 * Types into the add-account form in a real browser and checks which keys survive a pause of
 * editing or lists that come late. The name field starts with "Ra", and each test types more
 * around a pause, so the final values show what was played back and what was dropped. Where a wait
 * has to run out, a fake clock is moved on.
 */
import { listAccountGroups } from '@zarvo/native-contract/books/account-groups/account-groups';
import { expect, onTestFinished, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { keysAhead } from '~/kit/keyboard/keys-ahead';
import { answered, recorded } from '~/testing/answered';
import { openApp } from '~/testing/open-app';

const CUSTOMER = { id: 'Customer', name: 'Customer', display_order: 0, statement: '' };
/**
 * As long as the wait in paused-fields.ts; if that grows, this has to grow with it.
 */
const LONGER_THAN_A_START_MS = 15_000;

async function openForm() {
  const { screen, allowEditing } = await openApp('/accounts/add', {
    answers: [recorded('account_types', [CUSTOMER]), answered(listAccountGroups, { data: [] })],
  });
  const name = screen.getByLabelText('Account name', { exact: true });
  await expect.element(name).toHaveFocus();
  await userEvent.keyboard('Ra');
  const pause = async () => {
    allowEditing(false);
    // Holding starts in the layout effect that runs once the fields are shut; a key pressed
    // earlier would still go into the open field.
    await expect.element(name).toBeDisabled();
  };
  return { screen, name, pause, goOn: () => allowEditing(true) };
}

test('what is typed while the main device starts anew gets to its fields', async () => {
  const { screen, name, pause, goOn } = await openForm();
  await pause();
  await userEvent.keyboard('ma{Enter}Ten');
  goOn();
  // Nothing waits for the held keys to be played, so these must line up behind them: "Ten" and
  // "ali" give "Tenali".
  await userEvent.keyboard('ali');
  await expect.element(screen.getByRole('combobox', { name: 'City / town' })).toHaveValue('Tenali');
  await expect.element(name).toHaveValue('Rama');
});

test('who has typed on through a longer pause is told, and the form takes nothing more until he has read it', async () => {
  const { screen, name, pause, goOn } = await openForm();
  await pause();
  // The first held key starts the timer, so the fake clock has to be there before "ma" is typed.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'], shouldAdvanceTime: true });
  onTestFinished(() => void vi.useRealTimers());
  await userEvent.keyboard('ma');
  vi.advanceTimersByTime(LONGER_THAN_A_START_MS);
  const told = screen.getByText("What you typed while editing was paused wasn't taken.").first();
  await expect.element(told).toBeVisible();
  goOn();
  await expect.element(name).toHaveFocus();
  await userEvent.keyboard('mesh{Enter}');
  await expect.element(name).toHaveValue('Ra');
  await userEvent.click(name);
  await userEvent.keyboard('{End}ma');
  await expect.element(name).toHaveValue('Rama');
  await expect.element(told).not.toBeInTheDocument();
});

test('behind what is typed while editing is paused the menu opens at once, and the rest is told', async () => {
  const { screen, name, pause, goOn } = await openForm();
  await pause();
  // A menu key ends the holding at once, without the timer. The "ma" before it is dropped, which
  // is why the message appears.
  await userEvent.keyboard('ma{Alt>}1{/Alt}');
  await expect.element(screen.getByRole('menu')).toBeVisible();
  const told = screen.getByText("What you typed while editing was paused wasn't taken.").first();
  await expect.element(told).toBeVisible();
  goOn();
  await expect.element(name).toHaveValue('Ra');
});

test('who has read that his keys came too early for the lists types on through a pause that began meanwhile', async () => {
  const { screen, name, pause, goOn } = await openForm();
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'], shouldAdvanceTime: true });
  onTestFinished(() => void vi.useRealTimers());
  keysAhead.holdForScreen();
  await userEvent.keyboard('ju');
  vi.advanceTimersByTime(LONGER_THAN_A_START_MS);
  const told = screen.getByText("What you typed before this screen had its lists wasn't taken.").first();
  await expect.element(told).toBeVisible();
  // No holding begins while the message is unread. Escape starts the next round, which holds "ma",
  // while "ju" stays lost.
  await pause();
  await userEvent.keyboard('{Pause}{Escape}');
  await expect.element(told).not.toBeInTheDocument();
  await userEvent.keyboard('ma');
  goOn();
  await expect.element(name).toHaveValue('Rama');
});
