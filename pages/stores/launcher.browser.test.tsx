import { DEVICE_REMOVED } from '@zarvo/native-contract/control/devices';
import type { OperationProgress } from '@zarvo/native-contract/ledger-session';
import { afterEach, expect, onTestFinished, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { applyDesktopContext } from '~/runtime/desktop-tab/tab-context';
import { dropSharedFiles, getSharedFiles, startSharedFileIntake } from '~/runtime/host/shared-files';
import { activeSession, setActiveSession } from '~/runtime/session/active-session';
import { DesktopLauncher } from './desktop-launcher';
import { authorityOf, moveTo, storeOf, yearOf } from './testing/sample-stores';
import { ACCOUNT, forgetShop, HERE, newStore, scriptShop, showInPage } from './testing/scripted-shop';

afterEach(forgetShop);

const editedHere = authorityOf({ primary_device_id: HERE, primary_label: 'Counter PC' });

async function showLauncher() {
  const onOpened = vi.fn();
  const { screen } = await showInPage(<DesktopLauncher onOpened={onOpened} />);
  return { screen, onOpened };
}

async function createCompany(screen: Awaited<ReturnType<typeof showLauncher>>['screen']) {
  await expect.element(screen.getByLabelText('Email')).toHaveFocus();
  await userEvent.keyboard('{F9}');
  await expect.element(screen.getByLabelText('Your name')).toHaveFocus();
  await userEvent.keyboard('Asha{Enter}Seeds{Enter}{Enter}37ABCDE1234F1ZZ{Enter}Guntur{Enter}a@b.in{Enter}');
  await userEvent.keyboard('twelve chars{F3}');
}

test('a new user types a company in and stands in its first year', async () => {
  const { shop, bridge } = scriptShop({ signedIn: false });
  let tries = 0;
  shop.service['POST /api/control/signup'] = () => {
    tries += 1;
    if (tries === 1) {
      const refusal = { 'store.gstin': { message: 'enter the 15-character GSTIN' } };
      return { status: 400, body: { message: 'The value of "store.gstin" is not usable.', data: refusal } };
    }
    shop.stores = [newStore()];
    return { body: { store_id: 'new', ledger_id: 'year-25', verification_status: 'verified' } };
  };
  const { screen, onOpened } = await showLauncher();
  await expect.element(screen.getByLabelText('Email')).toHaveFocus();
  await userEvent.keyboard('{F9}');
  await expect.element(screen.getByLabelText('Your name')).toHaveFocus();

  await userEvent.keyboard('{F3}');
  await expect.element(screen.getByRole('alert')).toBeVisible();
  await userEvent.keyboard('Asha{Escape}{Escape}');
  await expect.element(screen.getByLabelText('Email')).toHaveFocus();
  await userEvent.keyboard('a@b.in{F9}');
  await expect.element(screen.getByLabelText('Your name')).toHaveValue('Asha');
  await userEvent.keyboard('{Enter}Seeds{Enter}');
  await expect.element(screen.getByLabelText('Legal name')).toHaveValue('Seeds');
  await userEvent.keyboard('{Enter}37a{Enter}');
  await expect.element(screen.getByRole('alert')).toHaveTextContent('Enter the 15-character GSTIN');
  await userEvent.keyboard('37abcde1234f1z5{Enter}Guntur{Enter}{Enter}');
  await userEvent.keyboard('twelve chars{Enter}{Enter}{Enter}');
  await expect.element(screen.getByLabelText('GSTIN')).toHaveFocus();
  await expect.element(screen.getByLabelText('GSTIN')).toHaveAccessibleDescription(/it would end in Z/);
  expect(shop.sent.filter(({ call }) => call.endsWith('/signup'))).toEqual([]);
  await userEvent.keyboard('{Pause}{F3}');

  await expect.element(screen.getByRole('alert')).toHaveTextContent('Enter the 15-character GSTIN');
  await expect.element(screen.getByLabelText('GSTIN')).toHaveFocus();
  await expect.element(screen.getByLabelText('Place')).toHaveValue('Guntur');
  await userEvent.keyboard('{F3}');

  await expect.poll(() => onOpened).toHaveBeenCalledOnce();
  expect(activeSession()).toMatchObject({ mode: 'managed_primary', storeId: 'new', ledgerId: 'year-25' });
  expect(bridge.registerDevice).toHaveBeenCalledExactlyOnceWith({
    storeId: 'new',
    label: 'Counter PC',
    replace: false,
  });
  expect(bridge.deviceAction).toHaveBeenCalledExactlyOnceWith({
    storeId: 'new',
    action: 'activate',
    body: { device_id: HERE, ack_backups: { 'year-25': 'backup-2' } },
  });
  const [first, second] = shop.sent.filter(({ call }) => call.endsWith('/signup'));
  expect(first?.body).toEqual(second?.body);
  expect(first?.body).toMatchObject({
    email: 'a@b.in',
    store: { gstin: '37ABCDE1234F1Z5', legal_name: 'Seeds', place: 'Guntur' },
  });
});

test('whoever creates a second company after a sign-out stands in that one', async () => {
  const before = storeOf({ store_id: 'first', authority: editedHere });
  const { shop, bridge } = scriptShop({ stores: [before], signedIn: false });
  setActiveSession(await bridge.openLedger({ storeId: 'first', ledgerId: 'year-25' }));
  setActiveSession(null);
  shop.service['POST /api/control/signup'] = () => {
    shop.stores = [before, newStore()];
    return { body: { store_id: 'new', ledger_id: 'year-25', verification_status: 'verified' } };
  };
  const { screen, onOpened } = await showLauncher();
  await createCompany(screen);
  await expect.poll(() => onOpened).toHaveBeenCalledOnce();
  expect(activeSession()).toMatchObject({ storeId: 'new' });
  // The desktop would else open this tab's year again.
  expect(bridge.closeLedger).toHaveBeenCalledOnce();
});

test('a second company with a known GSTIN takes two saves', async () => {
  const { shop } = scriptShop({ signedIn: false });
  const told = 'This account has Seeds, Guntur, with this GSTIN already.';
  shop.service['POST /api/control/signup'] = ({ asks_about_gstin: asks }) => {
    if (asks) {
      return {
        status: 409,
        body: { code: 'GSTIN_KNOWN', message: told, data: { 'store.gstin': { message: told } } },
      };
    }
    shop.stores = [newStore()];
    return { body: { store_id: 'new', ledger_id: 'year-25', verification_status: 'verified' } };
  };
  const { screen, onOpened } = await showLauncher();
  await createCompany(screen);
  await expect.element(screen.getByText(told)).toBeVisible();
  await expect.element(screen.getByLabelText('GSTIN')).toHaveFocus();
  expect(onOpened).not.toHaveBeenCalled();
  await userEvent.keyboard('{Pause}{F3}');
  await expect.poll(() => onOpened).toHaveBeenCalledOnce();
});

test('a wrong password is said beside the field, and the year opens with the right one', async () => {
  const { shop } = scriptShop({ signedIn: false, stores: [storeOf({ authority: editedHere })] });
  const signIn = 'POST /api/collections/users/auth-with-password';
  shop.service[signIn] = () => ({ status: 400, body: { message: 'Failed.' } });
  const { screen, onOpened } = await showLauncher();
  await expect.element(screen.getByLabelText('Email')).toHaveFocus();
  await userEvent.keyboard('a@b.in{Enter}not right{Enter}');
  await expect.element(screen.getByRole('alert')).toHaveTextContent('The email or password is wrong.');
  await expect.element(screen.getByLabelText('Password')).toHaveFocus();
  delete shop.service[signIn];
  await userEvent.keyboard('right one{Enter}');
  await expect.poll(() => onOpened).toHaveBeenCalledOnce();
});

test('whoever has typed all before the computer has said what it is need not send it again', async () => {
  const { bridge } = scriptShop({ signedIn: false, stores: [storeOf({ authority: editedHere })] });
  const environment = await bridge.getEnvironment();
  let tell = (_: typeof environment): void => undefined;
  bridge.getEnvironment.mockReturnValueOnce(
    new Promise(resolve => {
      tell = resolve;
    }),
  );
  const { screen, onOpened } = await showLauncher();
  await expect.element(screen.getByLabelText('Email')).toHaveFocus();
  await userEvent.keyboard('a@b.in{Enter}right one{F3}');
  await expect.element(screen.getByRole('button', { name: 'Please wait…' })).toBeVisible();
  tell(environment);
  await expect.poll(() => onOpened).toHaveBeenCalledOnce();
});

test('without the network the main device opens its books, and any other one says who does', async () => {
  const showOffline = async (primary_device_id: string) => {
    const store = storeOf({
      authority: { ...editedHere, primary_device_id, primary_label: 'Office' },
      ledgers: [yearOf({ latest_verified_backup_id: '' })],
    });
    localStorage.setItem(`zarvo.launcher.stores.${ACCOUNT.userId}`, JSON.stringify([store]));
    scriptShop({ stores: [store] }).shop.online = false;
    return showLauncher();
  };
  const { screen } = await showOffline('office');
  await expect.element(screen.getByRole('alert')).toHaveTextContent('Only the main device (Office) opens');
  await forgetShop();
  const { onOpened } = await showOffline(HERE);
  await expect.poll(() => onOpened).toHaveBeenCalledOnce();
});

test('what keeps the books from opening stands there with the step that mends it', async () => {
  const { shop, bridge } = scriptShop();
  const { screen, onOpened } = await showLauncher();
  await expect.element(screen.getByText('No companies in this account.')).toBeVisible();
  await expect.element(screen.getByRole('button', { name: 'Create your store' })).toBeVisible();

  bridge.registerDevice.mockRejectedValueOnce(new Error('This company takes no more devices.'));
  shop.stores = [newStore()];
  await userEvent.click(screen.getByRole('button', { name: 'Try again' }));
  await expect.element(screen.getByRole('alert')).toHaveTextContent('This company takes no more devices.');
  await userEvent.click(screen.getByRole('button', { name: 'Try again' }));
  await expect.poll(() => onOpened).toHaveBeenCalledOnce();
});

test('a sign-in that has run out leads to a new one', async () => {
  const { shop } = scriptShop();
  shop.service['GET /api/control/stores'] = () => ({ status: 401, body: { message: 'No.' } });
  const { screen } = await showLauncher();
  await expect
    .element(screen.getByRole('alert'))
    .toHaveTextContent('Your sign-in has run out. Sign out, then sign in again.');
  await userEvent.click(screen.getByRole('button', { name: 'Sign in again' }));
  await expect.element(screen.getByRole('heading')).toHaveTextContent('Sign in to Zarvo');
});

test('a device that was removed leads to a new sign-in, and to no second company', async () => {
  const { shop } = scriptShop();
  localStorage.setItem('zarvo.launcher.store', 'lakshmi');
  shop.service['GET /api/control/stores/lakshmi/authority'] = () => ({
    status: 403,
    body: { message: 'No.', code: DEVICE_REMOVED },
  });
  const { screen } = await showLauncher();
  await expect
    .element(screen.getByRole('alert'))
    .toHaveTextContent('This device was removed from the company: sign in again to add it back.');
  await expect.element(screen.getByRole('button', { name: 'Sign in again' })).toHaveFocus();
  await expect.element(screen.getByRole('button', { name: 'Create your store' })).not.toBeInTheDocument();
});

test('books on their way to this device are taken over by themselves', async () => {
  const handoff = moveTo(HERE, { final_backups: { 'year-25': 'last' } });
  const authority = authorityOf({ status: 'frozen', primary_device_id: 'office', epoch: 4, handoff });
  const { bridge } = scriptShop({ stores: [storeOf({ authority, ledgers: [yearOf()] })] });
  const { onOpened } = await showLauncher();
  await expect.poll(() => onOpened).toHaveBeenCalled();
  expect(bridge.deviceAction).toHaveBeenCalledExactlyOnceWith({
    storeId: 'lakshmi',
    action: 'handoff-ack',
    body: { handoff_id: 'move', ack_backups: { 'year-25': 'last' } },
  });
});

test('files shared from another application ask for their company before any books open', async () => {
  const { bridge } = scriptShop({
    stores: [
      storeOf({ authority: editedHere }),
      storeOf({ authority: editedHere, store_id: 'annapurna', trade_name: 'Annapurna Seeds' }),
    ],
  });
  const files = [{ name: 'bill.pdf', mimeType: 'application/pdf', size: 1_000 }];
  Object.assign(bridge, { sharedFiles: async () => ({ id: 'a', files, skipped: 0 }) });
  startSharedFileIntake(() => undefined);
  await expect.poll(() => getSharedFiles().shared).not.toBeNull();
  const { screen, onOpened } = await showLauncher();
  await expect.element(screen.getByText('bill.pdf')).toBeVisible();
  await expect.element(screen.getByRole('button', { name: /^Annapurna Seeds/ })).toHaveFocus();
  expect(bridge.openLedger).not.toHaveBeenCalled();
  await userEvent.keyboard('{ArrowDown}{ArrowUp}{Enter}');
  await expect.poll(() => onOpened).toHaveBeenCalledOnce();
  expect(activeSession()?.storeId).toBe('annapurna');
  dropSharedFiles('a');
});

test('books that take long to come back with their tab say how far they are', async () => {
  const { bridge } = scriptShop({ stores: [storeOf({ authority: editedHere })] });
  let tell = (_: OperationProgress) => {};
  Object.assign(bridge, {
    onOperationProgress: (listener: typeof tell) => {
      tell = listener;
      return () => undefined;
    },
  });
  const year = { storeId: 'shop', ledgerId: 'year' };
  applyDesktopContext({
    tabId: 'tab',
    account: ACCOUNT,
    restore: { ledger: { ...year, mode: 'local' }, url: '/' },
  });
  onTestFinished(() => applyDesktopContext({ tabId: null }));
  const { screen } = await showLauncher();
  const status = screen.getByRole('status');
  await expect.element(status).toHaveTextContent('Reopening your tabs…');
  tell({ ...year, phase: 'lifting', receivedBytes: 1, totalBytes: 4 });
  await expect.element(status).toHaveTextContent('Preparing the books for this version of Zarvo.');
  await expect.element(screen.getByRole('progressbar')).toHaveAttribute('aria-valuenow', '25');
});
