/*
 * Checks who gets at a company's stores, devices, backups and wallet, and what a new password or a
 * removed device takes away from whom. Each test opens a service of its own and mostly calls it
 * over HTTP; some reach into its control object or database for what no call here does. Time only
 * moves when a test moves the shop's clock, and command runs a command beside the service on the
 * same data. Several sign-ins of one account play different people, such as the owner and the
 * clerk.
 */
import { run, value } from '@zarvo/service/database';
import { hashPassword } from '@zarvo/service/passwords';
import { expect, test } from 'vitest';
import { call, sendBackup } from '../../testing/client';
import {
  APRIL,
  command,
  install,
  NEW_COMPANY,
  openService,
  openShop,
  PASSWORD,
  registerDevice,
  signIn,
  signUp,
} from '../../testing/shop';
import { accountByPassword, changePassword } from './accounts';
import { putEverybodyOut } from './put-out';
import { beginSignIn } from './tokens';
import { TryLimit } from './try-limit';
import { enterInWallet } from './wallet';

const DAY_MS = 24 * 3_600_000;

/** Every call on a store, with what it needs to get past the check of its input. */
function callsOnStore(at: { ledger: string; backup: string; device: string }) {
  const { ledger, backup, device } = at;
  const ack_backups = { [ledger]: backup };
  // No such move exists. A worker still gets 403 for it, which shows that his role is checked
  // before the move is looked up.
  const handoff_id = 'a-move';
  // As long as one SHA-256 digest, which gets the calls that take digests past the check of their
  // length.
  const digest = Buffer.alloc(32);
  const newBackup = new URLSearchParams({
    epoch: '1',
    kind: 'auto',
    sha256: 'a'.repeat(64),
    source_size: '4096',
    captured_at: new Date(APRIL).toISOString(),
  });
  return {
    managing: [
      ['POST', `devices/${device}/label`, { label: 'Mine' }],
      ['POST', `devices/${device}/renew`],
      ['POST', `devices/${device}/remove`],
      ['POST', 'primary/activate', { device_id: device, ack_backups }],
      ['POST', 'handoff/start', { target_device_id: device, epoch: 1 }],
      ['POST', 'handoff/ack', { handoff_id, ack_backups }],
      ['POST', 'handoff/cancel', { handoff_id }],
      ['POST', 'recovery/activate', { device_id: device, ack_backups, acknowledge_data_loss: true }],
      ['POST', 'enroll', { ack_backups, acknowledge_existing_data: true }],
    ],
    other: [
      ['GET', 'authority'],
      ['POST', 'devices', { label: 'Mine' }],
      ['POST', 'lease/renew', { epoch: 1 }],
      ['POST', 'handoff/freeze', { epoch: 1, handoff_id }],
      ['GET', `backups/latest?ledger_id=${ledger}`],
      ['GET', `backups/${backup}?ledger_id=${ledger}`],
      ['GET', `backups/${backup}/pages`],
      ['GET', `ledgers/${ledger}/backups`],
      ['POST', `ledgers/${ledger}/backups?${newBackup}`, digest],
      ['POST', `ledgers/${ledger}/pages/missing`, digest],
      ['POST', `ledgers/${ledger}/pages/read`, digest],
      ['PUT', `ledgers/${ledger}/pages`, Buffer.alloc(4096)],
      ['GET', 'gstin'],
      ['PUT', 'gstin', { gstin: NEW_COMPANY.store.gstin }],
      ['GET', 'wallet'],
      ['GET', 'wallet/usage'],
      ['POST', 'gst-portal/readTransporter', {}],
      ['POST', 'bill-reads', {}],
      ['GET', `live/${ledger}/api/zarvo/places`],
    ],
  } satisfies Record<string, [method: string, path: string, body?: object][]>;
}

async function openTwoShops() {
  const ours = await openShop();
  // Signs up at the same service under another email, so the two companies share one database and
  // differ only in their owners.
  const theirs = await signUp(ours.origin, { email: 'ravi@other.example' });
  const authority = (await call('GET', `${ours.storeUrl}/authority`, ours.owner)).json;
  return {
    ours: {
      ...ours,
      backup: authority.last_verified_backup_id,
      counter: await registerDevice(ours, ours.owner, 'Counter'),
    },
    theirs: { ...theirs, counter: await registerDevice(theirs, theirs.owner, 'Their counter') },
  };
}

test('for everybody else, a store with all that belongs to it does not exist', async () => {
  const { ours, theirs } = await openTwoShops();
  const calls = callsOnStore({ ledger: ours.ledger, backup: ours.backup, device: ours.counter.id });
  // Leaves just the id and secret of the device, to try what a device can do without a sign-in.
  const { authorization: _, ...theirDeviceOnly } = theirs.counter.headers;
  for (const [method, path, body] of [...calls.managing, ...calls.other]) {
    const answer = await call(method, `${ours.storeUrl}/${path}`, theirs.counter.headers, body);
    // A stranger gets 404 and not 403, so the answer doesn't tell him that the store exists. The
    // path is compared along with the status to name the failing call.
    expect([path, answer.status]).toEqual([path, 404]);
    const asDevice = await call(method, `${ours.storeUrl}/${path}`, theirDeviceOnly, body);
    // Some calls ask for an account before they look at the store, so 401 is right here as well.
    expect([path, asDevice.status]).toEqual([path, expect.toBeOneOf([401, 404])]);
  }
  // What belongs to one store doesn't open through the address of another one, either.
  const named = [...calls.managing, ...calls.other].filter(([, path]) =>
    [ours.ledger, ours.backup, ours.counter.id].some(id => path.includes(id)),
  );
  // Here the caller is the rightful owner of the store in the address, and only the id behind it
  // is foreign. A lookup by that id alone, without the store, would find it and fail this test.
  for (const [method, path, body] of named) {
    const answer = await call(method, `${theirs.storeUrl}/${path}`, theirs.counter.headers, body);
    expect([path, answer.status]).toEqual([path, 404]);
  }
});

test('a worker uses the books but manages nothing', async () => {
  const { ours, theirs } = await openTwoShops();
  // Makes the other owner a worker here by a row in the database. He keeps his own company, so the
  // role must be read for each store and not for the account.
  run(
    ours.control.database,
    "INSERT INTO members (account, store, role) SELECT id, ?, 'worker' FROM accounts WHERE email = ?",
    ours.store,
    'ravi@other.example',
  );
  const counter = await registerDevice(ours, theirs.owner, 'Warehouse');
  const calls = callsOnStore({ ledger: ours.ledger, backup: ours.backup, device: ours.counter.id });
  for (const [method, path, body] of calls.managing) {
    // A member may know that the store exists, so he gets 403 where a stranger gets 404.
    expect([path, (await call(method, `${ours.storeUrl}/${path}`, counter.headers, body)).status]).toEqual([
      path,
      403,
    ]);
  }
  expect((await call('GET', `${ours.storeUrl}/authority`, counter.headers)).status).toBe(200);
  expect((await call('GET', `${ours.storeUrl}/wallet/usage`, counter.headers)).status).toBe(403);
});

test('a wrong device secret is refused, and a replaced device cannot back up', async () => {
  const { ours } = await openTwoShops();
  // The owner's sign-in is still among these headers, so a good account doesn't make up for a
  // wrong device secret.
  const guessed = { ...ours.counter.headers, 'x-zarvo-device-secret': 'guessed' };
  expect((await call('GET', `${ours.storeUrl}/authority`, guessed)).status).toBe(404);
  const books = await install(ours.counter, ours.backup);
  const backup = { kind: 'auto', epoch: 1, capturedAt: new Date(APRIL).toISOString() };
  // The secret, the account and the epoch are in order, but this counter was only registered and
  // never went through primary/activate.
  expect((await sendBackup(ours.counter, books, backup)).status).toBe(409);
});

test('a sign-in lasts two weeks, and longer when it is renewed', async () => {
  const { origin, owner, clock } = await openShop();
  const [, payload = ''] = (owner.authorization ?? '').split('.');
  // The middle part of the token is JSON in base64url. Its exp counts seconds, while the clock
  // counts milliseconds.
  const { exp } = JSON.parse(Buffer.from(payload, 'base64url').toString());
  expect(exp * 1000 - clock.now).toBe(14 * DAY_MS);
  clock.now += 13 * DAY_MS;
  const renewed = await call('POST', `${origin}/api/collections/users/auth-refresh`, owner);
  // Now exactly 14 days have passed since the first sign-in, and the moment of its end already
  // counts as ended. The one renewed on day 13 has 13 days left.
  clock.now += DAY_MS;
  const stores = `${origin}/api/control/stores`;
  expect((await call('GET', stores, owner)).status).toBe(401);
  expect((await call('GET', stores, { authorization: `Bearer ${renewed.json.token}` })).status).toBe(200);
});

test('a service without any account says so, and blames no password', async () => {
  const { origin } = await openService();
  const credentials = { identity: NEW_COMPANY.email, password: PASSWORD };
  const answer = await call('POST', `${origin}/api/collections/users/auth-with-password`, {}, credentials);
  expect(answer).toMatchObject({
    status: 404,
    json: { message: expect.stringContaining('no account at all') },
  });
});

test('whoever guesses passwords must wait, and keeps nobody else out', async () => {
  const { origin, clock } = await openShop();
  // Capitals and a blank at the end must not open a new count for the same address.
  const guess = () =>
    call(
      'POST',
      `${origin}/api/collections/users/auth-with-password`,
      {},
      {
        identity: 'asha@SHOP.example ',
        password: 'a guess',
      },
    );
  // All 11 go out together. Exactly 10 may reach the password, which holds only if a try is
  // counted before its password is checked.
  const answers = await Promise.all(Array.from({ length: 11 }, guess));
  expect(answers.map(({ status }) => status).sort()).toEqual([...Array(10).fill(400), 429]);
  expect(answers.find(({ status }) => status === 400)?.json.message).toBe('The email or password is wrong.');
  // Another sender, as a proxy would name it. The owner gets in from there at once, while the
  // place of the guesses has to wait 15 minutes.
  const elsewhere = { 'x-forwarded-for': '192.0.2.7' };
  const owner = { identity: NEW_COMPANY.email, password: PASSWORD };
  const url = `${origin}/api/collections/users/auth-with-password`;
  expect((await call('POST', url, elsewhere, owner)).status).toBe(200);
  clock.now += 15 * 60_000;
  expect(await signIn(origin)).toHaveProperty('authorization', expect.stringMatching(/^Bearer .{40}/));
});

test('a computer that is removed keeps nothing, however often it has registered', async () => {
  const shop = await openShop();
  const counter = await registerDevice(shop, shop.owner, 'Counter');
  const clerk = await signIn(shop.origin);
  // The same sign-in registers twice under one label, which leaves two devices with a secret each.
  const [first, second] = [
    await registerDevice(shop, clerk, 'Warehouse'),
    await registerDevice(shop, clerk, 'Warehouse'),
  ];
  expect((await call('POST', `${shop.storeUrl}/devices/${first.id}/remove`, shop.owner)).status).toBe(204);
  const newest = `${shop.storeUrl}/backups/latest?ledger_id=${shop.ledger}`;
  // Asks without the sign-in, so that only the device's own secret can open the backup. The second
  // device was never removed by its id and still has to be refused, while the counter keeps
  // working.
  const asked = [first, second, counter].map(({ headers: { authorization: _, ...device } }) =>
    call('GET', newest, device),
  );
  expect((await Promise.all(asked)).map(({ status }) => status)).toEqual([403, 403, 200]);
});

test('a forgotten password is set anew beside the running service, and only devices stay signed in', async () => {
  const shop = await openShop();
  await registerDevice(shop, shop.owner, 'Counter');
  // No device is registered with this sign-in, so the new password ends it; the owner's own one
  // has the counter and stays.
  const elsewhere = await signIn(shop.origin);
  const [first, second] = ['a new long password', 'another one that is long'];
  const set = (email: string, ...typed: string[]) => command(shop, ['password', email], typed);
  // The commands run while this list is built. The last one types the password only once, which
  // counts as a repetition that differs.
  const refused: [answer: ReturnType<typeof set>, sentence: string][] = [
    [set('nobody@shop.example', first, first), 'There is no account'],
    [set('asha@shop.example', 'short', 'short'), 'A password has at least 12 characters.'],
    [set('asha@shop.example', first, second), 'not the same'],
    [set('asha@shop.example', first), 'not the same'],
  ];
  for (const [answer, sentence] of refused) {
    expect(answer).toMatchObject({ status: 1, stderr: expect.stringContaining(sentence) });
  }
  // Signs in with the old password, which four refused commands must have left as it was.
  expect(await signIn(shop.origin)).toHaveProperty('authorization', expect.stringMatching(/^Bearer .{40}/));

  const done = set('Asha@shop.example', first, first);
  // What was typed may not show up in either output, where a terminal or a log would keep it.
  expect(done).toMatchObject({ status: 0, stdout: expect.not.stringContaining(first) });
  expect(done.stderr).not.toContain(first);
  const url = `${shop.origin}/api/collections/users/auth-with-password`;
  const tried = [PASSWORD, first].map(password =>
    call('POST', url, {}, { identity: NEW_COMPANY.email, password }),
  );
  expect((await Promise.all(tried)).map(({ status }) => status)).toEqual([400, 200]);
  const known = [shop.owner, elsewhere].map(headers =>
    call('GET', `${shop.origin}/api/control/stores`, headers),
  );
  expect((await Promise.all(known)).map(({ status }) => status)).toEqual([200, 401]);

  // With this flag a registered device no longer keeps its sign-in alive.
  const order = ['password', 'asha@shop.example', '--everybody'] as const;
  expect(command(shop, [...order], [second, second]).stdout).toContain('- Asha Seeds, Warangal\n');
  expect((await call('GET', `${shop.origin}/api/control/stores`, shop.owner)).status).toBe(401);
});

test('a sign-in that began before a new password comes to nothing after it', async () => {
  const { control } = await openShop();
  const { email } = NEW_COMPANY;
  // Signing in takes two steps, the check of the password and the start of the sign-in. The
  // password changes between them here, so the second step has to notice that the account it was
  // given rests on an old one.
  const known = await accountByPassword(control, { email, password: PASSWORD, network: 'home' });
  changePassword(control, email, await hashPassword('a new long password'));
  expect(() => beginSignIn(control, known)).toThrow('The email or password is wrong.');
});

test('whoever is put out after a new password stays out, also by a sign-in that he had ready', async () => {
  const shop = await openShop();
  const counter = await registerDevice(shop, shop.owner, 'Counter');
  // A second company of the same owner, since no other email is given. The clerk gets a device in
  // each, which lets the test take one away and keep the other.
  const other = await signUp(
    shop.origin,
    { store: { ...NEW_COMPANY.store, trade_name: 'Asha Pumps' } },
    'second-sign-up',
  );
  const clerk = await signIn(shop.origin);
  const warehouse = await registerDevice(shop, clerk, 'Warehouse');
  await registerDevice(other, clerk, 'Ware\nhouse');
  // Every signed-in computer is told the main device's id.
  const ready = await signIn(shop.origin);
  const asCounter = { ...ready, 'x-zarvo-device-id': counter.id };
  // This sign-in names the main device's id but not its secret. The call must not tie it to that
  // device, or it would outlast the new password.
  await call('GET', `${shop.storeUrl}/live/${shop.ledger}/api/zarvo/places`, asCounter);

  const password = 'a new long password';
  const { stdout } = command(shop, ['password', 'asha@shop.example'], [password, password]);
  // Drops the heading and the end of the output. What stays are the devices that keep their
  // access, sorted by company and device, with the line break in a label turned into a blank.
  expect(stdout.split('\n').slice(1, -2)).toEqual([
    '- Asha Pumps, Warangal: Ware house',
    '- Asha Seeds, Warangal: Counter',
    '- Asha Seeds, Warangal: Warehouse',
  ]);
  // Answers the names of the companies that a sign-in sees, or the status when it is refused.
  const companies = async (headers: Record<string, string>) => {
    const { status, json } = await call('GET', `${shop.origin}/api/control/stores`, headers);
    return status === 200 ? json.items.map(({ trade_name }: { trade_name: string }) => trade_name) : status;
  };
  expect(await companies(ready)).toBe(401);
  expect(await companies(clerk)).toEqual(['Asha Seeds', 'Asha Pumps']);
  await call('POST', `${shop.storeUrl}/devices/${warehouse.id}/remove`, shop.owner);
  // Removing his computer takes this company from the clerk, though his sign-in lives on for the
  // one where he still has a device.
  expect(await companies(clerk)).toEqual(['Asha Pumps']);
  // Whoever was put out of one company doesn't get into one that the owner adds later, either.
  const store = { ...NEW_COMPANY.store, trade_name: 'Asha Tools' };
  // Signs up with the email that already has an account, now with the new password, and so adds a
  // third company to it.
  await call(
    'POST',
    `${shop.origin}/api/control/signup`,
    { 'idempotency-key': 'third-sign-up' },
    { ...NEW_COMPANY, password, store },
  );
  expect(await companies(clerk)).toEqual(['Asha Pumps']);
  expect(await companies(shop.owner)).toEqual(['Asha Seeds', 'Asha Pumps', 'Asha Tools']);
});

/** A main device, the clerk's computer, and what makes any sign-in pass for the main device while that is off. */
async function openMainAndClerk() {
  const shop = await openShop();
  const counter = await registerDevice(shop, shop.owner, 'Counter');
  const { json } = await call('GET', `${shop.storeUrl}/authority`, shop.owner);
  const ack_backups = { [shop.ledger]: json.last_verified_backup_id };
  const body = { device_id: counter.id, ack_backups };
  // Becoming the main device takes the id of the last verified backup of each ledger, so the
  // authority is asked first.
  expect((await call('POST', `${shop.storeUrl}/primary/activate`, counter.headers, body)).status).toBe(200);
  const clerk = await signIn(shop.origin);
  const warehouse = await registerDevice(shop, clerk, 'Warehouse');
  // Half a day without a renewal lets the main device's lease run out. From then on another
  // sign-in can renew that device, which gives it a new secret; while a lease is held, the same
  // call answers 409.
  shop.clock.now += DAY_MS / 2;
  const renew = (account: Record<string, string>) =>
    call('POST', `${shop.storeUrl}/devices/${counter.id}/renew`, account);
  const setPassword = (password = 'a new long password') =>
    command(shop, ['password', 'asha@shop.example'], [password, password]).stdout;
  return { ...shop, counter, clerk, warehouse, renew, setPassword };
}

test('a sign-in that passed for the main device when the password changed ends once that is back', async () => {
  const { origin, storeUrl, owner, clerk, renew, setPassword } = await openMainAndClerk();
  const ready = await signIn(origin);
  expect((await renew(ready)).status).toBe(200);
  setPassword();
  const back = await signIn(origin, NEW_COMPANY.email, 'a new long password');
  expect((await renew(back)).status).toBe(200);
  const asked = [ready, owner, clerk, back].map(account => call('GET', `${storeUrl}/authority`, account));
  // Once the sign-in with the new password renews the counter, both earlier holders of its place
  // are out: the one that took it and the owner's first one. The clerk stays, since he has the
  // warehouse computer.
  expect((await Promise.all(asked)).map(({ status }) => status)).toEqual([401, 401, 200, 200]);
});

test('whoever is put out can’t keep the main device from its place', async () => {
  const { storeUrl, owner, counter, clerk, warehouse, renew } = await openMainAndClerk();
  const { json } = await renew(clerk);
  // The clerk now holds the counter's new secret and can keep its lease without any sign-in.
  const asCounter = { 'x-zarvo-device-id': counter.id, 'x-zarvo-device-secret': json.device_secret };
  const holdLease = () => call('POST', `${storeUrl}/lease/renew`, asCounter, { epoch: 1 });
  expect((await holdLease()).status).toBe(200);
  // The lease that the clerk keeps alive blocks the owner. Removing the clerk's own computer has
  // to end this hold as well, though it was taken under the counter's id.
  expect((await renew(owner)).status).toBe(409);
  expect((await call('POST', `${storeUrl}/devices/${warehouse.id}/remove`, owner)).status).toBe(204);
  expect((await renew(owner)).status).toBe(200);
  // The renewal by the owner made another secret, so the clerk's one no longer fits the device.
  expect((await holdLease()).status).toBe(404);
});

test('with everybody out, who has taken the place of the main device has nothing left, and nobody waits for him', async () => {
  const shop = await openMainAndClerk();
  const { origin, storeUrl, ledger, owner, counter, clerk, warehouse, renew } = shop;
  const { json: taken } = await renew(clerk);
  const asMain = { 'x-zarvo-device-id': counter.id, 'x-zarvo-device-secret': taken.device_secret };
  const holdOn = () => call('POST', `${storeUrl}/lease/renew`, asMain, { epoch: 1 });
  expect((await holdOn()).status).toBe(200);
  const move = { target_device_id: warehouse.id, epoch: 1 };
  // Leaves a move to the clerk's computer half done, to see that it doesn't outlive the people who
  // are put out.
  const { json: moving } = await call('POST', `${storeUrl}/handoff/start`, owner, move);

  const password = 'a new long password';
  putEverybodyOut(shop.control, 'asha@shop.example', await hashPassword(password));
  const held = [
    await holdOn(),
    await call('POST', `${storeUrl}/handoff/cancel`, clerk, { handoff_id: moving.handoff_id }),
    await call('GET', `${storeUrl}/backups/latest?ledger_id=${ledger}`, warehouse.headers),
    await call('GET', `${storeUrl}/authority`, owner),
  ];
  // The first call brings only a device secret and finds no such device, hence 404. The other
  // three bring a sign-in that has ended, hence 401.
  expect(held.map(({ status }) => status)).toEqual([404, 401, 401, 401]);

  const back = await signIn(origin, NEW_COMPANY.email, password);
  const { json: authority } = await call('GET', `${storeUrl}/authority`, back);
  // The move is gone and the epoch is still 1. The lease has ended too, although it was renewed
  // just before and the clock hasn't moved.
  expect(authority).toMatchObject({ status: 'active', epoch: 1, lease_valid: false });
  expect((await renew(back)).status).toBe(200);
  const office = await registerDevice(shop, back, 'Office');
  const takeOver = {
    device_id: office.id,
    ack_backups: { [ledger]: authority.last_verified_backup_id },
    acknowledge_data_loss: true,
  };
  // Another computer can take over at once, since no lease is left to wait for.
  expect((await call('POST', `${storeUrl}/recovery/activate`, office.headers, takeOver)).status).toBe(200);
});

test('a new password names each device that still opens backups, also one whose sign-in has ended', async () => {
  const { origin, control, setPassword } = await openMainAndClerk();
  // A device opens backups by its secret alone. A list drawn from the sign-ins would now be empty
  // and hide that both devices still get in.
  run(control.database, 'DELETE FROM sign_ins');
  expect(await signIn(origin)).toHaveProperty('authorization', expect.stringMatching(/^Bearer .{40}/));
  expect(setPassword()).toMatch(/: Counter\n.*: Warehouse\n/);
});

test('no name makes a line of its own in the list of companies', async () => {
  const shop = await openShop();
  // Has the shape of a whole line in the list, with a tax number, a company and an email.
  const forged = `36ABCDE1234F1Z5  Asha Seeds, Warangal  asha@shop.example`;
  const store = { ...NEW_COMPANY.store, trade_name: 'Zeta', place: `Here\u2028\n\u0000${forged}` };
  await signUp(shop.origin, { email: 'ravi@other.example', store });
  // Older versions kept names as they were typed, also with blanks up to the end of the line.
  run(
    shop.control.database,
    "UPDATE stores SET trade_name = ? WHERE trade_name = 'Zeta'",
    `Zeta${' .'.repeat(60)}\n${forged}`,
  );
  // The 60 dotted blanks would push the forged line out of sight if the name were printed in full.
  // It is cut after 28 characters, Zeta and 12 times a blank with a dot, and an ellipsis follows.
  const lines = command(shop, ['companies']).stdout.trimEnd().split('\n');
  expect(lines).toEqual([
    `${shop.store}  36ABCDE1234F1Z5  Asha Seeds, Warangal  asha@shop.example`,
    expect.stringMatching(/^\w{20} {2}36ABCDE1234F1Z5 {2}Zeta( \.){12} … {2}ravi@other\.example$/),
  ]);
  // Signing up already cleans the place: the line separator, the line break and the null character
  // become one blank together, and double blanks become single ones.
  expect(value(shop.control.database, "SELECT place FROM stores WHERE trade_name LIKE 'Zeta%'")).toBe(
    `Here ${forged.replaceAll('  ', ' ')}`,
  );
});

test('wrong passwords count for where they come from too, and a right one buys no more of them', async () => {
  const { origin, control, clock } = await openShop();
  // Allows only 2 wrong passwords from one place, so that this limit is reached long before the
  // one for an email.
  control.passwordTries.byNetwork = new TryLimit({
    most: 2,
    windowMs: 60_000,
    of: 'wrong passwords',
    now: () => clock.now,
  });
  const guess = async (identity: string, from: string) => {
    const url = `${origin}/api/collections/users/auth-with-password`;
    // The last address in the header is the one that counts. If the first did, which is the same
    // in each guess, all of them would share one count and the fourth would be refused.
    return (
      await call('POST', url, { 'x-forwarded-for': `10.0.0.1, ${from}` }, { identity, password: 'a guess' })
    ).status;
  };
  expect(await guess('nobody@shop.example', '192.0.2.1')).toBe(400);
  expect(await guess('nobody@other.example', '192.0.2.1')).toBe(400);
  // Three different emails from one address: the third is refused though nobody had guessed at
  // this account before.
  expect(await guess('asha@shop.example', '192.0.2.1')).toBe(429);
  expect(await guess('asha@shop.example', '2001:db8:1:2::1')).toBe(400);
  expect(await guess('asha@shop.example', '2001:db8:1:2:3::1')).toBe(400);
  // These three addresses share their first four groups, 64 bits, and so count as one place.
  // Whoever has such a block can't get new tries by changing the rest.
  expect(await guess('asha@shop.example', '2001:db8:1:2:4::1')).toBe(429);

  expect(await guess('asha@shop.example', '127.0.0.1')).toBe(400);
  // Comes from the same machine as the guesses around it. If the right password cleared the count,
  // the last guess would get 400; if it used up a try itself, the guess before that would already
  // get 429.
  await signIn(origin);
  expect(await guess('asha@shop.example', '127.0.0.1')).toBe(400);
  expect(await guess('asha@shop.example', '127.0.0.1')).toBe(429);
});

test('pages of the product may read every answer, refusals too', async () => {
  const page = 'http://app.localhost';
  const { storeUrl } = await openShop({ pageOrigins: [page] });
  const headers = { origin: page, 'access-control-request-headers': 'authorization,x-zarvo-device-id' };
  const preflight = await call('OPTIONS', `${storeUrl}/authority`, headers);
  expect(preflight.status).toBe(204);
  expect(preflight.headers.get('access-control-allow-headers')).toContain('x-zarvo-device-id');
  const refused = await call('GET', `${storeUrl}/authority`, { origin: page });
  // A browser hides an answer without this header from the page, which then couldn't tell that it
  // has to sign in.
  expect([refused.status, refused.headers.get('access-control-allow-origin')]).toEqual([401, page]);
  const foreign = await call('GET', `${storeUrl}/authority`, { origin: 'http://elsewhere.example' });
  expect([foreign.status, foreign.headers.get('access-control-allow-origin')]).toEqual([403, null]);
});

test('a store pays from the wallet of its owner, who alone sees what for', async () => {
  const { control, store, storeUrl, owner } = await openShop();
  // Writes straight into the wallet: 50,000 in and 150 out leave 49,850. The usage below lists the
  // newest entry first, each with the balance right after it.
  enterInWallet(control, store, { request: 'Money added', amount: 50_000, credit: true });
  enterInWallet(control, store, { request: 'Bill read', amount: 150, credit: false });
  expect((await call('GET', `${storeUrl}/wallet`, owner)).json).toEqual({
    balance: 49_850,
    mine: true,
    owner_email: 'asha@shop.example',
    owner_name: 'Asha',
  });
  const { items } = (await call('GET', `${storeUrl}/wallet/usage`, owner)).json;
  expect(items).toMatchObject([
    { at: '2026-04-03 15:30:00', store: '36ABCDE1234F1Z5', amount: 150, credit: false, balance: 49_850 },
    { amount: 50_000, credit: true, balance: 50_000 },
  ]);
});
