import { createHash } from 'node:crypto';
import { mkdirSync, rmSync, statSync } from 'node:fs';
import { connect, createServer, type Server } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';

export interface Instance {
  release(): void;
}

/** Addresses of sockets are short: 104 bytes on macOS, 108 on Linux. */
const LONGEST_SOCKET_PATH = 100;
const PAUSE_MS = 50;
const CLEARING_MS = 5_000;

/**
 * Makes this process the only one on a user data folder: whoever listens there first. A later one tells the first and
 * has nothing to hold.
 */
export async function holdInstance(userData: string, onSecondStart: () => void): Promise<Instance | null> {
  const address = socketAddress(userData);
  for (;;) {
    const server = await listen(address, onSecondStart);
    if (server) return { release: () => server.close() };
    if (await reaches(address)) return null;
    await clearAddress(address);
  }
}

/** Null when the address is taken. */
function listen(address: string, onSecondStart: () => void): Promise<Server | null> {
  return new Promise((resolve, reject) => {
    const server = createServer(socket => {
      socket.on('error', () => undefined).end();
      onSecondStart();
    });
    server.once('listening', () => resolve(server));
    server.once('error', error => {
      if ('code' in error && error.code === 'EADDRINUSE') resolve(null);
      else reject(error);
    });
    server.listen(address);
  });
}

function reaches(address: string): Promise<boolean> {
  return new Promise(resolve => {
    const socket = connect(address);
    socket.once('connect', () => resolve(true));
    socket.once('error', () => resolve(false));
    socket.resume();
  });
}

/**
 * Removes the socket of a process that was killed. Of two starts at once, one may not remove what the other has just
 * made, so they take turns at looking and removing.
 */
async function clearAddress(address: string): Promise<void> {
  const turn = `${address}.clearing`;
  try {
    mkdirSync(turn);
  } catch {
    if (isOld(turn)) rmSync(turn, { recursive: true, force: true });
    await pause(PAUSE_MS);
    return;
  }
  try {
    if (!(await reaches(address))) rmSync(address, { force: true });
  } finally {
    rmSync(turn, { recursive: true, force: true });
  }
}

function isOld(path: string): boolean {
  const made = statSync(path, { throwIfNoEntry: false })?.mtimeMs ?? Date.now();
  return Date.now() - made > CLEARING_MS;
}

function socketAddress(userData: string): string {
  const name = `zarvo-${createHash('sha256').update(userData).digest('hex').slice(0, 16)}`;
  if (process.platform === 'win32') return `\\\\.\\pipe\\${name}`;
  const path = join(userData, 'instance.sock');
  return Buffer.byteLength(path) <= LONGEST_SOCKET_PATH ? path : join(tmpdir(), `${name}.sock`);
}
