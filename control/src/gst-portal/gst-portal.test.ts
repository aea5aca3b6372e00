import { readFile, rm, writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { StandInPortal, serveStandIn } from '../../../scripts/stand-in-portal.mjs';
import { call, type Device } from '../../testing/client';
import {
  command,
  NEW_COMPANY,
  openService,
  openShop,
  registerDevice,
  signUp,
  temporaryFolder,
} from '../../testing/shop';

const GSTIN = NEW_COMPANY.store.gstin.toUpperCase();

test('the service asks the portal as the device’s company, and for nothing but its known calls', async () => {
  const shop = await openShop();
  const counter = await registerDevice(shop, shop.owner, 'Counter');
  const portal = new StandInPortal(() => shop.clock.now);
  const { settings, network, close } = await serveStandIn(portal, [GSTIN]);
  onTestFinished(() => void close());
  const ask = async (name: string, body = {}, headers: Record<string, string> = counter.headers) => {
    const { status, json } = await call('POST', `${shop.storeUrl}/gst-portal/${name}`, headers, body);
    return { status, ...json };
  };
  const transporter = { query: { trn_no: '37AAAAA0000A1Z5', action: 'CANEWB' } };

  expect(await ask('readTransporter', transporter)).toMatchObject({
    status: 503,
    message: 'The e-invoice portal is not set up.',
  });
  await keep(settings);
  expect(await ask('readTransporter', transporter)).toMatchObject({
    status: 200,
    success: true,
    result: { tradeName: 'VINDHYA ROADLINES' },
  });
  expect(await ask('cancelEwayBill', { document: { ewbNo: 7 } })).toMatchObject({
    status: 200,
    success: false,
    message: expect.stringMatching(/^325:/),
  });
  expect(await ask('constructor')).toMatchObject({ status: 404 });
  expect(await ask('readTransporter', transporter, shop.owner)).toMatchObject({ status: 401 });

  network.losesNext = true;
  expect(await ask('readTransporter', transporter)).toMatchObject({ status: 502 });
  network.answersNext = [504, { message: 'The request has timed out' }];
  expect(await ask('readTransporter', transporter)).toMatchObject({ status: 502 });
  expect(portal.asked).toEqual(['GET GetTransporterDetails', 'POST ewayapi', 'GET GetTransporterDetails']);

  network.answersNext = [200, { success: false, message: '1005: Invalid Token' }];
  expect(await ask('readTransporter', transporter)).toMatchObject({ success: true });

  const told = vi.spyOn(console, 'error').mockReturnValue();
  // Nobody listens there: the portal can't have got the question.
  await keep({ ...settings, address: 'http://127.0.0.1:9' });
  expect(await ask('readTransporter', transporter)).toMatchObject({
    status: 503,
    message: expect.stringContaining("can't be reached"),
  });
  await keep({
    ...settings,
    address: 'http://portal.example',
    companies: { [GSTIN]: { user: 'u', password: 5 } },
  });
  expect(await ask('readTransporter', transporter)).toMatchObject({ status: 503 });
  expect(told).toHaveBeenCalledWith(expect.stringContaining('address (not https)'));

  function keep(changed: object) {
    return writeFile(shop.control.portalSettings, JSON.stringify(changed));
  }
});

test('a login belongs to one company, whoever else signs up with its GSTIN', async () => {
  const shop = await openShop();
  const portal = new StandInPortal(() => shop.clock.now);
  const { settings, close } = await serveStandIn(portal, [GSTIN]);
  onTestFinished(() => void close());
  const told = vi.spyOn(console, 'error').mockReturnValue();
  const name = (company: string) =>
    writeFile(
      shop.control.portalSettings,
      JSON.stringify({ ...settings, companies: { [company]: settings.companies[GSTIN] } }),
    );
  const ask = async ({ storeUrl, headers }: Device) => {
    const body = { query: { trn_no: '37AAAAA0000A1Z5' } };
    return (await call('POST', `${storeUrl}/gst-portal/readTransporter`, headers, body)).status;
  };
  const openAnother = async (email: string) => {
    const company = await signUp(shop.origin, { email }, `sign-up-of-${email}`);
    return { ...company, device: await registerDevice(company, company.owner, 'Counter') };
  };
  const counter = await registerDevice(shop, shop.owner, 'Counter');

  await name(GSTIN);
  const stranger = await openAnother('ravi@other.example');
  expect([await ask(stranger.device), await ask(counter)]).toEqual([503, 200]);
  expect(told).toHaveBeenLastCalledWith(expect.stringContaining(`Asha Seeds, Warangal (${shop.store})`));

  await name(stranger.store);
  expect([await ask(stranger.device), await ask(counter)]).toEqual([200, 503]);
  expect(portal.asked).toHaveLength(2);
});

test('a login whose GSTIN several companies had before it belongs to the one that is named by its id', async () => {
  const shop = await openShop();
  const portal = new StandInPortal(() => shop.clock.now);
  const { settings, close } = await serveStandIn(portal, [GSTIN]);
  onTestFinished(() => void close());
  const told = vi.spyOn(console, 'error').mockReturnValue();
  await signUp(shop.origin, { email: 'ravi@other.example' }, 'second-sign-up');
  const counter = await registerDevice(shop, shop.owner, 'Counter');
  const ask = () => call('POST', `${shop.storeUrl}/gst-portal/readTransporter`, counter.headers, {});

  await writeFile(shop.control.portalSettings, JSON.stringify(settings));
  expect(await ask()).toMatchObject({ status: 503, json: { message: expect.stringContaining('by its id') } });
  expect(told).toHaveBeenCalledWith(expect.stringContaining('2 companies have this GSTIN'));
  expect(command(shop, ['companies']).stdout).toContain(
    `${shop.store}  ${GSTIN}  Asha Seeds, Warangal  asha@shop.example\n`,
  );
  const companies = { ...settings.companies, [shop.store]: settings.companies[GSTIN] };
  await writeFile(shop.control.portalSettings, JSON.stringify({ ...settings, companies }));
  expect((await ask()).status).toBe(200);
});

test('a login that is lost with the service’s folder still opens for the device that used it', async () => {
  const recordsCopy = join(await temporaryFolder(), 'accounts.db');
  const shop = await openShop({ recordsCopy });
  const { settings, close } = await serveStandIn(new StandInPortal(() => shop.clock.now), [GSTIN]);
  onTestFinished(() => void close());
  vi.spyOn(console, 'error').mockReturnValue();
  const counter = await registerDevice(shop, shop.owner, 'Counter');
  const office = await registerDevice(shop, shop.owner, 'Office');
  const ask = async ({ headers }: Device, { origin }: { origin: string } = shop) => {
    const url = `${shop.storeUrl.replace(shop.origin, origin)}/gst-portal/readTransporter`;
    return (await call('POST', url, headers, {})).status;
  };
  const { portalSettings } = shop.control;
  const setUp = () => writeFile(portalSettings, JSON.stringify(settings));

  await setUp();
  expect(await ask(counter)).toBe(200);
  await rm(portalSettings);
  expect(await ask(counter)).toBe(503);
  await setUp();
  expect(await ask(counter)).toBe(200);
  await shop.close();
  for (const { password } of Object.values(settings.companies)) {
    expect((await readFile(recordsCopy)).includes(password)).toBe(false);
  }

  await rm(dirname(portalSettings), { recursive: true });
  const later = await openService({ dataFolder: dirname(portalSettings), recordsCopy });
  expect([await ask(office, later), await ask(counter, later)]).toEqual([503, 200]);
  await writeFile(portalSettings, JSON.stringify({ ...settings, companies: {} }));
  expect(await ask(counter, later)).toBe(503);
  await rm(portalSettings);
  expect(await ask(counter, later)).toBe(503);
});
