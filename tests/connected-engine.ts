import { registerDevice, type signUp } from '../control/testing/shop';
import type { RunningEngine } from '../engine/testing/launch-engine';
import { startEngine } from '../engine/testing/test-engine';

type Company = Pick<Awaited<ReturnType<typeof signUp>>, 'store' | 'ledger' | 'storeUrl' | 'owner'>;

/** Starts an engine on a device of the company; it asks the control service as that device. */
export async function startConnectedEngine(
  controlUrl: string,
  company: Company,
  folder: string,
): Promise<RunningEngine> {
  const device = await registerDevice(company, company.owner, 'Counter');
  return startEngine({
    folder,
    controlUrl,
    device: {
      store_id: company.store,
      ledger_id: company.ledger,
      device_id: device.id,
      device_secret: device.headers['x-zarvo-device-secret'] ?? '',
    },
  });
}
