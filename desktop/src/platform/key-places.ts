import { createHash } from 'node:crypto';
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { writeFileSafely } from '@zarvo/service/safe-file';
import { type CommandResult, PATIENT_LIMIT_MS, runCommand, runPowerShell } from './command';

/** The system may well have the key, but hasn't handed it out in time. */
export class KeyDelayed extends Error {
  constructor(system: string) {
    super(`${system} has not answered yet. Wait a moment, then start Zarvo again.`);
  }
}

/**
 * Keeps keys by their ids. A place that doesn't work keeps nothing and finds nothing; one that doesn't answer fails by
 * `KeyDelayed`.
 */
export interface KeyPlace {
  name: string;
  store(id: string, key: Buffer): Promise<unknown>;
  read(id: string): Promise<Buffer | null>;
}

/** Where keys can be kept on this system, the best place first; the last one works everywhere. */
export function keyPlaces(userData: string, system: NodeJS.Platform = process.platform): KeyPlace[] {
  const places: { [system: string]: KeyPlace[] } = {
    linux: [secretService],
    darwin: [keychain],
    win32: [dataProtection(userData)],
  };
  return [...(places[system] ?? []), ownerFile(userData)];
}

/**
 * A file that only its owner may read. It comes along with a copied folder, so the file beside it says whose it is: on
 * another computer the key is none, or both would be the main device at once, each with books of its own.
 */
export function ownerFile(userData: string, findComputer = computerId): KeyPlace {
  const file = (id: string): string => join(userData, `master-${id}.key`);
  return {
    name: 'file',
    store: (id, key) => writeFileSafely(file(id), key.toString('hex')),
    read: async id => {
      const known = join(userData, `master-${id}.computer`);
      const [computer, owner] = await Promise.all([findComputer(), readText(known)]);
      if (computer && owner && owner !== computer) return null;
      // Where the disk is full, a later start writes it.
      if (computer && !owner) await writeFileSafely(known, computer).catch(() => undefined);
      return fromHex(await readText(file(id)));
    },
  };
}

/** What this computer is known by; empty where its system has no name for it. The name itself is nobody's business. */
async function computerId(): Promise<string> {
  const id = (await readText('/etc/machine-id')).trim();
  return id && createHash('sha256').update(`Zarvo ${id}`).digest('hex');
}

/** The keyring of Linux desktops. It may ask the user to unlock it, or not be there at all. */
const secretService: KeyPlace = {
  name: 'secret-service',
  store: (id, key) =>
    ask('The keyring', options =>
      runCommand('secret-tool', ['store', '--label=Zarvo', 'application', 'zarvo', 'key', id], {
        ...options,
        input: key.toString('hex'),
      }),
    ),
  read: async id =>
    fromHex(
      await ask('The keyring', options =>
        runCommand('secret-tool', ['lookup', 'application', 'zarvo', 'key', id], options),
      ),
    ),
};

const keychain: KeyPlace = {
  name: 'keychain',
  // The key goes through the command's input, because other programs can see its arguments.
  store: (id, key) =>
    ask('The keychain', options =>
      runCommand('security', ['-i'], {
        ...options,
        input: `add-generic-password -s Zarvo -a ${id} -w ${key.toString('hex')}\n`,
      }),
    ),
  read: async id =>
    fromHex(
      await ask('The keychain', options =>
        runCommand('security', ['find-generic-password', '-s', 'Zarvo', '-a', id, '-w'], options),
      ),
    ),
};

/** Windows encrypts the key for this user; the result lies in a file. */
function dataProtection(userData: string): KeyPlace {
  const file = (id: string): string => join(userData, `master-${id}.dpapi`);
  const convert = (script: string, text: string): Promise<string> =>
    ask('Windows', options => runPowerShell(script, { ...options, input: `${text}\n` }));
  return {
    name: 'dpapi',
    store: async (id, key) => {
      const script =
        '[Console]::In.ReadLine() | ConvertTo-SecureString -AsPlainText -Force | ConvertFrom-SecureString';
      await writeFileSafely(file(id), await convert(script, key.toString('hex')));
    },
    read: async id => {
      const script =
        "[Net.NetworkCredential]::new('', ([Console]::In.ReadLine() | ConvertTo-SecureString)).Password";
      return fromHex(await convert(script, await readText(file(id))));
    },
  };
}

/** Runs a command about a key, and answers what the system says. */
async function ask(
  system: string,
  command: (options: { timeoutMs: number }) => Promise<CommandResult>,
): Promise<string> {
  const { isLate, output } = await command({ timeoutMs: PATIENT_LIMIT_MS });
  if (isLate) throw new KeyDelayed(system);
  return output;
}

function fromHex(text: string): Buffer | null {
  return /^([0-9a-f]{2})+$/.test(text) ? Buffer.from(text, 'hex') : null;
}

function readText(file: string): Promise<string> {
  return readFile(file, 'utf8').catch(() => '');
}
