/*
 * Moves a shop by copying the old computer's folder to a new one, then starts the old one again
 * and checks that it can edit through its successor. The old one is closed before the copy. The
 * new one signs in, changes the address and is closed once, so its books are ahead when the old
 * one returns.
 */
import { cp } from 'node:fs/promises';
import { test } from 'vitest';
import { newComputer, openSharedService } from './open-zarvo';
import { COMPANY, signIn, signUp } from './sign-up';
import { openFromMenu } from './typing';

/**
 * Five times the lease of 12 seconds, so a step that has to wait for a lease to run out still
 * fits.
 */
const PATIENCE = { timeout: 60_000 };
const LEASE_MS = 12_000;

test('after a move to a new computer, the old one edits through it', async () => {
  const { start } = await openSharedService(LEASE_MS);
  const disk = await newComputer();
  const old = await start(disk);
  await signUp(old.typist);
  await old.tab.getByRole('link', { name: 'Your shop’s details' }).waitFor();
  await old.screen.close({ runBeforeUnload: true });
  // With `runBeforeUnload`, Playwright's close doesn't wait for the page to go, so the copy has to
  // wait for this.
  await old.ended;

  // The key of a computer can't be copied along.
  const newDisk = await newComputer();
  await cp(disk, newDisk, { recursive: true, filter: path => !/master-\w+\.key$/.test(path) });
  let next = await start(newDisk);
  await next.typist.press('Enter');
  await signIn(next.typist);
  await next.tab.getByRole('link', { name: 'Your shop’s details' }).waitFor(PATIENCE);
  await openFromMenu(next, '8a');
  await next.typist.arrivesAt('Address');
  await next.typist.keyboard.type('12 Main Road');
  await next.typist.press('F3');
  await next.tab.getByText('Company details saved.').waitFor();
  // The end makes a backup, which the old computer's books lack.
  await next.screen.close({ runBeforeUnload: true });
  await next.ended;
  next = await start(newDisk);
  await next.tab.getByRole('button', { name: COMPANY }).waitFor();

  const again = await start(disk);
  await again.tab.getByRole('button', { name: /^Edit through/ }).click(PATIENCE);
  await again.tab.getByText('Editing through').waitFor(PATIENCE);
}, 240_000);
