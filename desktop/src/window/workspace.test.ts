/*
 * Checks the tabs from address to disk: which addresses are kept, what Workspace.read repairs or
 * refuses, how the open and closed lists change, and how WorkspaceFiles saves and reads them. The
 * file tests work in a real temporary folder that is removed when the test finishes, and wait on
 * the real save delay. The small builders below make saved data that is valid until a test
 * overrides a field.
 */
import { mkdtemp, readdir, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { duplicatePath, tabPath } from './tab-address';
import { Workspace } from './workspace';
import { WorkspaceFiles } from './workspace-files';

const LEDGER = { storeId: 's', ledgerId: 'y', mode: 'local' } as const;
const saved = (changes: object = {}) => ({ version: 1, ownerId: '', activeId: '', tabs: [], ...changes });
const tab = (id: string, fields: object = {}) => ({ id, url: '/', ...fields });
const idsOf = (tabs: readonly { id: string }[]) => tabs.map(({ id }) => id);

// Dot segments are resolved and other scripts percent-encoded. The last one passes because the
// refused prefix is /api/ with its closing slash.
test.each([
  ['/a/../b?x=1#top', '/b?x=1#top'],
  ['/ledger/ఖాతా', '/ledger/%E0%B0%96%E0%B0%BE%E0%B0%A4%E0%B0%BE'],
  ['/apiary', '/apiary'],
])('the address %s is kept as %s', (address, kept) => {
  expect(tabPath(address)).toBe(kept);
});

// Some of these fail only once resolved: /..//other.example/ becomes //other.example/, and
// /x/../api/books becomes /api/books. The long one has 1401 characters as typed, but each é is
// encoded as six, which makes 8401 and exceeds 8192.
test.each([
  ['//other.example/'],
  ['/..//other.example/'],
  ['/x/../api/books'],
  ['/?a=1&desktopShell=1'],
  ['/a\nb'],
  ['/a\\b'],
  ['https://other.example/'],
  [`/${'é'.repeat(1400)}`],
  [undefined],
])('no tab has the address %#', address => {
  expect(() => tabPath(address)).toThrow('Invalid tab address');
});

test('a draft stays with its tab', () => {
  expect(duplicatePath('/bills/new?draft=abc&type=sale')).toBe('/bills/new?type=sale');
});

test('a file gives back what a window can show', () => {
  const many = Array.from({ length: 150 }, (_, index) => tab(`tab${index}`));
  const workspace = Workspace.read(
    saved({
      activeId: 'gone',
      tabs: [
        tab('a', { title: 'Sale\nbill', dirty: true, ledger: { ...LEDGER, backupId: 'b' } }),
        tab('a'),
        ...many,
      ],
      closed: [tab('a'), tab('b'), ...many],
    }),
  );
  // The first 100 entries are a, a and tab0 to tab97; the second a is dropped, which leaves 99.
  expect(workspace.tabs).toHaveLength(99);
  // No tab is called gone, so the first one is active. The line break, the dirty mark and the
  // ledger's extra field are lost in reading.
  expect(workspace.active).toEqual({
    ...tab('a', { title: 'Salebill', company: '', year: '', dirty: false, loading: false, ledger: LEDGER }),
  });
  // Of the first 100 closed entries, all but b are open already.
  expect(idsOf(workspace.closed)).toEqual(['b']);
});

test.each([
  [saved({ version: 2 }), 'The saved workspace is invalid'],
  [saved({ tabs: null }), 'The saved workspace is invalid'],
  [{ version: 1, tabs: [] }, 'Invalid workspace owner'],
  [saved({ tabs: [tab('a b')] }), 'Invalid tab identifier'],
  [saved({ tabs: [tab('a', { url: '/api/x' })] }), 'Invalid tab address'],
  [saved({ tabs: [tab('a', { ledger: { ...LEDGER, mode: 'x' } })] }), 'Invalid accounting session'],
])('the file %j is refused', (file, sentence) => {
  expect(() => Workspace.read(file)).toThrow(sentence);
});

test('closing shows the tab that takes the place, and reopening brings the newest back', () => {
  const workspace = Workspace.read(saved({ activeId: 'b', tabs: ['a', 'b', 'c'].map(id => tab(id)) }));
  // b stood at place 1, where c now stands. Once c is removed too, place 1 is empty and the last
  // tab, a, is taken.
  workspace.remove('b');
  expect(workspace.activeId).toBe('c');
  workspace.remove('c');
  expect(workspace.activeId).toBe('a');
  workspace.reopen();
  workspace.move('c', 0);
  expect([workspace.activeId, ...idsOf(workspace.tabs)]).toEqual(['c', 'c', 'a']);
  // Two tabs are open, so the places are 0 and 1.
  expect(() => workspace.move('c', 2)).toThrow('Invalid tab position');
  // Two tabs are open and 98 more are made, which reaches the limit of 100. The closed list still
  // holds b, so it is the limit that stops reopen.
  for (let count = 2; count < 100; count += 1) workspace.create('/', workspace.get('a'));
  expect(() => workspace.create()).toThrow('Close a tab before opening another');
  expect(() => workspace.reopen()).toThrow('Close a tab before reopening another');
});

async function openFiles() {
  const folder = await mkdtemp(join(tmpdir(), 'zarvo-tabs-'));
  onTestFinished(() => rm(folder, { recursive: true, force: true }));
  const failed = vi.fn();
  return { folder, failed, files: new WorkspaceFiles({ folder, failed }) };
}

test('a broken file is set aside, and each owner finds his own tabs', async () => {
  const { folder, files } = await openFiles();
  // A file that isn't there is no problem: it gives an empty workspace.
  expect(await files.read()).toMatchObject({ problem: null });
  await writeFile(join(folder, 'workspace.json'), '{');
  const { workspace, problem } = await files.read();
  expect(problem).toContain('Saved tabs could not be restored.');
  expect(await readdir(folder)).toEqual([expect.stringMatching(/^workspace\.json\.invalid-\d+$/)]);

  workspace.create('/bills');
  // With an owner set, the save writes workspace.json and also workspaces/asha.json.
  workspace.ownerId = 'asha';
  await files.saveNow(workspace);
  expect((await files.readOwn('asha')).active?.url).toBe('/bills');
  expect((await files.readOwn('ravi')).tabs).toEqual([]);
  const text = await readFile(join(folder, 'workspace.json'), 'utf8');
  // Puts asha's tabs under ravi's file name; the owner written inside the file is what gets
  // compared.
  await writeFile(join(folder, 'workspaces', 'ravi.json'), text);
  await expect(files.readOwn('ravi')).rejects.toThrow('The saved workspace belongs to another account');
});

test('a disk that takes no more is told once, until a save succeeds again', async () => {
  const { folder, files, failed } = await openFiles();
  const workspace = new Workspace();
  const told = (times: number) => expect.poll(() => failed.mock.calls.length).toBe(times);
  await rm(folder, { recursive: true });
  // A plain file where the folder should be makes writes beneath it fail.
  await writeFile(folder, '');
  files.saveSoon(workspace);
  await told(1);
  // Whoever saves at once hears of it from there.
  await expect(files.saveNow(workspace)).rejects.toThrow('The tab workspace could not be saved.');
  // saveNow rejects to its caller and doesn't call failed.
  expect(failed).toHaveBeenCalledTimes(1);
  await rm(folder);
  // A good save clears the remembered failure, so the next one in the background is told again.
  await files.saveNow(workspace);
  await rm(folder, { recursive: true });
  await writeFile(folder, '');
  files.saveSoon(workspace);
  await told(2);
});
