/*
 * Drives the frame around the screens in a real browser, mostly by keys: menus, "Go to",
 * favourites on Home, the admin lock, the working date and the first steps of a company. Each test
 * opens the app at an address with prepared answers, acts as a user would, and then waits for the
 * focus, the address or a text. The waiting matters, since screens load and answers arrive after
 * the key that asked for them. Window size, text size and the faked clock outlast a test, so
 * whoever changes them sets them back.
 */
import { sampleSavedInvoice } from '@zarvo/bill-model/sample-bill';
import { listAccountGroups } from '@zarvo/native-contract/books/account-groups/account-groups';
import { lockAgain, unlockWithAdminPin } from '@zarvo/native-contract/books/admin-lock/admin-lock';
import { getInvoice } from '@zarvo/native-contract/books/bills/bills';
import { finishOnboarding, readOnboarding } from '@zarvo/native-contract/books/onboarding/onboarding';
import { listStockGroups } from '@zarvo/native-contract/books/stock-groups/stock-groups';
import { readVoucherRegister } from '@zarvo/native-contract/books/vouchers/voucher-register';
import type { DocumentSeries } from '@zarvo/native-contract/books/vouchers/vouchers';
import { Refusal } from '@zarvo/service/refusal';
import { afterEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import '~/app/page.css';
import { sampleSeries } from '~/entry/testing/sample-series';
import { dispatchPress } from '~/kit/keyboard/screen-keys';
import { setTextSize, type TextSizeId } from '~/runtime/appearance/text-size';
import { reloadAccounting } from '~/runtime/books/query-cache';
import { accessibilityFaults } from '~/testing/accessibility';
import { answered, lateAnswer, recorded } from '~/testing/answered';
import { closeApp, openApp } from '~/testing/open-app';
import { COMPANY_INFO, FINISHED_STEPS } from '~/testing/usual-answers';

// Runs after a failed test too, so that the next one doesn't meet two apps on the page.
afterEach(closeApp);

const press = (keys: string) => userEvent.keyboard(keys);
/**
 * The sign > holds Alt down until {/Alt}, so the key between them is pressed together with it.
 */
const ALT = (key: string) => `{Alt>}${key}{/Alt}`;
const ALT_SHIFT = (key: string) => `{Alt>}{Shift>}${key}{/Shift}{/Alt}`;

/** Home, with the focus on its first favourite. */
async function openHome(options?: Parameters<typeof openApp>[1]) {
  const app = await openApp('/', options);
  // Keys go to whatever has the focus, so a test that typed before this point could lose its first
  // ones.
  await expect.element(app.screen.getByRole('link', { name: /^A New Bill/ })).toHaveFocus();
  return app;
}

test('menus open by Alt and a digit, go on by letters and give the focus back', async () => {
  await page.viewport(1600, 900);
  const { screen, path } = await openHome();
  const menu = (name: string) => screen.getByRole('menu', { name, exact: true });
  await press(ALT('1'));
  await expect.element(menu('Transactions')).toHaveFocus();
  await press('f');
  await expect.element(menu('G S T Outward (Direct)')).toHaveFocus();
  expect(await accessibilityFaults()).toEqual([]);
  await press('{Escape}');
  // Escape closes one level only: the arrow that follows still moves between the main menus.
  await expect.element(menu('G S T Outward (Direct)')).not.toBeInTheDocument();
  await press('{ArrowLeft}');
  await expect.element(menu('GST Reports')).toHaveFocus();
  // The arrow goes back to the menu before, and a bare digit is enough to change menus while one
  // is open.
  await press('{ArrowRight}3');
  await expect.element(menu('Setup Stock')).toHaveFocus();
  await press('{Escape}');
  await expect.element(screen.getByRole('link', { name: /^A New Bill/ })).toHaveFocus();

  await press(`${ALT('8')}v`);
  await expect.poll(path).toBe('/settings/keyboard');
  await expect.element(screen.getByRole('heading', { name: 'Keyboard Shortcuts' })).toHaveFocus();
  // Alt and 0 lead straight to a screen, without a menu between.
  await press(ALT('0'));
  await expect.poll(path).toBe('/status');
  // The letter opens the inner menu, and Enter takes the entry that has the focus there.
  await press(`${ALT('1')}f{Enter}`);
  await expect.poll(path).toContain('/transactions/invoice-outward/new');
  await page.viewport(1280, 800);
});

test('a menu that is opened while the next screen loads keeps the keys when that screen comes', async () => {
  const { screen, router, path } = await openHome();
  // Not awaited, so that the next press falls into the time of loading.
  void router.navigate({ to: '/settings/keyboard' });
  // Sent at once in the page: a press by way of userEvent is asynchronous, and the screen might be
  // there before it.
  dispatchPress({ key: '1', code: 'Digit1', altKey: true, ctrlKey: false, metaKey: false, shiftKey: false });
  await expect.element(screen.getByRole('heading', { name: 'Keyboard Shortcuts' })).toBeVisible();
  // Once the router is idle the new screen has had its chance to take the focus; the letter below
  // works only if the menu kept it.
  await expect.poll(() => router.state.status).toBe('idle');
  await press('f{Enter}');
  await expect.poll(path).toContain('/transactions/invoice-outward/new');
});

test('whoever types on while the next screen loads finds each key there', async () => {
  const { screen, path } = await openHome();
  await press('2');
  await expect.element(screen.getByRole('menu', { name: 'Setup Accounts' })).toHaveFocus();
  // The menu's first entry, and a name to find there.
  await press('anal');
  await expect.poll(path).toContain('/accounts');
  // The first letter of "anal" chose the menu's entry, and the other three were typed before this
  // field had to be there.
  await expect.element(screen.getByLabelText('Find', { exact: true })).toHaveValue('nal');
});

test('letters typed before the menu has the entry of multi-book sales wait for it', async () => {
  // Left unanswered at first, so that the letters come while the menu still lacks the entry that g
  // stands for.
  const series = lateAnswer<DocumentSeries[]>();
  const { screen, path } = await openHome({ answers: [recorded('document_series', () => series.promise)] });
  await press(`${ALT('1')}g2`);
  // The keys that wait must neither close the menu nor open anything else.
  await expect.element(screen.getByRole('menu', { name: 'Transactions' })).toHaveFocus();
  const transaction_type = { id: 'sale', invoice_type: 'SIN' };
  series.resolve(
    ['A', 'B'].map(multi_key => sampleSeries({ id: multi_key, multi_key, expand: { transaction_type } })),
  );
  // Once the two series are known, the waiting g finds its entry and the 2 takes the second book,
  // B.
  await expect.poll(path).toContain('/new-multi/B');
});

test('an entry with choices opens its list with them, and a press elsewhere closes a menu', async () => {
  const { screen, path } = await openHome({ answers: [answered(readVoucherRegister, { data: [] })] });
  await press(`${ALT('1')}bm`);
  // Both voucher types stand in one parameter; %2C is the comma between them.
  await expect.poll(path).toBe('/transactions/accounting/vouchers?voucher_type=BR%2CCR');
  // Its list takes the focus once it is there.
  await expect.element(screen.getByRole('heading', { level: 1 })).toHaveTextContent('Receipts');
  await userEvent.click(screen.getByRole('button', { name: '4 Financial' }));
  await expect.element(screen.getByRole('menu')).toBeVisible();
  // A press on the screen itself, outside the menu, must close it without Escape.
  await userEvent.click(screen.getByRole('main'));
  await expect.element(screen.getByRole('menu')).not.toBeInTheDocument();
});

test('whoever chooses the screen that is open begins it anew, with the focus at its start', async () => {
  const { screen, path } = await openHome({ answers: [answered(listStockGroups, { data: [] })] });
  await press(`${ALT('3')}c`);
  const find = screen.getByLabelText('Find', { exact: true });
  await expect.element(find).toHaveFocus();
  await press('neem');
  // The search has to be in the address before the screen is chosen again, or there would be
  // nothing to clear.
  await expect.poll(path).toContain('q=neem');
  await press(`${ALT('3')}c`);
  await expect.poll(path).not.toContain('neem');
  // The address alone doesn't show a new beginning: the keys must stand in the search field again,
  // too.
  await expect.element(find).toHaveFocus();
});

test.each<[path: string, width: number, size: TextSizeId]>([
  ['/settings/text-size', 1366, 'larger'],
  ['/settings/text-size', 1024, 'normal'],
  ['/', 390, 'normal'],
])('%s stays within a window %i pixels wide with text "%s"', async (path, width, size) => {
  await page.viewport(width, 700);
  // Set before the app opens, so that its first layout already has this size.
  setTextSize(size);
  const { screen } = await openApp(path);
  await expect.element(screen.getByRole('heading', { level: 1 })).toBeVisible();
  const { scrollWidth, clientWidth } = document.documentElement;
  // Content that reaches past the window's edge makes scrollWidth the larger of the two.
  expect(scrollWidth).toBe(clientWidth);
  // The menu is one line, whatever it has to leave out.
  const entries = [
    ...screen.getByRole('navigation', { name: 'Main menu' }).element().querySelectorAll('a, button'),
  ];
  // Entries on one line share their top edge, so the set of tops has a single member; a second
  // line would add another.
  expect(new Set(entries.map(entry => entry.getBoundingClientRect().top)).size).toBe(1);
  setTextSize('normal');
  await page.viewport(1280, 800);
});

test('"Go to" finds a screen by its name or code, but not from a field', async () => {
  const { screen, path } = await openHome();
  // The code is that of the menus: 8v here opens what Alt+8 and then v open.
  await press(`${ALT_SHIFT('m')}8v{Enter}`);
  await expect.element(screen.getByRole('heading', { name: 'Keyboard Shortcuts' })).toHaveFocus();
  // Parts of words are enough to search by. Down, up and down again ends one entry below the
  // start, so the arrows must work both ways.
  await press(`${ALT_SHIFT('m')}utilit text{ArrowDown}{ArrowUp}{ArrowDown}{Enter}`);
  await expect.poll(path).toBe('/settings/text-size');
  await expect.element(screen.getByRole('radio', { name: /^Normal/ })).toHaveFocus();
  // The focus is on a radio button now, which counts as a field, so the shortcut must not open the
  // dialog.
  await press(ALT_SHIFT('m'));
  await expect.element(screen.getByRole('dialog', { name: 'Go to' })).not.toBeInTheDocument();
});

test('"Go to" begins anew, however soon it is opened again', async () => {
  const { path } = await openHome();
  // Sent in one go, with no wait between closing and opening. If the dialog kept its old text, it
  // would search for 8v8t.
  await press(`${ALT_SHIFT('m')}8v{Escape}${ALT_SHIFT('m')}8t{Enter}`);
  await expect.poll(path).toBe('/settings/text-size');
});

test('the letters of a menu page open its entries, and the digits of Home the menus', async () => {
  const { screen, path, router } = await openHome();
  await press('7');
  await expect.element(screen.getByRole('menu', { name: 'Special Reports' })).toHaveFocus();
  await press('{Escape}');
  await router.navigate({ to: '/transactions' });
  // A menu page puts the focus on its first entry, from where the letters work without Alt.
  await expect.element(screen.getByRole('link', { name: 'B Receipts' })).toHaveFocus();
  await press('f');
  await expect.element(screen.getByRole('menu', { name: 'G S T Outward (Direct)' })).toHaveFocus();
  // With the menus closed the letters belong to the page again, and y opens its list of bills.
  await press('{Escape}{Escape}y');
  await expect.poll(path).toBe('/transactions/invoices');
});

test('a screen is put on Home without its dates, renamed, taken off and brought back', async () => {
  // The %22 are the quotation marks around the date. The search is to be kept with the favourite,
  // the date not.
  const { screen, path, router } = await openApp('/reports/?q=stock&from=%222026-04-01%22');
  await expect.element(screen.getByRole('heading', { name: 'Reports' })).toBeVisible();
  await press(ALT_SHIFT('f'));
  await expect.element(screen.getByLabelText('Name')).toHaveValue('Reports');
  // What is typed replaces the suggested name. The first Enter leads on to the next field, and the
  // second one saves.
  await press('Mine{Enter}For the{Enter}');
  await expect.element(screen.getByRole('button', { name: 'On Home' })).toBeVisible();

  await router.navigate({ to: '/' });
  const mine = screen.getByRole('link', { name: /^C Mine/ });
  // Only q is left: a date kept here would open the report at an old day for ever.
  await expect.element(mine).toHaveAttribute('href', '/reports/?q=stock');
  // End goes to the last favourite, and Alt with the arrow moves it up a place. Letters go by
  // place, so C Mine becomes B Mine.
  await press('{End}{Alt>}{ArrowUp}{/Alt}');
  await expect.element(screen.getByRole('link', { name: /^B Mine/ })).toHaveFocus();
  await press('{Control>}{Delete}{/Control}');
  // The next favourite moves up into the gap, and takes both the letter and the focus.
  await expect.element(screen.getByRole('link', { name: /^B View Bills/ })).toHaveFocus();
  await userEvent.click(screen.getByRole('button', { name: 'Undo' }));
  // Undo restores the place as well as the entry, so the letter is B once more.
  await expect.element(screen.getByRole('link', { name: /^B Mine/ })).toHaveFocus();
  await press('b');
  await expect.poll(path).toBe('/reports/?q=stock');
});

/** An engine whose admin PIN is 2468. */
const lockedEngine = [
  answered(unlockWithAdminPin, ({ body }) =>
    body.pin === '2468'
      ? { token: 'key', idle_seconds: 900 }
      : new Refusal(403, 'This is not the admin PIN.', 'admin_pin_wrong'),
  ),
  answered(finishOnboarding, ({ request }) =>
    request.headers['x-zarvo-admin-unlock'] === 'key'
      ? undefined
      : new Refusal(403, 'The admin PIN is needed.', 'admin_lock_required'),
  ),
  answered(lockAgain, undefined),
];

/**
 * Stands for a company that has done nothing yet. The fields after the spread replace those of the
 * finished one, so their order matters.
 */
const NEW_COMPANY = {
  ...FINISHED_STEPS,
  active: true,
  steps: { details: false, account: false, item: false, bill: false, finished: false },
  books: false,
};

test('a change that the lock refuses asks for the PIN once and is sent again', async () => {
  const { screen, sent } = await openApp('/', {
    answers: [answered(readOnboarding, { data: NEW_COMPANY }), ...lockedEngine],
  });
  await expect.element(screen.getByRole('link', { name: /Your shop’s details/ })).toHaveFocus();
  await press('{Control>}{Delete}{/Control}{Tab}');
  // Skipping sends finishOnboarding, which the locked engine refuses until the request carries the
  // token of the unlocking.
  await userEvent.click(screen.getByRole('button', { name: 'Skip', exact: true }));
  const pin = screen.getByLabelText('PIN', { exact: true });
  await expect.element(pin).toHaveFocus();
  // The letter is dropped and leaves 12, which is too short to be sent.
  await press('1a2{Enter}');
  await expect.element(screen.getByRole('alert')).toHaveTextContent('The PIN is 4 to 8 digits.');
  // The field still held 12, so this makes 1234: long enough to be sent, and refused by the
  // engine.
  await press('34{Enter}');
  await expect.element(screen.getByRole('alert')).toHaveTextContent('This is not the admin PIN.');
  await expect.element(pin).toHaveFocus();
  // The wrong PIN must not stay in front of the new one: 12342468 would be refused as well.
  await press('2468{Enter}');
  await expect.element(screen.getByText('Unlocked')).toBeVisible();
  // Once refused and once repeated by itself; nobody pressed Skip a second time.
  await expect.poll(() => sent(finishOnboarding)).toHaveLength(2);
  const [refused, again] = sent(finishOnboarding).map(({ request }) => request.headers['x-zarvo-request-id']);
  expect(again).toBeTruthy();
  // The repeat carries the id of the refused request, by which both can be known as one change.
  expect(again).toBe(refused);
  await press(ALT_SHIFT('l'));
  await expect.element(screen.getByText('Unlocked')).not.toBeInTheDocument();
  // The sign goes from the screen and the engine is told as well, once.
  await expect.poll(() => sent(lockAgain)).toHaveLength(1);
});

test('an earlier working date stands out in the header until it is taken back', async () => {
  // Only Date is faked: with frozen timers, what waits in the app would never go on. Months count
  // from 0, so 5 is June.
  vi.useFakeTimers({ now: new Date(2026, 5, 15, 15, 5), toFake: ['Date'] });
  const { screen } = await openHome();
  const clock = screen.getByRole('button', { name: /^Working date/ });
  await expect.element(clock).toHaveAccessibleName('Working date 15/06/2026 3:05 pm');
  // A day alone is enough: 14 becomes 14/06/2026, with the month and year of the present date.
  await press(`${ALT_SHIFT('d')}14{Enter}{Enter}`);
  // The name says it as well, so that the difference doesn't rest on looks alone.
  await expect.element(clock).toHaveAccessibleName('Working date 14/06/2026 3:05 pm, not today');
  await press(ALT_SHIFT('d'));
  await userEvent.click(screen.getByRole('button', { name: 'Back to now' }));
  await expect.element(clock).toHaveAccessibleName('Working date 15/06/2026 3:05 pm');

  // Who still has the old year open in April learns why its date stands still.
  vi.setSystemTime(new Date(2027, 3, 1, 9, 0));
  await press(ALT_SHIFT('d'));
  // The clock now says 1 April 2027, a day after the last one that these books can hold.
  await expect.element(screen.getByText('These books end on 31/03/2027')).toBeVisible();
  await press('01042027{Enter}{Enter}');
  const date = screen.getByLabelText('Working date', { exact: true });
  // The refused date keeps the dialog open and brings the focus back to the field, whose
  // description gives the reason.
  await expect.element(date).toHaveFocus();
  await expect.element(date).toHaveAccessibleDescription('These books are of 01-04-2026 to 31-03-2027.');
  // The faked Date would otherwise go on into the next tests.
  vi.useRealTimers();
});

test('the tip of the working date stays in the window, however large the text', async () => {
  setTextSize('huge');
  const { screen } = await openHome();
  const date = screen.getByRole('button', { name: /^Working date/ });
  await userEvent.hover(date);
  const tip = screen.getByRole('tooltip');
  // The name and its shortcut are separate pieces of the tip, and their texts join without a
  // space.
  await expect.element(tip).toHaveTextContent('Working dateAlt+Shift+D');
  expect(tip.element().getBoundingClientRect().right).toBeLessThan(innerWidth);
  // The pointer stays where a test leaves it, so it is moved off the control.
  await userEvent.unhover(date);
  setTextSize('normal');
});

test('a tip goes with the screen whose control it names', async () => {
  const { screen } = await openApp('/transactions');
  await userEvent.hover(screen.getByRole('link', { name: /Drafts/ }));
  const tip = screen.getByRole('tooltip');
  await expect.element(tip).toHaveTextContent('Drafts');
  // The screen changes by a key while the pointer rests, so no leaving of the link can take the
  // tip away.
  await press('z');
  await expect.element(screen.getByRole('heading', { name: /^Drafts/ })).toBeVisible();
  await expect.element(tip).not.toBeInTheDocument();
});

test('a read-only copy shows its notice where only entries are made, and no entry in its menus', async () => {
  const { screen, tabs, asked } = await openApp('/transactions/notes/new?draft=abcdefghijklmno', {
    mode: 'managed_readonly',
  });
  // The address asks for the entry of a note, which this copy can't make, so the notice takes its
  // place.
  await expect.element(screen.getByRole('heading', { name: 'Read-only copy' })).toBeVisible();
  // The draft named in the address isn't lost by being turned away.
  await expect.element(screen.getByText('The entry that you were typing is kept.')).toBeVisible();
  await expect
    .poll(() => tabs.update.mock.lastCall)
    .toEqual([{ title: 'Read-only copy', company: 'Sri Lakshmi Traders', year: '26-27' }]);
  await press(ALT('1'));
  await expect.element(screen.getByRole('menuitem', { name: /Drafts/ })).not.toBeInTheDocument();
  // The first steps are entries too, so a read-only copy doesn't even ask how far they are.
  expect(asked.map(({ path }) => path)).not.toContain('/api/zarvo/onboarding');
});

test('a new company is led from step to step until it finishes', async () => {
  // The answer below reads this variable at each request, so a new value shows when the app asks
  // again.
  let status = { ...NEW_COMPANY, books: true, missing: ['place', 'mobile'] };
  const { screen, path, router } = await openApp('/', {
    answers: [
      answered(readOnboarding, () => ({ data: status })),
      answered(finishOnboarding, () => {
        // From here on the company counts as led through, and Home shows its favourites instead of
        // the steps.
        status = { ...status, active: false };
      }),
      answered(getInvoice, sampleSavedInvoice()),
    ],
  });
  // The engine names fields, and the screen shows their labels: place is City here.
  await expect.element(screen.getByText('Still to fill in: City, Mobile.')).toBeVisible();
  await press('a');
  await expect.poll(path).toBe('/settings/company');
  await expect.element(screen.getByText('Still to fill in: City, Mobile.')).toBeVisible();

  const done = { details: true, account: true, item: true, bill: true, finished: false };
  // Only finishing is left, and the first bill's id tells the step of printing where to lead.
  status = { ...status, missing: [], steps: done, first_bill: 'abc123abc123abc' };
  await router.navigate({ to: '/settings/theme' });
  // The next step is offered on a screen that belongs to none of them, so nobody has to go back to
  // Home for it.
  await expect.element(screen.getByText('Next: Print the bill')).toBeVisible();
  await press(ALT_SHIFT('s'));
  await expect.poll(path).toBe('/transactions/invoices/abc123abc123abc');
  // The same keys lead on from the printed bill: with no step left they finish, and Home opens.
  await press(ALT_SHIFT('s'));
  await expect.poll(path).toBe('/');
  await expect.element(screen.getByRole('link', { name: /^A New Bill/ })).toHaveFocus();
});

test.each([
  ['/accounts/add', 'Account name'],
  ['/transactions/accounting/new?type=journal', 'Narration, row 1'],
])('%s: after a pause of editing the keys go on in the same field', async (address, label) => {
  const { screen, allowEditing } = await openApp(address, {
    answers: [answered(listAccountGroups, { data: [] })],
  });
  const field = screen.getByLabelText(label, { exact: true });
  await userEvent.type(field, 'Ravi');
  allowEditing(false);
  await expect.element(field).toBeDisabled();
  // A browser takes the focus off a field that is disabled, and doesn't give it back by itself.
  await expect.element(field).not.toHaveFocus();
  allowEditing(true);
  // So the app has to remember the field and return the focus once editing goes on.
  await expect.element(field).toHaveFocus();
});

test('Home says why the books of the main device can’t be read, until they can', async () => {
  const message = 'Counter does not have this year open.';
  // Read at each request: the books are refused until it turns true, and then they are answered.
  let isThere = false;
  const { screen } = await openApp('/', {
    mode: 'connected_primary',
    answers: [recorded('company_info', () => (isThere ? COMPANY_INFO : new Refusal(503, message)))],
  });
  // The engine's own words are shown, since they name the device and the reason.
  await expect.element(screen.getByText(message)).toBeVisible();
  isThere = true;
  await userEvent.click(screen.getByRole('button', { name: 'Retry' }));
  await expect.element(screen.getByRole('heading', { name: 'Sri Lakshmi Traders' })).toBeVisible();
});

test('the keys of Home go on when a pause of editing takes away the entry they stood at', async () => {
  const { screen, allowEditing } = await openHome();
  allowEditing(false);
  // New Bill makes an entry, so it goes during the pause. The next favourite moves up to the
  // letter A and gets the focus.
  await expect.element(screen.getByRole('link', { name: /^A View Bills/ })).toHaveFocus();
});

test('the screens start over when the books are read anew', async () => {
  const { screen } = await openApp('/reports/');
  const find = screen.getByLabelText('Find report');
  await userEvent.fill(find, 'ledger');
  reloadAccounting();
  // The typed text belongs to the screen, so an empty field shows that the screen was made anew.
  await expect.element(find).toHaveValue('');
});
