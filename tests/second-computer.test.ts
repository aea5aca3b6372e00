/*
 * Plays two computers against one control service that is stopped and started again on the way.
 * The counter signs up, closes, and then opens and edits with the service down; the office signs
 * in, edits through the counter, and finally has the books moved to itself, which swaps the roles.
 * `start` gives each opened window a typist and its own `band` and `changeAddress`, so a saved
 * address shows that this computer can edit at that point.
 */
import { PAGE_ORIGIN } from '@zarvo/native-contract/page-origin';
import { onTestFinished, test } from 'vitest';
import { startControlService } from '../control/src/service';
import { ownPort } from '../control/testing/own-port';
import { temporaryFolder } from '../control/testing/shop';
import { newComputer, openZarvo } from './open-zarvo';
import { signIn, signUp } from './sign-up';
import { openFromMenu, Typist } from './typing';

/** Longer than the windows wait between two signs of life, also on a busy computer. */
const LEASE_MS = 20_000;

test('the main device opens without the service; a second computer edits through it, and takes over', async () => {
  const dataFolder = await temporaryFolder();
  // Chosen once for both runs of the service, because the computers keep the `origin` of the first
  // run and must find the second one there.
  const port = await ownPort();
  const startService = () =>
    startControlService({ dataFolder, port, leaseMs: LEASE_MS, pageOrigins: [PAGE_ORIGIN] });
  let service = await startService();
  // Reads `service` only when the test ends, so it closes the one started last.
  onTestFinished(() => service.close());
  const { origin } = service;
  const start = async (disk: string) => {
    const zarvo = await openZarvo(disk, { ZARVO_CONTROL_URL: origin });
    const typist = await Typist.at(zarvo);
    const band = (text: string) =>
      zarvo.tab.getByLabel('Where these books are edited').getByText(text).waitFor();
    const changeAddress = async (text: string) => {
      await openFromMenu(zarvo, '8a');
      await typist.arrivesAt('Address');
      await typist.keyboard.type(text);
      await typist.press('F3');
      await zarvo.tab.getByText('Company details saved.').waitFor();
    };
    return { ...zarvo, typist, band, changeAddress };
  };

  const disk = await newComputer();
  const first = await start(disk);
  await signUp(first.typist);
  await first.tab.getByRole('link', { name: 'Your shop’s details' }).waitFor();
  // Closing runs the page's unload handlers, and the process has to be over before the same disk
  // is opened again.
  await first.screen.close({ runBeforeUnload: true });
  await first.ended;

  await service.close();
  const counter = await start(disk);
  await counter.band('No internet');
  await counter.changeAddress('12 Main Road');

  service = await startService();
  await counter.tab.getByText('No internet').waitFor({ state: 'hidden' });
  const office = await start(await newComputer());
  const { typist, tab } = office;
  await signIn(typist);
  await office.band('Editing through');
  await office.changeAddress('13 Main Road');

  // At the counter somebody types a customer while the books move away from there.
  await openFromMenu(counter, '2a');
  await counter.typist.arrivesAt('Find');
  await counter.typist.press('F9');
  await counter.typist.arrivesAt('Account name');
  await counter.typist.keyboard.type('Kondaiah');
  await openFromMenu(office, '8x');
  await tab.getByRole('button', { name: 'Make this the main device…' }).waitFor();
  await typist.tabTo('Make this the main device…');
  await typist.press('Enter');
  await typist.arrivesAt('Cancel');
  // The focus starts on Cancel; one step back is the control that Space sets before the books can
  // be moved.
  await typist.press('Shift+Tab', 'Space');
  await typist.tabTo('Move the books here');
  await typist.press('Enter');
  await office.band('Moving the main device to this device.');

  // The tab stays where it was. The old main device's lease has to end first.
  await tab.getByText('This is now the main device.').waitFor({ timeout: 90_000 });
  await office.changeAddress('14 Main Road');
  await counter.band('Editing through');
  // The focus is still in the field that was being typed in when the move began. Only the other
  // fields are filled now, so the heading at the end shows that the name outlived the move.
  await counter.typist.arrivesAt('Account name');
  await counter.typist.fill([
    ['City / town', 'Tenali'],
    ['Account type', 'customer'],
  ]);
  await counter.typist.press('Enter', 'F3');
  await counter.tab.getByRole('heading', { level: 1, name: 'Kondaiah' }).waitFor();
}, 240_000);
