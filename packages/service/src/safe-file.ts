import { mkdir, open, readFile } from 'node:fs/promises';
import { dirname } from 'node:path';
import { discard, move } from './held-files.mjs';

/** Replaces a file whole or not at all; only its owner may read it. */
export async function writeFileSafely(file: string, data: string | Uint8Array): Promise<void> {
  const temporary = `${file}.tmp`;
  await mkdir(dirname(file), { recursive: true, mode: 0o700 });
  try {
    const handle = await open(temporary, 'w', 0o600);
    try {
      await handle.writeFile(data);
      await handle.sync();
    } finally {
      await handle.close();
    }
    await move(temporary, file);
  } catch (error) {
    await discard(temporary);
    throw error;
  }
}

/** The file's text; null where there is no such file. */
export async function readTextIfThere(file: string): Promise<string | null> {
  try {
    return await readFile(file, 'utf8');
  } catch (error) {
    if (isMissingFile(error)) return null;
    throw error;
  }
}

export function isMissingFile(error: unknown): boolean {
  return error instanceof Error && 'code' in error && error.code === 'ENOENT';
}
