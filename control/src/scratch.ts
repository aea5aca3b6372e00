import { mkdir, mkdtemp } from 'node:fs/promises';
import { join } from 'node:path';
import { discard } from '@zarvo/service/held-files';
import type { Control } from './control';

/** A folder for `work` alone, gone when it has ended. */
export async function inScratchFolder<Result>(
  control: Control,
  work: (folder: string) => Promise<Result> | Result,
): Promise<Result> {
  await mkdir(control.scratch, { recursive: true, mode: 0o700 });
  const folder = await mkdtemp(join(control.scratch, 'work-'));
  try {
    return await work(folder);
  } finally {
    await discard(folder, { recursive: true });
  }
}
