import { mkdtemp, readdir, readlink, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { openWritable } from './database';

// Where a process says which files it has open.
test.runIf(process.platform === 'linux')(
  'a damaged file is let go of, so that another one can take its place',
  async () => {
    const folder = await mkdtemp(join(tmpdir(), 'zarvo-damaged-'));
    onTestFinished(() => rm(folder, { recursive: true }));
    const file = join(folder, 'books.db');
    await writeFile(file, Buffer.alloc(8192, 7));
    expect(() => openWritable(file)).toThrow('not a database');
    const ids = await readdir('/proc/self/fd');
    const open = await Promise.all(ids.map(id => readlink(`/proc/self/fd/${id}`).catch(() => '')));
    expect(open.filter(name => name.startsWith(folder))).toEqual([]);
  },
);
