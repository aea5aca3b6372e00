import { createHash } from 'node:crypto';
import { mkdirSync, rmSync, statSync } from 'node:fs';
import { connect, createServer, type Socket } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';

export interface Instance {
  release(): void;
}

/** What the first start says to a later one. */
export type Answer = 'shown' | 'no window';

/** The longest path that a socket may have: systems allow 104 bytes on macOS, 108 on Linux. */
const LONGEST_SOCKET_PATH = 100;
const PAUSE_MS = 50;
const CLEARING_MS = 5_000;
/**
 * How long the first start may take to answer, or to end: it still stops its engines and puts an update in its place.
 */
const PATIENCE_MS = 30_000;

/**
 * Failures of a connection where nobody listens any more. The last is that of a start as root, whose data others
 * couldn't use either.
 */
const GONE = ['ENOENT', 'ECONNREFUSED', 'ENOTSOCK', 'EACCES'];

/**
 * Makes this process the only one on a user data folder: whoever listens there first. A later one has nothing to hold:
 * the first brings its window to the front, by `show`. Where that fails, the first is ending, and the later one waits
 * and takes its place.
 */
export async function holdInstance(
  userData: string,
  show: () => Promise<Answer>,
  patienceMs = PATIENCE_MS,
): Promise<Instance | null> {
  const address = socketAddress(userData);
  const giveUpAt = Date.now() + patienceMs;
  while (Date.now() < giveUpAt) {
    const instance = await listen(address, show);
    if (instance) return instance;
    const answer = await ask(address, giveUpAt - Date.now());
    if (answer === 'shown') return null;
    if (answer === 'no window') {
      throw new Error('Zarvo runs here already, without a window. End that one first, then start again.');
    }
    if (answer === 'gone') await clearAddress(address);
    else await pause(PAUSE_MS);
  }
  throw new Error(
    'Zarvo is open already and does not answer. Wait a minute and start again. If that does not help, restart the computer.',
  );
}

/** Listens at the address; null when that is taken. */
function listen(address: string, show: () => Promise<Answer>): Promise<Instance | null> {
  return new Promise((resolve, reject) => {
    const asking = new Set<Socket>();
    const server = createServer(socket => {
      asking.add(socket);
      socket.on('error', () => undefined).on('close', () => asking.delete(socket));
      socket.resume();
      // A later start that gets no answer hears when this process has gone.
      show().then(
        answer => socket.end(answer),
        () => undefined,
      );
    });
    const release = () => {
      server.close();
      for (const socket of asking) socket.destroy();
    };
    server.once('listening', () => resolve({ release }));
    server.once('error', error => {
      if (codeOf(error) === 'EADDRINUSE') resolve(null);
      else reject(error);
    });
    server.listen(address);
  });
}

/** Asks the first start to show its window. */
function ask(address: string, patienceMs: number): Promise<Answer | 'gone' | 'ending'> {
  return new Promise((resolve, reject) => {
    const socket = connect(address);
    let answer = '';
    socket.setTimeout(Math.max(1, patienceMs), () => socket.destroy());
    socket.setEncoding('utf8').on('data', text => {
      answer += text;
    });
    socket.once('error', error => {
      const code = codeOf(error);
      // Windows lets nobody reach the pipe of a program that has more rights.
      if (code === 'EPERM') {
        reject(
          new Error('Zarvo is open already, as administrator. Use that window, or close it and start again.'),
        );
      } else {
        resolve(GONE.includes(code) ? 'gone' : 'ending');
      }
    });
    socket.once('close', () => resolve(answer === 'shown' || answer === 'no window' ? answer : 'ending'));
  });
}

function codeOf(error: Error): string {
  return 'code' in error ? String(error.code) : '';
}

function reaches(address: string): Promise<boolean> {
  return new Promise(resolve => {
    const socket = connect(address);
    socket.once('connect', () => {
      resolve(true);
      socket.destroy();
    });
    socket.once('error', error => resolve(!GONE.includes(codeOf(error))));
  });
}

/**
 * Removes the socket of a process that was killed. Of two starts at once, one may not remove what the other has just
 * made, so they take turns at looking and removing.
 */
async function clearAddress(address: string): Promise<void> {
  // Windows' pipes end with their process.
  if (process.platform === 'win32') return pause(PAUSE_MS);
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
