import { randomBytes } from 'node:crypto';
import { readdir, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { discard } from '@zarvo/service/held-files';

/** Hands an engine what it must know, secrets too, in a file that is gone once the work with it has ended. */
export async function withOneShotFile<Result>(
  folder: string,
  kind: 'runtime' | 'install',
  config: object,
  work: (file: string) => Promise<Result>,
): Promise<Result> {
  const file = join(folder, `${kind}-${randomBytes(8).toString('hex')}.json`);
  try {
    // Nobody else knows its name, so it comes without the rename that a virus scanner would hold up.
    await writeFile(file, JSON.stringify(config), { mode: 0o600 });
    return await work(file);
  } finally {
    await discard(file);
  }
}

/** Removes those of a run that ended in the middle. */
export async function removeLeftOneShotFiles(folder: string): Promise<void> {
  const left = (await readdir(folder)).filter(name =>
    /^(runtime|install)-[0-9a-f]+\.json(\.tmp)?$/.test(name),
  );
  await Promise.all(left.map(name => discard(join(folder, name))));
}
