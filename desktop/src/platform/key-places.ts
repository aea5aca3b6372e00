import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { writeFileSafely } from '@zarvo/service/safe-file';
import { runCommand, runPowerShell } from './command';

/** Keeps keys by their ids. A place that doesn't work keeps nothing and finds nothing. */
export interface KeyPlace {
  name: string;
  store(id: string, key: Buffer): Promise<unknown>;
  read(id: string): Promise<Buffer | null>;
}

/** The best place first; the last works everywhere. */
export function keyPlaces(userData: string, system: NodeJS.Platform = process.platform): KeyPlace[] {
  const places: { [system: string]: KeyPlace[] } = {
    linux: [secretService],
    darwin: [keychain],
    win32: [dataProtection(userData)],
  };
  return [...(places[system] ?? []), ownerFile(userData)];
}

/** A file that only its owner may read. */
export function ownerFile(userData: string): KeyPlace {
  const file = (id: string): string => join(userData, `master-${id}.key`);
  return {
    name: 'file',
    store: (id, key) => writeFileSafely(file(id), key.toString('hex')),
    read: async id => fromHex(await readText(file(id))),
  };
}

/** The keyring of Linux desktops. It may ask the user to unlock it, or not be there at all. */
const secretService: KeyPlace = {
  name: 'secret-service',
  store: (id, key) =>
    runCommand('secret-tool', ['store', '--label=Zarvo', 'application', 'zarvo', 'key', id], {
      input: key.toString('hex'),
    }),
  read: async id => {
    const { output } = await runCommand('secret-tool', ['lookup', 'application', 'zarvo', 'key', id]);
    return fromHex(output);
  },
};

const keychain: KeyPlace = {
  name: 'keychain',
  // Through its input, because other programs can see the arguments of a command.
  store: (id, key) =>
    runCommand('security', ['-i'], {
      input: `add-generic-password -s Zarvo -a ${id} -w ${key.toString('hex')}\n`,
    }),
  read: async id => {
    const { output } = await runCommand('security', ['find-generic-password', '-s', 'Zarvo', '-a', id, '-w']);
    return fromHex(output);
  },
};

/** Windows encrypts the key for this user; the result lies in a file. */
function dataProtection(userData: string): KeyPlace {
  const file = (id: string): string => join(userData, `master-${id}.dpapi`);
  return {
    name: 'dpapi',
    store: async (id, key) => {
      const script =
        '[Console]::In.ReadLine() | ConvertTo-SecureString -AsPlainText -Force | ConvertFrom-SecureString';
      const { output } = await runPowerShell(script, { input: `${key.toString('hex')}\n` });
      await writeFileSafely(file(id), output);
    },
    read: async id => {
      const script =
        "[Net.NetworkCredential]::new('', ([Console]::In.ReadLine() | ConvertTo-SecureString)).Password";
      const { output } = await runPowerShell(script, { input: `${await readText(file(id))}\n` });
      return fromHex(output);
    },
  };
}

function fromHex(text: string): Buffer | null {
  return /^([0-9a-f]{2})+$/.test(text) ? Buffer.from(text, 'hex') : null;
}

function readText(file: string): Promise<string> {
  return readFile(file, 'utf8').catch(() => '');
}
