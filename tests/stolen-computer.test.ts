/*
 * Kills the main device's process, has a second computer take over and remove it from the company,
 * and then starts the application on the first disk again, where the removal must be shown. The
 * removal comes after the takeover, when the office is the main device.
 */
import { test } from 'vitest';
import { newComputer, openSharedService } from './open-zarvo';
import { COMPANY, signIn, signUp } from './sign-up';
import { openFromMenu } from './typing';

const PATIENCE = { timeout: 60_000 };
/**
 * The lease may outlive the killed process, so it is kept well below the 60 seconds allowed for
 * each wait.
 */
const LEASE_MS = 12_000;

test('a stolen main device opens nothing any more once another one has taken over and removed it', async () => {
  const { start } = await openSharedService(LEASE_MS);
  const disk = await newComputer();
  const counter = await start(disk);
  await signUp(counter.typist);
  await counter.tab.getByRole('link', { name: 'Your shop’s details' }).waitFor(PATIENCE);
  counter.process.kill('SIGKILL');
  await counter.ended;

  const office = await start(await newComputer());
  await signIn(office.typist);
  await office.tab.getByLabel('Where these books are edited').waitFor(PATIENCE);
  await openFromMenu(office, '8x');
  await office.tab.getByRole('button', { name: 'Take over on this device…' }).click(PATIENCE);
  await office.tab.getByRole('checkbox').click();
  await office.tab.getByRole('button', { name: 'Take over', exact: true }).click();
  await office.tab.getByText('Remove it…').click(PATIENCE);
  await office.tab.getByRole('button', { name: 'Remove', exact: true }).click();
  await office.tab.getByText(`can no longer open ${COMPANY}.`).first().waitFor(PATIENCE);

  // Nobody signs in here: the start relies on what the killed process left on its disk.
  const stolen = await start(disk);
  await stolen.tab.getByText('This device was removed from the company').waitFor(PATIENCE);
}, 240_000);
