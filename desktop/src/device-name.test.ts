/*
 * Checks the names built from given facts, without asking the computer that runs the tests. The
 * expected name stands first in each row and serves as the test's title.
 */
import { expect, test } from 'vitest';
import { type DeviceFacts, describeDevice, windowsName } from './device-name';

const linux = { platform: 'linux', hostname: 'shop-pc.local' } as const;
const windows = { platform: 'win32', hostname: 'COUNTER' } as const;
const mac = { platform: 'darwin', hostname: 'front.lan' } as const;

// The rows cover collapsed spaces, a maker put before a one-word model or left out when the model
// already starts with it, placeholders that count as empty, and the bare kind when nothing else is
// known.
test.each<[string, DeviceFacts]>([
  ['shop-pc (Linux PC)', linux],
  ['Front  desk (Linux PC)'.replace('  ', ' '), { ...linux, computerName: ' Front  desk ' }],
  ['Dell Inc. XPS (COUNTER)', { ...windows, vendor: 'Dell Inc.', model: 'XPS' }],
  ['OptiPlex 7010 (COUNTER)', { ...windows, vendor: 'Dell Inc.', model: 'OptiPlex 7010' }],
  ['HP-Z2 (COUNTER)', { ...windows, vendor: 'HP', model: 'HP-Z2' }],
  ['ThinkPad T14 (shop-pc)', { ...linux, vendor: 'LENOVO', model: '20W0S0', version: 'ThinkPad T14' }],
  ['LENOVO 20W0S0 (shop-pc)', { ...linux, vendor: 'LENOVO', model: '20W0S0', version: 'None' }],
  ['COUNTER (Windows PC)', { ...windows, vendor: 'Acme', model: 'To Be Filled By O.E.M.' }],
  ['Windows PC', { platform: 'win32', hostname: '' }],
  ['Front desk (Mac)', { ...mac, computerName: 'Front desk' }],
  ['Asha’s iMac', { ...mac, computerName: 'Asha’s iMac' }],
  ['front (Mac)', mac],
])('%s', (name, facts) => {
  expect(describeDevice(facts)).toBe(name);
});

// Builds 22631 and 19045 lie on either side of the 22000 limit.
test.each([
  ['10.0.22631', 'Windows 11'],
  ['10.0.19045', 'Windows 10'],
  ['6.3.9600', 'Windows'],
])('version %s is %s', (version, name) => {
  expect(windowsName(version)).toBe(name);
});
