/*
 * Stands a shell script in for the packaged `node.exe` and has an `EngineProgram` that is told it
 * runs on Windows ask it for the build.
 */
import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { EngineProgram } from './engine-program';

test.runIf(process.platform !== 'win32')(
  'on Windows an unpacked version is tried with the Node.js that it brings',
  async () => {
    const folder = await mkdtemp(join(tmpdir(), 'zarvo-version-'));
    onTestFinished(() => rm(folder, { recursive: true }));
    const bring = (script: string) =>
      writeFile(join(folder, 'node.exe'), `#!/bin/sh\n${script}\n`, { mode: 0o755 });
    // A new program each time, since one instance keeps its first answer and would not run the
    // second script.
    const build = () => new EngineProgram(folder, {}, { system: 'win32' }).build();
    await bring(`echo '{"version":"0.2.0"}'`);
    expect(await build()).toMatchObject({ version: '0.2.0' });
    await bring('exit 1');
    expect(await build()).toBeNull();
  },
);
