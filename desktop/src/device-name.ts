/*
 * Finds a readable name for this computer and gathers facts about its system. The name is made in
 * two steps: `facts` asks the platform in its own way, and `describeDevice` turns the answers into
 * text without touching the system, so it can be tested with made-up facts. Fields left blank or
 * filled with a maker's placeholder count as empty throughout, and the name falls back to what
 * remains.
 */
import { readFileSync } from 'node:fs';
import { readFile } from 'node:fs/promises';
import { arch, cpus, hostname, release, totalmem } from 'node:os';
import type { SystemFacts } from '@zarvo/native-contract/bridge';
import { singleSpaced } from '@zarvo/values/format';
import { runCommand, runPowerShell } from './platform/command';

export interface DeviceFacts {
  platform: NodeJS.Platform;
  hostname: string;
  computerName?: string;
  vendor?: string;
  model?: string;
  version?: string;
}

const LONGEST_NAME = 100;
const HARDWARE_FOLDER = '/sys/devices/virtual/dmi/id/';
const GIBIBYTE = 1024 ** 3;

/** Words that makers leave in the fields that they never fill in. */
const PLACEHOLDER =
  /^(system product name|system version|to be filled by o\.?e\.?m\.?|default string|none|not applicable|not specified|invalid|0+|x+)$/i;

/**
 * Holds the promise and not the text, so callers that come while the first lookup runs share it.
 */
let known: Promise<string> | null = null;

/** The name under which a store's users recognise this computer. */
export function deviceName(): Promise<string> {
  // When a lookup fails, the name is made from the host name alone. That result is kept too, so
  // the lookup isn't tried again while the process runs.
  known ??= facts().then(describeDevice, () =>
    describeDevice({ platform: process.platform, hostname: hostname() }),
  );
  return known;
}

async function facts(): Promise<DeviceFacts> {
  const { platform } = process;
  const own = { platform, hostname: hostname() };
  if (platform === 'darwin') {
    const { output } = await runCommand('scutil', ['--get', 'ComputerName']);
    return { ...own, computerName: output };
  }
  if (platform === 'win32') {
    const query =
      'Get-CimInstance Win32_ComputerSystem | ForEach-Object { $_.Manufacturer + "|" + $_.Model }';
    // Output such as `Dell Inc.|XPS` gives the vendor and the model.
    const [vendor = '', model = ''] = (await runPowerShell(query)).output.split('|');
    return { ...own, vendor, model };
  }
  // `fileText` turns a file that can't be read into an empty string, so one missing record doesn't
  // fail the others.
  const [machine, vendor, model, version] = await Promise.all([
    fileText('/etc/machine-info'),
    fileText(`${HARDWARE_FOLDER}sys_vendor`),
    fileText(`${HARDWARE_FOLDER}product_name`),
    fileText(`${HARDWARE_FOLDER}product_version`),
  ]);
  // `PRETTY_HOSTNAME="Front desk"` gives `Front desk`. The quotes are optional, and the `m` flag
  // lets the line stand anywhere in the file.
  const computerName = /^PRETTY_HOSTNAME=["']?(.*?)["']?$/m.exec(machine)?.[1] ?? '';
  return { ...own, computerName, vendor, model, version };
}

export function describeDevice({ platform, ...device }: DeviceFacts): string {
  // One network suffix is dropped: `shop-pc.local` becomes `shop-pc`.
  const host = clean(device.hostname.replace(/\.(local|lan|home|localdomain)$/i, ''));
  const computer = clean(device.computerName);
  if (platform === 'darwin' && computer) {
    // A name that already says Mac or iMac stays as it is; `Front desk` becomes `Front desk
    // (Mac)`.
    return cut(/\bi?mac/i.test(computer) ? computer : `${computer} (Mac)`);
  }
  const vendor = clean(device.vendor);
  // This maker writes the name that people know into the version, and a code into the model.
  const marketingName = /lenovo/i.test(vendor) ? clean(device.version) : '';
  // For Lenovo, `20W0S0` with version `ThinkPad T14` gives `ThinkPad T14`. If the version is a
  // placeholder, the code is used with the maker before it: `LENOVO 20W0S0`.
  const model = withVendor(marketingName || clean(device.model), vendor);
  const name = computer || host;
  const kind = { darwin: 'Mac', win32: 'Windows PC' }[String(platform)] ?? 'Linux PC';
  // Without any name the model stands alone, or the kind if that is empty too.
  if (!name) return model || kind;
  return cut(model ? `${model} (${name})` : `${name} (${kind})`);
}

export function systemFacts(): SystemFacts {
  const processors = cpus();
  return {
    os: { darwin: 'macOS', win32: windowsName(release()) }[String(process.platform)] ?? 'Linux',
    osVersion: macVersion() ?? release(),
    arch: arch(),
    cpu: singleSpaced(processors[0]?.model ?? ''),
    cores: processors.length,
    memoryGb: Math.round(totalmem() / GIBIBYTE),
    runtime: `Node.js ${process.versions.node}`,
  };
}

export function windowsName(version: string): string {
  // `10.0.22631` gives 10 and 22631; the minor number is skipped, and a missing build counts as 0.
  const [major, , build = 0] = version.split('.').map(Number);
  if (major !== 10) return 'Windows';
  // Windows 11 still reports major version 10, so only the build tells them apart.
  return build >= 22_000 ? 'Windows 11' : 'Windows 10';
}

/** Puts the maker before a model of one word, which often says little by itself. */
function withVendor(model: string, vendor: string): string {
  // Only the maker's first word is compared, so `HP-Z2` from `HP` stays. `XPS` from `Dell Inc.`
  // becomes `Dell Inc. XPS`, with the vendor in full.
  const [maker = ''] = vendor.split(' ');
  if (!model || !maker || /\s/.test(model)) return model;
  return model.toLowerCase().startsWith(maker.toLowerCase()) ? model : `${vendor} ${model}`;
}

/**
 * Spaces are collapsed before the test, since the placeholder must match the whole value.
 */
function clean(text: string | undefined): string {
  const value = singleSpaced(text ?? '');
  return PLACEHOLDER.test(value) ? '' : value;
}

function cut(name: string): string {
  return name.slice(0, LONGEST_NAME);
}

async function fileText(path: string): Promise<string> {
  const text = await readFile(path, 'utf8').catch(() => '');
  return text.trim();
}

/** Reads the version of macOS from its own record, since Node.js knows only that of the kernel. */
function macVersion(): string | undefined {
  if (process.platform !== 'darwin') return undefined;
  try {
    const record = readFileSync('/System/Library/CoreServices/SystemVersion.plist', 'utf8');
    // Takes the text of the string that follows the `ProductVersion` key. No match gives
    // undefined, as a failed read does, and `systemFacts` then uses the kernel's release.
    return /<key>ProductVersion<\/key>\s*<string>([^<]+)/.exec(record)?.[1];
  } catch {
    return undefined;
  }
}
