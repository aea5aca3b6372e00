/*
 * Drives the devices view in a real browser against a scripted shop, mostly by keyboard. Each test
 * scripts the stores, mounts the view through `showDevices`, and then checks three things: what
 * the page says, where the focus lands, and which calls reached the service or the bridge.
 * `showBackups` builds on `showDevices` for the tests about restore points. Focus is checked so
 * often because the next key press depends on it.
 */
import type { BackupRecord } from '@zarvo/native-contract/backup-record';
import { afterEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import '~/app/page.css';
import { QuestionDialog } from '~/kit/question/question-dialog';
import { DevicesAndBackups } from './devices/devices-and-backups';
import { useStoreDirectory } from './store-directory';
import { authorityOf, moveTo, storeOf } from './testing/sample-stores';
import { forgetShop, HERE, scriptShop, showInPage } from './testing/scripted-shop';

afterEach(forgetShop);

const device = (device_id: string, label: string) => ({
  device_id,
  label,
  revoked: false,
  created_at: '2025-05-02T05:00:00Z',
  last_seen_at: '2025-06-01T05:00:00Z',
});
const DEVICES = [device(HERE, 'Counter PC'), device('office', 'Office'), device('phone', 'Phone')];
/**
 * Spread into an authority, this gives the main device a lease that is still valid.
 */
const HELD = { lease_valid: true, lease_left_ms: 50_000, lease_expires_at: '2025-06-01T05:00:00Z' };
const keptBy = (primary_device_id: string, primary_label: string) =>
  authorityOf({ primary_device_id, primary_label, epoch: 3, ...HELD });

/**
 * `useStoreDirectory` is a hook, so it needs a component around it to supply the `account` prop.
 */
function Devices({ onOpened }: { onOpened: () => void }) {
  return <DevicesAndBackups account={useStoreDirectory()} onOpened={onOpened} />;
}

/**
 * Returns once the grid has both the focus and its rows, so a test can begin with key presses at
 * once. `QuestionDialog` is mounted alongside because the view's questions appear in it.
 */
async function showDevices() {
  const onOpened = vi.fn();
  const { screen } = await showInPage(
    <main id="main-content" tabIndex={-1}>
      <Devices onOpened={onOpened} />
      <QuestionDialog />
    </main>,
  );
  const grid = screen.getByRole('grid', { name: 'Devices' });
  await expect.element(grid).toHaveFocus();
  await expect.element(grid).toHaveTextContent('Phone');
  return { screen, grid, onOpened };
}

test('a device is renamed and removed by keys; those with the books stay', async () => {
  // Two stores share the same devices, so that the rename below has more than one place to reach.
  const { shop } = scriptShop({
    stores: [
      storeOf({ authority: keptBy('office', 'Office'), devices: DEVICES }),
      storeOf({ store_id: 'second', trade_name: 'Zenith', devices: DEVICES }),
    ],
  });
  const { screen, grid } = await showDevices();
  await expect.element(grid).toHaveTextContent('This device');
  // Tries to remove this device and then, one row down, the office computer that keeps the books.
  // Neither may bring up the question.
  await userEvent.keyboard('{Control>}{Delete}{/Control}{ArrowDown}{Control>}{Delete}{/Control}');
  await expect.element(screen.getByRole('alertdialog')).not.toBeInTheDocument();

  await userEvent.keyboard('{ArrowUp}{F6}');
  await expect.element(screen.getByLabelText('Name of this device')).toHaveFocus();
  // Opening the name field must not make the page taller than the window.
  await expect.poll(() => document.documentElement.scrollHeight).toBeLessThanOrEqual(innerHeight);
  // The calls below carry exactly `Till 1`, so the typing replaced the old name and wasn't added
  // to it.
  await userEvent.keyboard('Till 1{Enter}');
  await expect.element(grid).toHaveFocus();
  // One rename goes out for each store. As the whole list is compared, this also shows that the
  // two refused removals sent nothing.
  expect(shop.sent).toEqual(
    ['lakshmi', 'second'].map(store => ({
      call: `POST /api/control/stores/${store}/devices/${HERE}/label`,
      body: { label: 'Till 1' },
    })),
  );

  await userEvent.keyboard('{End}{Control>}{Delete}{/Control}');
  // The focus starts on Cancel, so an Enter pressed out of habit removes nothing; Tab leads on to
  // the removal.
  await expect.element(screen.getByRole('button', { name: 'Cancel' })).toHaveFocus();
  await userEvent.keyboard('{Tab}{Enter}');
  await expect.element(screen.getByText('Phone can no longer open Sri Lakshmi Traders.')).toBeVisible();
  await expect.element(grid).toHaveFocus();
});

test('books are moved here only once the user has said what that means', async () => {
  const { shop } = scriptShop({
    stores: [storeOf({ authority: keptBy('office', 'Office'), devices: DEVICES })],
  });
  const { screen } = await showDevices();
  await userEvent.click(screen.getByRole('button', { name: 'Make this the main device…' }));
  const move = screen.getByRole('button', { name: 'Move the books here' });
  // Stays disabled until the box that names the consequence is ticked.
  await expect.element(move).toBeDisabled();
  await userEvent.click(screen.getByLabelText('This device replaces Office'));
  await userEvent.click(move);
  // The epoch sent is the 3 from `keptBy`, and the target is this device.
  await expect
    .poll(() => shop.sent)
    .toEqual([
      {
        call: 'POST /api/control/stores/lakshmi/handoff/start',
        body: { target_device_id: HERE, epoch: 3 },
      },
    ]);
});

test('a cancelled move leaves the keys with the list, as its button goes', async () => {
  // A frozen authority with a handoff to this device is a move under way, which is what offers the
  // cancel button.
  const authority = { ...keptBy('office', 'Office'), status: 'frozen' as const, handoff: moveTo(HERE) };
  const { shop } = scriptShop({ stores: [storeOf({ authority, devices: DEVICES })] });
  const { screen, grid } = await showDevices();
  const cancel = screen.getByRole('button', { name: 'Cancel the move' });
  await userEvent.keyboard('{Shift>}{Tab}{/Shift}');
  await expect.element(cancel).toHaveFocus();
  await userEvent.keyboard('{Enter}');
  await expect.poll(() => shop.sent).toHaveLength(1);
  // The focused button vanishes with the move. Without a deliberate hand-over the focus would fall
  // to the body and the list's keys would stop working.
  await expect.element(grid).toHaveFocus();
});

test('whoever takes over hears what to enter again, and can shut a stolen computer out', async () => {
  // Leaves out `HELD`, unlike the tests above. The page then offers to take over, where with a
  // valid lease it offered to move the books.
  const authority = authorityOf({ primary_device_id: 'office', primary_label: 'Office', epoch: 3 });
  const { shop } = scriptShop({ stores: [storeOf({ authority, devices: DEVICES })] });
  const { screen, onOpened } = await showDevices();
  await userEvent.click(screen.getByRole('button', { name: 'Take over on this device…' }));
  await expect.element(screen.getByText('Office edits through this device from then on.')).toBeVisible();
  await userEvent.click(screen.getByLabelText('Work saved on Office after its last backup is lost'));
  await userEvent.click(screen.getByRole('button', { name: 'Take over', exact: true }));
  await expect.poll(() => onOpened).toHaveBeenCalledOnce();
  await expect
    .element(screen.getByText(/last backup, of 10-06-2025 09:05\. What was saved later/).first())
    .toBeVisible();

  // Serves both as the key for scripting an answer and as the filter for counting the calls.
  const removal = 'POST /api/control/stores/lakshmi/devices/office/remove';
  const answerRemoval = async (answer: 'Remove' | 'Cancel') => {
    await userEvent.click(screen.getByText('Remove it…'));
    await expect.element(screen.getByText('Remove Office? Office can no longer open')).toBeVisible();
    await userEvent.click(screen.getByRole('button', { name: answer, exact: true }));
  };
  // Whoever looks first which computer that is finds the offer again.
  await answerRemoval('Cancel');
  // Makes the service refuse, to show that a failed removal tells the reason and leaves the offer
  // in place for the next try.
  shop.service[removal] = () => ({ status: 500, body: { message: 'Not now.' } });
  await answerRemoval('Remove');
  await expect.element(screen.getByText('Not now.').first()).toBeVisible();
  // Without the override the shop's usual answer applies again, and the removal succeeds.
  delete shop.service[removal];
  await answerRemoval('Remove');
  await expect
    .element(screen.getByText('Office can no longer open Sri Lakshmi Traders.').first())
    .toBeVisible();
  // Of the three answers, the refused removal and the successful one reached the service; the
  // cancelled one sent nothing.
  expect(shop.sent.filter(({ call }) => call === removal)).toHaveLength(2);
});

/** The restore points of a shop whose main device is this one, which has one. */
async function showBackups(isOnline = true) {
  // The year listed in `open_elsewhere` is what brings up the warning about others in the restore
  // question.
  const authority = { ...keptBy(HERE, 'Counter PC'), open_elsewhere: ['year-25'] };
  const { shop, bridge } = scriptShop({ stores: [storeOf({ authority, devices: DEVICES })] });
  const backup: Partial<BackupRecord> = {
    id: 'backup-1',
    captured_at: '2025-06-09T04:30:00Z',
    verification_status: 'verified',
    kind: 'auto',
    source_size: 2_097_152,
  };
  shop.service['GET /api/control/stores/lakshmi/ledgers/year-25/backups'] = () => ({
    body: { items: [backup], next_cursor: '' },
  });
  const { screen, onOpened } = await showDevices();
  // The connection is cut only after the devices have loaded, so it is the request for backups
  // that meets the outage.
  shop.online = isOnline;
  await userEvent.keyboard('{F5}');
  // Captured at 04:30 UTC; India is 5:30 ahead, which gives 10:00 on the same day.
  const point = screen.getByText('09-06-2025 10:00');
  // Offline the point can't show yet. The locator is returned all the same and looks the text up
  // when a test waits for it.
  if (isOnline) await expect.element(point).toBeVisible();
  return { bridge, screen, onOpened, shop, point };
}

test('restore points that cannot be read say why, and come by themselves', async () => {
  const { shop, screen, point } = await showBackups(false);
  const said = 'Unable to reach the Zarvo account service. They come by themselves once it answers.';
  await expect.element(screen.getByText(said)).toBeVisible();
  // No key follows, so the list has to recover without the user's help.
  shop.online = true;
  await expect.element(point).toBeVisible();
});

test.each([
  { told: 'The data it replaced was backed up first.', isReplacedKept: true },
  { told: 'What was saved later is missing: look at your last bills', isReplacedKept: false },
])('the main device goes back to a restore point, and hears: $told', async ({ told, isReplacedKept }) => {
  const { bridge, screen, onOpened } = await showBackups();
  // `isReplacedKept` alone decides which of the two messages `restoreBackup` shows on a main
  // device.
  bridge.restore.mockResolvedValue({ isReplacedKept });
  await userEvent.keyboard('{Enter}');
  await expect
    .element(screen.getByRole('heading', { name: 'Restore 2025-26 to 09-06-2025 10:00?' }))
    .toBeVisible();
  await expect.element(screen.getByText('Others have these books open at this moment')).toBeVisible();
  await userEvent.click(screen.getByRole('button', { name: 'Restore', exact: true }));
  await expect.poll(() => onOpened).toHaveBeenCalledOnce();
  const year = { storeId: 'lakshmi', ledgerId: 'year-25' };
  // No `pin` is expected, as `restoreBackup` leaves it out where the books don't ask for one.
  expect(bridge.restore).toHaveBeenCalledExactlyOnceWith({ ...year, backupId: 'backup-1' });
  // The main device has restored its books in place, so it opens them without a `backupId`; only
  // another device would pass one.
  expect(bridge.openLedger).toHaveBeenCalledExactlyOnceWith({ ...year, mode: 'local' });
  await expect.element(screen.getByText(told).first()).toBeVisible();
});

test('books with an admin PIN are restored once it is typed', async () => {
  const { bridge, screen, onOpened } = await showBackups();
  // Accepts a single PIN, so the check made before anything is typed fails and the dialog has to
  // ask.
  bridge.mayRestore.mockImplementation(async ({ pin }) => pin === '2468');
  const restore = async () => {
    await userEvent.keyboard('{Enter}');
    await userEvent.click(screen.getByRole('button', { name: 'Restore', exact: true }));
    await expect.element(screen.getByLabelText('PIN', { exact: true })).toHaveFocus();
  };
  await restore();
  await userEvent.keyboard('{Escape}');
  await expect.element(screen.getByText(/Nothing was changed/)).toBeVisible();
  // Giving up returns the focus to the list, and the second `restore()` relies on that, since it
  // begins with Enter.
  await expect.element(screen.getByRole('grid', { name: 'Restore points' })).toHaveFocus();

  await restore();
  await userEvent.keyboard('1357{Enter}');
  await expect.element(screen.getByText('This is not the admin PIN.')).toBeVisible();
  // A wrong PIN is caught by `mayRestore` inside the dialog, before any restore is attempted.
  expect(bridge.restore).not.toHaveBeenCalled();
  await expect.element(screen.getByLabelText('PIN', { exact: true })).toHaveFocus();
  await userEvent.keyboard('2468{Enter}');
  await expect.poll(() => onOpened).toHaveBeenCalledOnce();
  // Matching the whole list of calls shows that there was one restore, and that it carried the
  // second PIN without remains of the first.
  expect(bridge.restore.mock.calls).toMatchObject([[{ backupId: 'backup-1', pin: '2468' }]]);
});
