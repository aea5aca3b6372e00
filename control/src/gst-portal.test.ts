import { writeFile } from 'node:fs/promises';
import { expect, onTestFinished, test, vi } from 'vitest';
import { StandInPortal, serveStandIn } from '../../tests/stand-in-portal.mjs';
import { call } from '../testing/client';
import { NEW_COMPANY, openShop, registerDevice } from '../testing/shop';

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
  expect(portal.asked).toEqual(['GET GetTransporterDetails', 'POST ewayapi', 'GET GetTransporterDetails']);

  const told = vi.spyOn(console, 'error').mockReturnValue();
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
