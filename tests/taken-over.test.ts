/*
 * Puts a TCP relay between one computer and the control service, so that this computer alone can
 * lose its internet while the other goes directly. Both type a receipt, the counter is cut off,
 * the office takes over, and each screen must still have its own narration afterwards. At the end
 * the office closes in order, and the counter has to notice long before a lease would run out.
 * `typeReceipt` returns only once the address names a draft, so the line isn't cut before that.
 */
import { connect, createServer, type Socket } from 'node:net';
import { PAGE_ORIGIN } from '@zarvo/native-contract/page-origin';
import { expect, onTestFinished, test } from 'vitest';
import { startControlService } from '../control/src/service';
import { temporaryFolder } from '../control/testing/shop';
import type { Zarvo } from '../desktop/testing/start-zarvo';
import { newComputer, openZarvo } from './open-zarvo';
import { signIn, signUp } from './sign-up';
import { openFromMenu, Typist } from './typing';

const PATIENCE = { timeout: 60_000, interval: 50 };
/** Longer than the windows wait between two signs of life. */
const LEASE_MS = 12_000;
/**
 * A sixth of the lease, too short for a full lease of 12 seconds to run out.
 */
const SOON_MS = 2000;
const NARRATION = 'Narration, row 1';

/** The internet of one computer. */
async function openLine(origin: string) {
  // Holds both ends of each connection, so that `cut` can end them all.
  const open = new Set<Socket>();
  let isCut = false;
  const server = createServer(near => {
    // While the line is cut the server goes on listening but drops each newcomer, so the port is
    // still the same after `mend`.
    if (isCut) {
      near.destroy();
      return;
    }
    const far = connect(Number(new URL(origin).port), '127.0.0.1');
    // `pipe` returns its target, so the chain carries bytes there and back.
    near.pipe(far).pipe(near);
    for (const [end, other] of [
      [near, far],
      [far, near],
    ] as const) {
      open.add(end);
      // An `error` event without a listener would be thrown in the test's process.
      end.on('error', () => other.destroy());
      // Closing one end takes the other along, as `pipe` doesn't pass on a destroyed socket.
      end.on('close', () => open.delete(end) && other.destroy());
    }
  });
  // Port 0 has the system pick a free one, which `address()` tells only after listening has begun.
  await new Promise<void>(resolve => server.listen(0, '127.0.0.1', resolve));
  onTestFinished(() => void server.close());
  const address = server.address();
  return {
    origin: `http://127.0.0.1:${typeof address === 'object' && address ? address.port : 0}`,
    cut() {
      // Ending the open connections wouldn't be enough, as the computer could connect again at
      // once.
      isCut = true;
      for (const end of open) end.destroy();
    },
    mend() {
      isCut = false;
    },
  };
}

/** An entry that the books know as a draft. */
async function typeReceipt(zarvo: Zarvo, narration: string): Promise<void> {
  const page = await zarvo.page('tab');
  // Changes the address without loading the page anew.
  await page.evaluate(() => history.pushState({}, '', '/transactions/accounting/new'));
  await zarvo.tab.getByLabel(NARRATION).click();
  await zarvo.screen.keyboard.type(narration);
  await expect.poll(() => page.evaluate(() => location.search), PATIENCE).toContain('draft=');
}

test('what is typed on a screen stays there when another computer takes over, whose end is heard at once', async () => {
  const service = await startControlService({
    dataFolder: await temporaryFolder(),
    leaseMs: LEASE_MS,
    pageOrigins: [PAGE_ORIGIN],
  });
  onTestFinished(() => service.close());
  const line = await openLine(service.origin);
  const counter = await openZarvo(await newComputer(), { ZARVO_CONTROL_URL: line.origin });
  await signUp(await Typist.at(counter));
  await counter.tab.getByRole('link', { name: 'Your shop’s details' }).waitFor();

  // The office gets the service's own origin, so cutting the line leaves it online.
  const office = await openZarvo(await newComputer(), { ZARVO_CONTROL_URL: service.origin });
  const typist = await Typist.at(office);
  await signIn(typist);
  const band = office.tab.getByLabel('Where these books are edited');
  await band.getByText('Editing through').waitFor();

  // Both are younger than the last backup.
  await typeReceipt(office, 'Typed at the office');
  await typeReceipt(counter, 'Typed at the counter');
  line.cut();
  await band.getByText('Editing paused').waitFor(PATIENCE);
  await openFromMenu(office, '8x');
  const takeOver = 'Take over on this device…';
  await office.tab.getByRole('button', { name: takeOver }).waitFor(PATIENCE);
  await typist.tabTo(takeOver);
  await typist.press('Enter');
  await typist.arrivesAt('Cancel');
  await typist.press('Shift+Tab', 'Space');
  await typist.tabTo('Take over');
  await typist.press('Enter');
  await office.tab.getByText('This is now the main device.').first().waitFor(PATIENCE);

  await openFromMenu(office, '1z');
  await office.tab.getByRole('gridcell', { name: 'New receipt' }).dblclick();
  await expect
    .poll(() => office.tab.getByLabel(NARRATION).inputValue(), PATIENCE)
    .toBe('Typed at the office');
  line.mend();
  await counter.tab.getByText("This entry isn't in them yet: save it.").first().waitFor(PATIENCE);
  await expect
    .poll(() => counter.tab.getByLabel(NARRATION).inputValue(), PATIENCE)
    .toBe('Typed at the counter');

  // The new main device closes in order, and has its lease for a while.
  const counterBand = counter.tab.getByLabel('Where these books are edited');
  await counterBand.getByText('Editing through').waitFor();
  office.process.kill('SIGTERM');
  await office.ended;
  await counterBand.getByText('Editing paused').waitFor({ timeout: SOON_MS });
}, 240_000);
