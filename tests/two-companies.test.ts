/*
 * Makes one computer the main device of two companies, closes the application, and checks that a
 * new start serves the second company too. The first company is signed up on the screen, the
 * second directly at the service, and the page of a second tab then activates this device for it.
 * Between the runs the saved workspace is rewritten, so the mode must come from somewhere other
 * than the tabs' memory.
 */
import { readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { PAGE_ORIGIN } from '@zarvo/native-contract/page-origin';
import { expect, onTestFinished, test } from 'vitest';
import { startControlService } from '../control/src/service';
import { call } from '../control/testing/client';
import { NEW_COMPANY, signIn, temporaryFolder } from '../control/testing/shop';
import { newComputer, openZarvo } from './open-zarvo';
import { EMAIL, PASSWORD, signUp } from './sign-up';
import { Typist } from './typing';

const PATIENCE = { timeout: 60_000, interval: 50 };

test('the main device of two companies serves both as soon as it is started, whatever its tabs remember', async () => {
  const service = await startControlService({
    dataFolder: await temporaryFolder(),
    pageOrigins: [PAGE_ORIGIN],
  });
  onTestFinished(() => service.close());
  const { origin } = service;
  const disk = await newComputer();
  const counter = await openZarvo(disk, { ZARVO_CONTROL_URL: origin });
  await signUp(await Typist.at(counter));
  await counter.tab.getByRole('link', { name: 'Your shop’s details' }).waitFor();
  // The same email and password let one sign-in reach both companies.
  const company = { ...NEW_COMPANY, email: EMAIL, password: PASSWORD };
  const { json: seeds } = await call(
    'POST',
    `${origin}/api/control/signup`,
    { 'idempotency-key': 'second-company' },
    company,
  );
  const owner = await signIn(origin, EMAIL, PASSWORD);
  const storeUrl = `${origin}/api/control/stores/${seeds.store_id}`;

  await counter.screen.keyboard.press('Control+t');
  await expect.poll(() => counter.strip.getByRole('tab').count()).toBe(2);
  await counter.tab.getByRole('link', { name: 'Your shop’s details' }).waitFor();
  // Activating has to name the last verified backup, which is read here.
  const { json: authority } = await call('GET', `${storeUrl}/authority`, owner);
  // The function runs inside the page and can't see the test's variables, so the ids are handed
  // over as an argument. The device is registered first, since activating needs its id, and the
  // ledger is opened last.
  await (await counter.page('tab')).evaluate(
    async ({ storeId, ledgerId, backup }) => {
      const host = Reflect.get(window, 'zarvo');
      const { id } = await host.registerDevice({ storeId, label: 'Counter' });
      const body = { device_id: id, ack_backups: { [ledgerId]: backup } };
      await host.deviceAction({ storeId, action: 'activate', body });
      await host.openLedger({ storeId, ledgerId, mode: 'local' });
    },
    { storeId: seeds.store_id, ledgerId: seeds.ledger_id, backup: authority.last_verified_backup_id },
  );
  await counter.tab.getByRole('button', { name: company.store.trade_name }).waitFor();
  // Leaves the first company's tab in front when the application closes.
  await counter.screen.keyboard.press('Control+1');
  await counter.screen.close({ runBeforeUnload: true });
  await counter.ended;
  await call('POST', `${storeUrl}/devices`, owner, { label: 'Godown' });
  // Gives the status of a request through the service to the second company's books: 503 with the
  // application closed, 200 once it serves them.
  const isServed = async () =>
    (await call('GET', `${storeUrl}/live/${seeds.ledger_id}/api/zarvo/version`, owner)).status;
  expect(await isServed()).toBe(503);

  const file = join(disk, 'data', 'workspace.json');
  const saved = await readFile(file, 'utf8');
  // Replaces plain text, so it counts on JSON written without spaces.
  await writeFile(file, saved.replaceAll('"mode":"local"', '"mode":"connected"'));
  const again = await openZarvo(disk, { ZARVO_CONTROL_URL: origin });
  await again.tab.getByRole('link', { name: 'Your shop’s details' }).waitFor();
  const mode = await (await again.page('tab')).evaluate(
    async () => (await Reflect.get(window, 'zarvoTabs').getContext()).session.mode,
  );
  expect(mode).toBe('managed_primary');
  await expect.poll(isServed, PATIENCE).toBe(200);
  // A single tab page is loaded, so the second company is served without a page of its own.
  expect(await again.screen.locator('iframe.tab').count()).toBe(1);
}, 240_000);
