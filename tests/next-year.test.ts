/*
 * Makes a company's next year on a control service of its own and opens it in the desktop window.
 * The service must run first, since the window gets its address at the start, and the sign-up must
 * be through before the ledger is read from the service's database. makeYear runs in the test's
 * own process; after that the year is picked by keys, and company details are saved in it.
 */
import { PAGE_ORIGIN } from '@zarvo/native-contract/page-origin';
import { row } from '@zarvo/service/database';
import { onTestFinished, test } from 'vitest';
import { makeYear } from '../control/src/companies/make-year';
import { startControlService } from '../control/src/service';
import { temporaryFolder } from '../control/testing/shop';
import { newComputer, openZarvo } from './open-zarvo';
import { COMPANY, signUp } from './sign-up';
import { openFromMenu, Typist } from './typing';

test('the next year, once made, is in the picker and can be written in on the main device', async () => {
  const service = await startControlService({
    dataFolder: await temporaryFolder(),
    pageOrigins: [PAGE_ORIGIN],
  });
  onTestFinished(() => service.close());
  const zarvo = await openZarvo(await newComputer(), { ZARVO_CONTROL_URL: service.origin });
  const typist = await Typist.at(zarvo);
  await signUp(typist);
  await zarvo.tab.getByRole('link', { name: 'Your shop’s details' }).waitFor();

  const { database, pages } = service.control;
  const year = row<{ store: string; fy_end: string }>(database, 'SELECT store, fy_end FROM ledgers');
  // The clock stands at the end of the current year, so the result does not hang on the day of the
  // test run.
  const made = await makeYear(
    { database, pages, now: () => Date.parse(year?.fy_end ?? '') },
    { store: year?.store ?? '', closingStock: 'inclusive' },
  );
  // A year from 2026-04-01 to 2027-03-31 gives 2026-27; the tab is then expected to show 26-27,
  // without the century.
  const label = `${made.year.start.slice(0, 4)}-${made.year.end.slice(2, 4)}`;

  await typist.press('Alt+Shift+C');
  await typist.arrivesAt('Find a company');
  const next = zarvo.tab.getByRole('row', { name: label });
  await next.waitFor();
  await typist.press('Enter');
  await typist.arrivesAt(`Years of ${COMPANY}`);
  await typist.press('Home', 'Enter');
  await zarvo.tab.getByText(label.slice(2), { exact: true }).waitFor();
  await openFromMenu(zarvo, '8a');
  await typist.arrivesAt('Address');
  await typist.keyboard.type('12 Main Road');
  await typist.press('F3');
  await zarvo.tab.getByText('Company details saved.').waitFor();
});
