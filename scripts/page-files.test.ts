/*
 * Runs builds against a temporary dist folder and checks which assets survive on disk. Each fake
 * build writes its files first and then calls keepLastPages, as that reads the folder to see what
 * is there.
 */
import { mkdir, mkdtemp, readdir, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { builtPageFiles, keepLastPages } from './page-files.mjs';

test('a build leaves open windows their pages, and removes those of long ago', async () => {
  const dist = await mkdtemp(join(tmpdir(), 'zarvo-dist-'));
  onTestFinished(() => rm(dist, { recursive: true }));
  const assets = join(dist, 'ui', 'assets');
  await mkdir(assets, { recursive: true });
  const build = async (name: string) => {
    const files = ['same.js', `${name}.js`];
    await Promise.all(files.map(file => writeFile(join(assets, file), '')));
    keepLastPages(dist, ['index.html', ...files.map(file => `assets/${file}`)]);
  };

  // With no record yet, the first build counts what it finds in the folder as one earlier build,
  // so this file stays.
  await writeFile(join(assets, 'before-any-record.js'), '');
  await build('first');
  await build('second');
  expect((await readdir(assets)).sort()).toEqual([
    'before-any-record.js',
    'first.js',
    'same.js',
    'second.js',
  ]);
  expect(builtPageFiles(dist)).toEqual(['index.html', 'assets/same.js', 'assets/second.js']);

  // Twenty builds exceed the ten that are kept, so the older names drop out, while same.js stays
  // because each build lists it.
  for (let builds = 0; builds < 20; builds += 1) await build('later');
  expect((await readdir(assets)).sort()).toEqual(['later.js', 'same.js']);
});
