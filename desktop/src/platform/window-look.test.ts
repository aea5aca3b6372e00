/*
 * Writes looks into a temporary folder and reads them back, whole, with an unfit value and as
 * broken JSON.
 */
import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { keepLook, readLook } from './window-look';

test('a window begins as the last one looked, and a damaged file puts nothing into its page', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'zarvo-look-'));
  onTestFinished(() => rm(folder, { recursive: true }));
  const first = readLook(folder);
  expect(first['--background']).toBe('#fbf9f3');

  keepLook(folder, { ...first, '--background': '#101b2d', '--shadow': '0 .5rem 1.5rem rgb(0 0 0 / 55%)' });
  const dark = readLook(folder);
  expect(dark).toEqual({
    ...first,
    '--background': '#101b2d',
    '--shadow': '0 .5rem 1.5rem rgb(0 0 0 / 55%)',
  });

  // The braces and angle brackets in '--band' are not among the permitted characters, so its first
  // value returns; names left out fall back likewise.
  keepLook(folder, { '--background': '#101b2d', '--band': 'red}</style><script>' });
  expect(readLook(folder)).toEqual({ ...first, '--background': '#101b2d' });
  // Cut-off JSON can't be parsed, which gives the whole first look.
  await writeFile(join(folder, 'window-look.json'), '{"--band"');
  expect(readLook(folder)).toEqual(first);
});
