/*
 * These tests follow a half-typed bill in the desktop window while the books under it are changed
 * or their engine is killed. The setup signs up in the window, adds a second company to the same
 * account through the control service, and makes this computer the active device for it. Drafts
 * are then read from whichever books are open, which shows whose they are. The engine is found
 * among the desktop process's children and killed from outside, so that the window has to recover
 * by itself.
 */
import { execFileSync } from 'node:child_process';
import { PAGE_ORIGIN } from '@zarvo/native-contract/page-origin';
import { expect, onTestFinished, test } from 'vitest';
import { startControlService } from '../control/src/service';
import { call } from '../control/testing/client';
import { signUp as addCompany, NEW_COMPANY, temporaryFolder } from '../control/testing/shop';
import type { Zarvo } from '../desktop/testing/start-zarvo';
import { newComputer, openZarvo } from './open-zarvo';
import { COMPANY, EMAIL, PASSWORD, signUp } from './sign-up';
import { openFromMenu, Typist } from './typing';

/**
 * `expect.poll` gives up after a second by default, which is short for an engine that has to be
 * started again.
 */
const PATIENCE = { timeout: 30_000 };
const OTHER = 'Balaji Agencies';

/** A window whose account has two companies, both edited here; the first one is open. */
async function openTwoCompanies() {
  const service = await startControlService({
    dataFolder: await temporaryFolder(),
    pageOrigins: [PAGE_ORIGIN],
  });
  onTestFinished(() => service.close());
  const zarvo = await openZarvo(await newComputer(), { ZARVO_CONTROL_URL: service.origin });
  const typist = await Typist.at(zarvo);
  await signUp(typist);
  await zarvo.tab.getByRole('link', { name: 'Your shop’s details' }).waitFor();
  const store = { ...NEW_COMPANY.store, trade_name: OTHER };
  // Same email and password as the sign-up in the window, so both companies belong to one account
  // and can be picked there.
  const made = await addCompany(service.origin, { email: EMAIL, password: PASSWORD, store });
  const page = await zarvo.page('tab');
  // The request for the backups is made outside the window, so it borrows the account's token from
  // the page.
  const authorization = await page.evaluate(async () => {
    const { account } = await Reflect.get(window, 'zarvoTabs').getContext();
    return `Bearer ${account.token}`;
  });
  const backups = `${made.storeUrl}/ledgers/${made.ledger}/backups`;
  const { json } = await call('GET', backups, { authorization });
  // The function runs in the page and sees nothing of this scope; the ids are handed over as its
  // argument.
  await page.evaluate(
    async ({ storeId, ack_backups }) => {
      // Registering comes first, since activating needs the device's id. It also names the backup
      // that the new ledger already has.
      const host = Reflect.get(window, 'zarvo');
      const { id: device_id } = await host.registerDevice({ storeId, label: 'Counter' });
      await host.deviceAction({ storeId, action: 'activate', body: { device_id, ack_backups } });
    },
    { storeId: made.store, ack_backups: { [made.ledger]: json.items[0].id } },
  );
  return { zarvo, typist };
}

/** The parties of the drafts that the open books hold. */
async function draftsOf(zarvo: Zarvo): Promise<string[]> {
  // The session is asked for anew at each call, so the answer comes from the books open at that
  // moment and from the engine serving them then.
  return (await zarvo.page('tab')).evaluate(async () => {
    const { session } = await Reflect.get(window, 'zarvoTabs').getContext();
    const answer = await fetch(`${session.apiBaseUrl}/api/zarvo/entry-drafts`, { headers: session.headers });
    return (await answer.json()).data.map(({ party }: { party: string }) => party);
  });
}

function killEngines({ process: { pid } }: Zarvo): void {
  // The empty headings (`pid=`) leave out the title row, so each line is a process.
  const processes = execFileSync('ps', ['-A', '-o', 'pid=,ppid=,args='], { encoding: 'utf8' });
  for (const line of processes.split('\n')) {
    // Ids are padded on the left, and without the trim the first part could be empty. A line "
    // 812   640 zarvo --managed-config=x" gives id 812 and parent 640, and is killed if the
    // desktop process is 640.
    const [id, parent] = line.trim().split(/\s+/);
    if (Number(parent) === pid && line.includes('--managed-config')) process.kill(Number(id), 'SIGKILL');
  }
}

test('a bill that is typed while its books go away stays theirs, and comes back with them', async () => {
  const { zarvo, typist } = await openTwoCompanies();
  const { tab } = zarvo;
  const { keyboard } = typist;
  const typeParty = async (name: string) => {
    await openFromMenu(zarvo, '1fn');
    await typist.arrivesAt('bill-type');
    await typist.enterTo('bill-party');
    await keyboard.type(name);
  };
  const pick = async (company: string) => {
    await typist.press('Alt+Shift+C');
    await typist.arrivesAt('Find a company');
    // The other company's name is the sign that the list is filled; keys typed earlier could find
    // nothing to choose.
    await tab.getByText(OTHER).first().waitFor();
    await keyboard.type(company);
    await typist.press('Enter', 'Enter');
    await tab.getByRole('button', { name: company }).first().waitFor();
  };
  await typeParty('Ravi Kumar');
  await pick(OTHER);
  // The party was typed in the first company's books, so the second must hold no draft, and going
  // back must bring it up again.
  expect(await draftsOf(zarvo)).toEqual([]);
  await pick(COMPANY);
  expect(await draftsOf(zarvo)).toEqual(['Ravi Kumar']);

  // The engine dies before the books have got what stands on the screen.
  const party = () => tab.locator('#bill-party').inputValue();
  await typeParty('Sita Devi');
  // Looks every 10 ms, so that the kill follows as closely as possible on the last letter, before
  // the draft is saved.
  await expect.poll(party, { ...PATIENCE, interval: 10 }).toBe('Sita Devi');
  killEngines(zarvo);
  // Some of these keys come while the page has no field.
  await keyboard.type(' and Sons of Guntur', { delay: 40 });
  // The 19 characters before this take about three quarters of a second at 40 ms each, so they are
  // spread over the time in which the engine is gone.
  const page = await zarvo.page('tab');
  const address = () => page.evaluate(() => location.pathname + location.search);
  // The address with a draft in it shows that the page has opened the bill again from what was
  // kept, not as an empty one.
  await expect.poll(address, PATIENCE).toMatch(/^\/transactions\/invoice-outward\/new\?draft=/);
  const whole = 'Sita Devi and Sons of Guntur';
  await expect.poll(party, PATIENCE).toBe(whole);
  await typist.press('Tab');
  // Leaving the field lets the last text reach the books. The names are sorted because their order
  // doesn't matter here, and the first draft must still be there.
  await expect.poll(async () => (await draftsOf(zarvo)).sort(), PATIENCE).toEqual(['Ravi Kumar', whole]);
});
