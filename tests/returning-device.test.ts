/*
 * Starts a control service and takes one computer's application through two mishaps in a row.
 * First its sign-in is deleted while an address is being typed, and signing in again has to lead
 * back to that same field. Then the process is killed, a second device registered through the API
 * becomes the main one, and the application starts again on the old disk. The steps build on each
 * other through `disk`, `origin` and the ids read from `store`.
 */
import { readdirSync } from 'node:fs';
import { join } from 'node:path';
import { PAGE_ORIGIN } from '@zarvo/native-contract/page-origin';
import { findReplacedBooks } from '@zarvo/native-contract/replaced-books';
import { run } from '@zarvo/service/database';
import { expect, onTestFinished, test } from 'vitest';
import { startControlService } from '../control/src/service';
import { call } from '../control/testing/client';
import { registerDevice, signIn, temporaryFolder } from '../control/testing/shop';
import { newComputer, openZarvo } from './open-zarvo';
import { EMAIL, PASSWORD, signUp } from './sign-up';
import { openFromMenu, Typist } from './typing';

/**
 * Playwright's `waitFor` takes the timeout from this, while `expect.poll` uses the interval as
 * well.
 */
const PATIENCE = { timeout: 30_000, interval: 50 };

test('a sign-in that ends is renewed over the open books; a main device that was replaced says so when it is back', async () => {
  const service = await startControlService({
    dataFolder: await temporaryFolder(),
    leaseMs: 1000,
    pageOrigins: [PAGE_ORIGIN],
  });
  onTestFinished(() => service.close());
  const { origin } = service;
  const disk = await newComputer();
  const counter = await openZarvo(disk, { ZARVO_CONTROL_URL: origin });
  const typist = await Typist.at(counter);
  await signUp(typist);
  await counter.tab.getByRole('link', { name: 'Your shop’s details' }).waitFor();

  const opening = ['open-ledger-asked', 'open-ledger-start', 'open-ledger-done'];
  // `arrayContaining` lets other steps stand beside these three and doesn't check their order.
  expect([...(await counter.steps()).keys()]).toEqual(expect.arrayContaining(opening));

  await openFromMenu(counter, '8a');
  await typist.arrivesAt('Address');
  await typist.keyboard.type('12 Main Road');
  // Deleting the rows in the service's own database ends the session without the window having
  // done anything.
  run(service.control.database, 'DELETE FROM sign_ins');
  const band = counter.tab.getByText('Your sign-in has run out');
  await band.waitFor(PATIENCE);
  // Nothing can be typed without it, and the key that comes next leads there.
  await typist.arrivesAt('Sign in again');
  await typist.press('Enter');
  await typist.arrivesAt('Password');
  await typist.keyboard.type(PASSWORD);
  await typist.press('Enter');
  await band.waitFor({ state: 'detached' });
  await typist.arrivesAt('Address');
  // What was typed before is still there, and is saved as soon as this device may edit again.
  const saved = counter.tab.getByText('Company details saved.');
  // F3 is pressed anew on each round, because a save tried before the device may edit doesn't have
  // to succeed.
  await expect.poll(() => typist.press('F3').then(() => saved.count()), PATIENCE).toBeGreaterThan(0);
  // SIGKILL leaves the process no chance to do anything on its way out, such as backing up the
  // address.
  counter.process.kill('SIGKILL');
  await counter.ended;

  // Another computer takes over with the last backup, which doesn't have the address.
  const owner = await signIn(origin, EMAIL, PASSWORD);
  const [store] = (await call('GET', `${origin}/api/control/stores`, owner)).json.items;
  const storeUrl = `${origin}/api/control/stores/${store.store_id}`;
  const [{ ledger_id: ledger, latest_verified_backup_id: backup }] = store.ledgers;
  const office = await registerDevice({ storeUrl, ledger }, owner, 'Office');
  const takeOver = () =>
    call('POST', `${storeUrl}/recovery/activate`, office.headers, {
      device_id: office.id,
      ack_backups: { [ledger]: backup },
      acknowledge_data_loss: true,
    });
  // Asked again until the answer is 200, as the killed device's lease of a second may still be
  // running.
  await expect.poll(async () => (await takeOver()).status, PATIENCE).toBe(200);

  const again = await openZarvo(disk, { ZARVO_CONTROL_URL: origin });
  const warning = again.tab.getByText('Office became the main device while this device was away.').first();
  expect(await warning.textContent(PATIENCE)).toContain('The books as they were here are kept');
  // The replaced books are looked for in the ledger's own folder, under the same store and ledger
  // ids as before.
  const files = readdirSync(join(disk, 'data/managed/data', store.store_id, ledger));
  expect(findReplacedBooks(files)).toBeDefined();
});
