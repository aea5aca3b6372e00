import { PAGE_ORIGIN } from '@zarvo/native-contract/page-origin';
import { onTestFinished, test } from 'vitest';
import { startControlService } from '../control/src/service';
import { temporaryFolder } from '../control/testing/shop';
import { newComputer, openZarvo } from './open-zarvo';
import { COMPANY, EMAIL, PASSWORD, signUp } from './sign-up';
import { openFromMenu, Typist } from './typing';

const PATIENCE = { timeout: 60_000 };
const LEASE_MS = 12_000;

test('a stolen main device opens nothing any more once another one has taken over and removed it', async () => {
  const service = await startControlService({
    dataFolder: await temporaryFolder(),
    leaseMs: LEASE_MS,
    pageOrigins: [PAGE_ORIGIN],
  });
  onTestFinished(() => service.close());
  const start = async (disk: string) => {
    const zarvo = await openZarvo(disk, { ZARVO_CONTROL_URL: service.origin });
    return { ...zarvo, typist: await Typist.at(zarvo) };
  };
  const disk = await newComputer();
  const counter = await start(disk);
  await signUp(counter.typist);
  await counter.tab.getByRole('link', { name: 'Your shop’s details' }).waitFor(PATIENCE);
  counter.process.kill('SIGKILL');
  await counter.ended;

  const office = await start(await newComputer());
  await office.typist.arrivesAt('Email');
  await office.typist.fill([
    ['Email', EMAIL],
    ['Password', PASSWORD],
  ]);
  await office.typist.press('F3');
  await office.tab.getByText('Editing paused').waitFor(PATIENCE);
  await openFromMenu(office, '8x');
  await office.tab.getByRole('button', { name: 'Take over on this device…' }).click(PATIENCE);
  await office.tab.getByRole('checkbox').click();
  await office.tab.getByRole('button', { name: 'Take over', exact: true }).click();
  await office.tab.getByText('Remove it…').click(PATIENCE);
  await office.tab.getByRole('button', { name: 'Remove', exact: true }).click();
  await office.tab.getByText(`can no longer open ${COMPANY}.`).first().waitFor(PATIENCE);

  const stolen = await start(disk);
  await stolen.tab.getByText('This device was removed from the company').waitFor(PATIENCE);
}, 240_000);
