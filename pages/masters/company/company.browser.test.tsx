/*
 * Drives the company details screen in a real browser against answers made up by the test.
 * companyBooks plays the server: it keeps the particulars and the onboarding status, and its saves
 * change them, so a later read gives what was saved. The tests type, move and save mainly by keys,
 * then check both what the screen shows and which requests were sent. They cover partial saves,
 * late answers, GSTIN corrections, movement between fields and the first steps of a new company.
 */
import {
  type CompanyInfoEntry,
  changeCompanyParticulars,
  correctCompanyGstin,
} from '@zarvo/native-contract/books/company/company';
import { listInventoryMovements } from '@zarvo/native-contract/books/goods-movements/inventory-movements';
import { readOnboarding, setUpBooks } from '@zarvo/native-contract/books/onboarding/onboarding';
import { afterEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import '~/app/page.css';
import { hasUnsavedEdits } from '~/kit/question/unsaved-edits';
import { accessibilityFaults } from '~/testing/accessibility';
import { answered, lateAnswer, recorded } from '~/testing/answered';
import { closeApp, openApp } from '~/testing/open-app';
import { FINISHED_STEPS } from '~/testing/usual-answers';

afterEach(closeApp);

/** Keeps what is saved, as the books do. */
function companyBooks(given: Record<string, string>, steps = FINISHED_STEPS) {
  // The given particulars come last and can replace the usual GSTIN. The object is changed by both
  // kinds of save and read anew for each company_info answer.
  const particulars = { gstin: '37ABCDE1234F1ZZ', ...given };
  let status = steps;
  return [
    recorded('company_info', () => Object.entries(particulars).map(([key, value]) => ({ key, value }))),
    answered(changeCompanyParticulars, ({ body }) => void Object.assign(particulars, body)),
    answered(correctCompanyGstin, ({ body }) => void Object.assign(particulars, body)),
    answered(readOnboarding, () => ({ data: status })),
    answered(setUpBooks, () => {
      // Once the books are set up, the status lacks nothing and its details step is done, which
      // lets the screen move on.
      status = { ...status, books: true, missing: [], steps: { ...status.steps, details: true } };
    }),
  ];
}

test('only what has changed is checked and sent', async () => {
  const answers = companyBooks({ mobile: '12345', place: 'Guntur' });
  const { screen, sent } = await openApp('/settings/company', { answers });
  const named = (label: string) => screen.getByLabelText(label, { exact: true });
  await expect.element(named('City')).toHaveValue('Guntur');
  // No state code was given; 37 comes from the first two digits of the GSTIN.
  await expect.element(named('State code')).toHaveValue('37');
  await expect.element(screen.getByRole('button', { name: 'Save' })).toBeDisabled();
  // A blank at the end is no change, so Save stays disabled.
  await userEvent.fill(named('City'), 'Guntur ');
  await expect.element(screen.getByRole('button', { name: 'Save' })).toBeDisabled();
  expect(await accessibilityFaults('main')).toEqual([]);

  // This PAN has the right form but differs from characters 3 to 12 of the GSTIN, ABCDE1234F. The
  // pincode is two digits short, which makes two fields to correct.
  await userEvent.fill(named('PAN'), 'zzzzz1234f');
  await userEvent.fill(named('Pincode'), '5220');
  await expect.element(screen.getByText('2 fields need correcting')).toBeVisible();
  await userEvent.keyboard('{F3}');
  await expect.element(named('Pincode')).toHaveFocus();
  await expect.element(named('Pincode')).toHaveAccessibleDescription('A pincode has 6 digits.');
  // F3 has put the focus on the wrong field, so the test types without choosing one. The new
  // digits must replace the old 5220, or 522002 would not come out.
  await userEvent.keyboard('522002{F3}');
  await expect.element(named('PAN')).toHaveAccessibleDescription('The PAN in the GSTIN is ABCDE1234F.');
  await userEvent.keyboard('abcde1234f{F3}');
  await expect.element(screen.getByText('Company details saved.')).toBeVisible();
  // One request in all: the two refused saves sent nothing, and the city and GSTIN, which didn't
  // change, are left out.
  expect(sent(changeCompanyParticulars).map(({ body }) => body)).toEqual([
    { pincode: '522002', pan: 'ABCDE1234F' },
  ]);
});

test('details that come after their form are no changes of the user’s', async () => {
  // Holds the answer back so that the form is first drawn empty. Values that arrive afterwards
  // must count as saved ones, or leaving the page would ask about edits nobody made.
  const info = lateAnswer<CompanyInfoEntry[]>();
  const { screen } = await openApp('/settings/company', {
    answers: [recorded('company_info', () => info.promise)],
  });
  const city = screen.getByLabelText('City', { exact: true });
  await expect.element(city).toHaveValue('');
  info.resolve([
    { key: 'gstin', value: '37ABCDE1234F1ZZ' },
    { key: 'place', value: 'Guntur' },
  ]);
  await expect.element(city).toHaveValue('Guntur');
  expect(hasUnsavedEdits()).toBe(false);
  await userEvent.fill(city, 'Tenali');
  expect(hasUnsavedEdits()).toBe(true);
});

test('a GSTIN that no taxpayer can have is corrected, and none that can be right', async () => {
  const answers = companyBooks({ gstin: '37ABCDE1234F1Z5', place: 'Guntur' });
  const { screen, sent } = await openApp('/settings/company', { answers });
  const gstin = screen.getByLabelText('GSTIN', { exact: true });
  await expect.element(gstin).toHaveAccessibleDescription(/No taxpayer can have this GSTIN/);
  // Another GSTIN that can't be right. The state code follows the first two digits while typing,
  // from 37 to 36, before anything is saved.
  await userEvent.fill(gstin, '36abcde1234f1z5');
  await expect.element(screen.getByLabelText('State code', { exact: true })).toHaveValue('36');
  await userEvent.keyboard('{F3}');
  await expect.element(gstin).toHaveAccessibleDescription(/36ABCDE1234F1Z5 has a slip/);
  await userEvent.fill(gstin, '37abcde1234f1zz');
  await userEvent.keyboard('{F3}');
  await expect.element(screen.getByText('Company details saved.')).toBeVisible();
  // A GSTIN that passes the check can no longer be edited here.
  await expect.element(gstin).toHaveAttribute('readonly');
  // The correction goes out alone, in capitals and once; the refused 36 was never sent, and no
  // other particular went with it.
  expect(sent(correctCompanyGstin).map(({ body }) => body)).toEqual([{ gstin: '37ABCDE1234F1ZZ' }]);
  expect(sent(changeCompanyParticulars)).toEqual([]);
});

test('arrows stay in their column of fields, whatever stands beside it', async () => {
  await page.viewport(1280, 800);
  const { screen } = await openApp('/settings/company', { answers: companyBooks({}) });
  const named = (label: string) => screen.getByLabelText(label, { exact: true });
  await expect.element(named('Address')).toHaveFocus();
  // Four steps lead from Address through Address 2, City and District to State. Pincode stands
  // beside City and is passed over.
  await userEvent.keyboard('{ArrowDown}'.repeat(4));
  await expect.element(named('State')).toHaveFocus();
  await userEvent.keyboard('{ArrowDown}');
  await expect.element(named('Mobile')).toHaveFocus();
  // Back up from Mobile: State, District, City, again without stopping at Pincode.
  await userEvent.keyboard('{ArrowUp}{ArrowUp}{ArrowUp}');
  await expect.element(named('City')).toHaveFocus();
});

test('a new company gets its books by keys alone, and the next first step opens', async () => {
  // A company with no books yet that lacks an address and a mobile number, and may sell two
  // categories.
  const answers = companyBooks(
    { place: 'Guntur' },
    {
      active: true,
      steps: { details: false, account: false, item: false, bill: false, finished: false },
      books: false,
      first_bill: '',
      missing: ['address_1', 'mobile'],
      categories: ['PESTICIDES', 'SEEDS'],
    },
  );
  const { screen, asked, sent, path } = await openApp('/settings/company', { answers });
  const named = (label: string) => screen.getByLabelText(label, { exact: true });
  await expect.element(screen.getByText('A bill needs: Address, Mobile.')).toBeVisible();
  await expect.element(named('Address')).toHaveFocus();
  // Unlike the arrows, Enter also stops at Pincode, so six of them lead from Address to Mobile.
  // The blank typed within the number is dropped, as the field keeps digits only.
  await userEvent.keyboard('Main Road{Enter}{Enter}{Enter}{Enter}{Enter}{Enter}98480 12345');
  // Seven more reach the Seeds box, and the blank at the end ticks it.
  await userEvent.keyboard('{Enter}{Enter}{Enter}{Enter}{Enter}{Enter}{Enter} ');
  await expect.element(named('Seeds')).toBeChecked();
  await expect.element(screen.getByText('2 changed, the books for Seeds to set up — F3 saves')).toBeVisible();
  await userEvent.keyboard('{F3}');
  // The page changes after the save has been answered, so the path is polled.
  await expect.poll(path).toBe('/accounts/add');
  const step = screen.getByText('Step 2 of 5: Add your first customer');
  await page.viewport(1600, 800);
  // The hint for the next step is hidden on the wide window and shown on the narrower one; the
  // locator looks it up anew each time.
  await expect.element(step).not.toBeVisible();
  await page.viewport(1024, 768);
  await expect.element(step).toBeVisible();
  // Leaves out the reads to check the order of the writes: the particulars are saved before the
  // books are set up.
  const written = asked.filter(({ method }) => method !== 'GET').map(call => call.path);
  expect(written).toEqual([changeCompanyParticulars.path, setUpBooks.path]);
  expect(sent(changeCompanyParticulars)[0]?.body).toEqual({ address_1: 'Main Road', mobile: '9848012345' });
  expect(sent(setUpBooks)[0]?.body).toEqual({ categories: ['SEEDS'] });
});

test.each([
  '/transactions/invoice-outward/new',
  '/transactions/invoice-inward/new',
  '/transactions/notes/new',
  '/transactions/accounting/new',
])('a company that skipped the first steps is led from %s to where its books are made', async address => {
  // The first steps count as finished, yet there are no books, so each of the four entry pages has
  // to send the user to the company details.
  const answers = [
    ...companyBooks({}, { ...FINISHED_STEPS, books: false, categories: ['SEEDS'] }),
    answered(listInventoryMovements, { data: [] }),
  ];
  const { screen, sent } = await openApp(address, { answers });
  await expect.element(screen.getByRole('alert')).toHaveTextContent('These books have no bill books yet.');
  await expect.element(screen.getByText('Loading…')).not.toBeInTheDocument();
  await userEvent.click(screen.getByRole('link', { name: 'Tick what the shop sells' }));
  await userEvent.click(screen.getByLabelText('Seeds'));
  await userEvent.keyboard('{F3}');
  await expect.element(screen.getByText('Company details saved.')).toBeVisible();
  // With the books made, the choice of categories goes away and the focus moves to the first
  // field.
  await expect.element(screen.getByLabelText('Seeds')).not.toBeInTheDocument();
  await expect.element(screen.getByLabelText('Address', { exact: true })).toHaveFocus();
  expect(sent(setUpBooks)[0]?.body).toEqual({ categories: ['SEEDS'] });
});
