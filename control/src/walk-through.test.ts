/*
 * Runs the service through the moves of a shop's books between computers, by plain calls as
 * devices make them. Each test opens its own shop and follows the authority over it: which device
 * is the main one, at which epoch, and until when its lease holds. Time is a number in the shop's
 * clock that the tests move by hand, so a lease runs out without waiting. The long test is one
 * chain, where each step needs the state that the steps before it left, so a step can't be moved
 * or dropped alone. A 409 stands for a call refused in the present state.
 */
import { run } from '@zarvo/service/database';
import { expect, test } from 'vitest';
import { call, sendBackup } from '../testing/client';
import { install, openShop, readSales, registerDevice, type ShopDevice, sell, signIn } from '../testing/shop';

test('a company moves through two computers and back without losing its books', async () => {
  const shop = await openShop();
  const { clock, storeUrl, ledger, owner } = shop;
  const post = (path: string, device: Pick<ShopDevice, 'headers'>, body: object) =>
    call('POST', `${storeUrl}/${path}`, device.headers, body);
  // Asked with the owner's sign-in alone, so it answers whichever device is the main one at the
  // time.
  const readAuthority = async () => (await call('GET', `${storeUrl}/authority`, owner)).json;
  // Uses A's headers, though A is declared further down: this may be called only after A is
  // registered.
  const latest = async () =>
    (await call('GET', `${storeUrl}/backups/latest?ledger_id=${ledger}`, a.headers)).json;
  // The capture time comes from the test's clock and not from the computer's, so that it agrees
  // with the time the service sees.
  const backUp = (device: ShopDevice, file: string, kind: string, epoch: number) =>
    sendBackup(device, file, { kind, epoch, capturedAt: new Date(clock.now).toISOString() });

  // Signed up: one company that no device keeps yet, with the first backup of its first year.
  const [store] = (await call('GET', `${shop.origin}/api/control/stores`, owner)).json.items;
  expect(store).toMatchObject({ trade_name: 'Asha Seeds', gstin: '36ABCDE1234F1Z5', role: 'owner' });
  // The epoch counts from 0 here and goes up by one with each change of main device: 1 for A, 2
  // for B, 3 for A again.
  expect(store.authority).toMatchObject({ status: 'unassigned', epoch: 0, primary_device_id: '' });
  const seed = store.ledgers[0].latest_verified_backup_id;

  // A becomes the main device, once.
  const a = await registerDevice(shop, owner, 'Counter');
  // A device has to name the backup it starts from for each ledger. Here that is the seed, the
  // only one there is.
  const activation = { device_id: a.id, ack_backups: { [ledger]: seed } };
  const activated = await post('primary/activate', a, activation);
  expect(activated.json).toMatchObject({
    status: 'active',
    epoch: 1,
    primary_label: 'Counter',
    lease_valid: true,
  });
  // The exact match works because the clock stands still until the test moves it.
  expect(Date.parse(activated.json.lease_expires_at)).toBe(clock.now + 60_000);
  // The very same call from the same device is refused too: activation is not a call that can be
  // repeated.
  expect((await post('primary/activate', a, activation)).status).toBe(409);

  // Only A, and only at this epoch, keeps the lease.
  const b = await registerDevice(shop, await signIn(shop.origin), 'Back office');
  clock.now += 8000;
  const renewed = await post('lease/renew', a, { epoch: 1 });
  // A renewal counts a full minute from now and doesn't add to what was left: 8 s after the
  // activation, the lease ends 68 s after it, not 120 s.
  expect(Date.parse(renewed.json.lease_expires_at)).toBe(clock.now + 60_000);
  // The right device with a wrong epoch is refused, and so is the right epoch from another device:
  // both have to match.
  expect((await post('lease/renew', a, { epoch: 0 })).status).toBe(409);
  expect((await post('lease/renew', b, { epoch: 1 })).status).toBe(409);

  // A backs up what it sold, and sends no more than what has changed.
  const booksOfA = await install(a, seed);
  sell(booksOfA, 'cotton seed');
  const first = await backUp(a, booksOfA, 'auto', 1);
  expect(first.json).toMatchObject({ kind: 'auto', verification_status: 'verified', device: a.id, epoch: 1 });
  // The seed's pages are already with the service, so only those that the sale touched go up. A
  // quarter of the file is a generous bound that sending the whole file would break.
  expect(first.sentBytes).toBeLessThan(first.json.source_size / 4);
  expect((await latest()).id).toBe(first.json.id);
  // Read back on the other computer, which shows that a file put together from old and new pages
  // is whole.
  expect(readSales(await install(b, first.json.id))).toEqual(['cotton seed']);

  // B asks for the books; cancelled, A goes on at its own epoch.
  const asked = await post('handoff/start', b, { target_device_id: b.id, epoch: 1 });
  // Asking changes nothing for A yet: the epoch stays, and the list of final backups is empty
  // until A sends one.
  expect(asked.json).toMatchObject({
    status: 'pending',
    epoch: 1,
    target_device_id: b.id,
    final_backups: {},
  });
  const cancelled = await post('handoff/cancel', b, { handoff_id: asked.json.handoff_id });
  // The epoch is still 1, so A needs no new activation to go on renewing and backing up.
  expect(cancelled.json).toMatchObject({ status: 'active', epoch: 1, primary_device_id: a.id });
  // The handoff is gone from the answer altogether, not left in it with a cancelled state.
  expect(cancelled.json).not.toHaveProperty('handoff');

  // Asked again, A stops and sends its final backup; B takes over once A's lease has run out.
  const move = (await post('handoff/start', { headers: owner }, { target_device_id: b.id, epoch: 1 })).json;
  const { handoff_id } = move;
  // A final backup is taken only once A is frozen. Before that A could still sell, and the backup
  // would not be the last word.
  expect((await backUp(a, booksOfA, 'final', 1)).status).toBe(409);
  expect((await post('handoff/freeze', a, { epoch: 1, handoff_id })).json.status).toBe('frozen');
  // Without renewals the lease is sure to end, and that is what B waits for.
  expect((await post('lease/renew', a, { epoch: 1 })).status).toBe(409);
  // This sale is in the final backup but not in the first one, so the sales that B reads later
  // tell which of the two it got.
  sell(booksOfA, 'last bill on A');
  const final = await backUp(a, booksOfA, 'final', 1);
  const accept = { handoff_id, ack_backups: { [ledger]: final.json.id } };
  expect((await readAuthority()).handoff).toMatchObject({
    final_backups: accept.ack_backups,
    final_backup_verification_status: 'verified',
  });
  // The right backup is named, but the lease that A renewed last has not run out: the clock has
  // stood still since.
  expect((await post('handoff/ack', b, accept)).status).toBe(409);
  // This lands exactly on the end set by A's last renewal, and the takeover below is accepted at
  // that instant.
  clock.now += 60_000;
  // With the lease over, the backup alone decides. Starting from the first one would lose the last
  // bill on A.
  expect((await post('handoff/ack', b, { ...accept, ack_backups: { [ledger]: first.json.id } })).status).toBe(
    409,
  );
  expect((await post('handoff/ack', b, accept)).json).toMatchObject({ epoch: 2, primary_device_id: b.id });
  expect(readSales(await install(b, final.json.id))).toEqual(['cotton seed', 'last bill on A']);

  // Whatever A still sends is too late.
  expect((await backUp(a, booksOfA, 'auto', 1)).status).toBe(409);
  // The refused backup has changed nothing: B is still the main device at epoch 2.
  expect(await readAuthority()).toMatchObject({
    epoch: 2,
    primary_device_id: b.id,
    primary_label: 'Back office',
  });

  // B falls silent, and A takes over without what B had not backed up.
  const recovery = { device_id: a.id, ack_backups: accept.ack_backups, acknowledge_data_loss: true };
  // A recovery waits for the silent device's lease as well. B has only just taken over, so the
  // same call succeeds a minute later.
  expect((await post('recovery/activate', a, recovery)).status).toBe(409);
  clock.now += 60_000;
  // The loss has to be acknowledged with a true boolean. A string is a malformed call, hence 400
  // and not 409.
  expect((await post('recovery/activate', a, { ...recovery, acknowledge_data_loss: 'true' })).status).toBe(
    400,
  );
  // Even a recovery that accepts losses has to start from the latest backup, here A's final one,
  // and not from the seed.
  const outdated = { ...recovery, ack_backups: { [ledger]: seed } };
  expect((await post('recovery/activate', a, outdated)).status).toBe(409);
  expect((await post('recovery/activate', a, recovery)).json).toMatchObject({
    epoch: 3,
    primary_device_id: a.id,
  });

  // B is removed: it comes back only by a new sign-in, as another device.
  expect((await post(`devices/${a.id}/remove`, a, {})).status).toBe(409);
  // B can be removed because A has replaced it. The main device itself was refused just above.
  expect((await post(`devices/${b.id}/remove`, a, {})).status).toBe(204);
  const refused = await call('GET', `${storeUrl}/authority`, b.headers);
  expect(refused).toMatchObject({ status: 403, json: { code: 'DEVICE_REMOVED' } });
  expect(await post('devices', b, { label: 'Back office' })).toMatchObject({ status: 403 });
  // The list of stores doesn't refuse the removed device's sign-in but answers with nothing in it.
  expect((await call('GET', `${shop.origin}/api/control/stores`, b.headers)).json.items).toEqual([]);
  const back = await registerDevice(shop, await signIn(shop.origin), 'Back office');
  // The label is the same, but the id is new, so what was closed to the removed device stays
  // closed to it.
  expect(back.id).not.toBe(b.id);
  expect((await call('GET', `${storeUrl}/authority`, back.headers)).status).toBe(200);

  // What a restore replaces is kept, but never taken for the newest books.
  const replaced = await backUp(a, booksOfA, 'before_restore', 3);
  // Listed newest first. The four kinds are also proof that the refused backups, the early final
  // one and the late one from A, left nothing behind.
  const { items } = (await call('GET', `${storeUrl}/ledgers/${ledger}/backups`, owner)).json;
  expect(items.map(({ kind }: { kind: string }) => kind)).toEqual([
    'before_restore',
    'final',
    'auto',
    'seed',
  ]);
  expect(items[0].id).toBe(replaced.json.id);
  // The backup made before the restore is newer, yet the final one still counts as the latest.
  expect((await latest()).id).toBe(final.json.id);
});

test('a lost main device is waited for a minute, also where the clock was put back by days since', async () => {
  const shop = await openShop();
  const { clock, storeUrl, ledger, owner } = shop;
  const [counter, office] = [
    await registerDevice(shop, owner, 'Counter'),
    await registerDevice(shop, owner, 'Office'),
  ];
  const backup = (await call('GET', `${storeUrl}/authority`, owner)).json.last_verified_backup_id;
  // Both ways take the same body here; the acknowledged loss matters to a recovery and does no
  // harm to a first activation.
  const become = ({ id, headers }: typeof counter, way: string) =>
    call('POST', `${storeUrl}/${way}/activate`, headers, {
      device_id: id,
      ack_backups: { [ledger]: backup },
      acknowledge_data_loss: true,
    });
  expect((await become(counter, 'primary')).status).toBe(200);
  clock.now += 30_000;
  // Half of the counter's minute is still to run.
  expect((await become(office, 'recovery')).status).toBe(409);
  // The lease's end now lies three days and 30 s ahead. Compared with the clock alone, it would
  // keep the office waiting all that time.
  clock.now -= 3 * 24 * 3_600_000;
  expect((await call('GET', `${storeUrl}/authority`, owner)).json).toMatchObject({
    lease_valid: false,
    lease_left_ms: 0,
  });
  // The recovery is accepted at once, in line with the lease reported as over.
  expect((await become(office, 'recovery')).status).toBe(200);
});

test('of two devices that become the main device in the same instant, one does', async () => {
  const shop = await openShop();
  const devices = [
    await registerDevice(shop, shop.owner, 'Counter'),
    await registerDevice(shop, shop.owner, 'Back office'),
  ];
  const seed = (await call('GET', `${shop.storeUrl}/authority`, shop.owner)).json.last_verified_backup_id;
  // Both calls are under way before either is answered, so the service itself has to let one of
  // them through and refuse the other.
  const answers = await Promise.all(
    devices.map(({ id, headers }) =>
      call('POST', `${shop.storeUrl}/primary/activate`, headers, {
        device_id: id,
        ack_backups: { [shop.ledger]: seed },
      }),
    ),
  );
  // Sorted, because either device may win.
  expect(answers.map(({ status }) => status).sort()).toEqual([200, 409]);
  const winner = answers.find(({ status }) => status === 200);
  const authority = (await call('GET', `${shop.storeUrl}/authority`, shop.owner)).json;
  // Epoch 1 and not 2: the refused call has not counted as a second change.
  expect(authority).toMatchObject({ epoch: 1, primary_device_id: winner?.json.primary_device_id });
});

test('the books of an older application are taken in once, with their latest backups', async () => {
  const { control, store, storeUrl, ledger, owner } = await openShop();
  // Set straight in the database, since a shop opened for a test is already past this state.
  run(control.database, "UPDATE stores SET status = 'unmanaged' WHERE id = ?", store);
  const seed = (await call('GET', `${storeUrl}/authority`, owner)).json.last_verified_backup_id;
  const enroll = (backup: string) =>
    call('POST', `${storeUrl}/enroll`, owner, {
      ack_backups: { [ledger]: backup },
      acknowledge_existing_data: true,
    });
  // A wrong backup is refused and leaves the store as it was, so the right one can still enroll it
  // next.
  expect((await enroll('another-backup')).status).toBe(409);
  // The store ends up where a newly signed-up one starts: at epoch 0, waiting for a device to
  // become the main one.
  expect((await enroll(seed)).json).toMatchObject({ status: 'unassigned', epoch: 0 });
  expect((await enroll(seed)).status).toBe(409);
});
