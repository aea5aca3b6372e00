/*
 * Feeds sets of files to the intake through a stubbed host, whose `onSharedFiles` hands the
 * intake's listener to `share`. The intake starts only once per page, so the stub stays in place
 * for the whole run and the state carries over from test to test.
 */
import type { SharedFileSet } from '@zarvo/native-contract/bridge';
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest';
import {
  describeSharedFiles,
  dropSharedFiles,
  formatFileSize,
  getSharedFiles,
  SHARED_FILES_EVENT,
  sharedFileAsFile,
  startSharedFileIntake,
} from './shared-files';

const file = (name: string, mimeType = 'application/pdf') => ({ name, mimeType, size: 3 });
const set = (id: string, files: SharedFileSet['files'], skipped = 0): SharedFileSet => ({
  id,
  files,
  skipped,
});
const clearSharedFiles = vi.fn(async () => undefined);
const warn = vi.fn();
/**
 * Does nothing until the intake has registered its listener in `beforeAll`.
 */
let share = (_: SharedFileSet) => {};

beforeAll(() => {
  vi.stubGlobal('zarvo', {
    // No set is waiting at the start, so each set comes in through `share`.
    sharedFiles: async () => null,
    readSharedFile: async () => btoa('%PDF'),
    clearSharedFiles,
    onSharedFiles: (listener: typeof share) => {
      share = listener;
    },
  });
  startSharedFileIntake(warn);
});

afterEach(() => {
  clearSharedFiles.mockClear();
});

afterAll(() => {
  vi.unstubAllGlobals();
});

test('shared files wait until they are dropped, and the same set comes in once', async () => {
  const heard = vi.fn();
  window.addEventListener(SHARED_FILES_EVENT, heard);
  const bill = set('a', [file('bill.pdf')]);
  share(bill);
  // A new object with the same id: sets are compared by id, so the event is not sent again.
  share({ ...bill });
  window.removeEventListener(SHARED_FILES_EVENT, heard);
  expect(heard).toHaveBeenCalledOnce();
  expect(await (await sharedFileAsFile(bill, 0)).text()).toBe('%PDF');
  dropSharedFiles('other');
  expect(getSharedFiles().shared).toBe(bill);
  dropSharedFiles('a');
  expect(getSharedFiles().shared).toBeNull();
  expect(clearSharedFiles).toHaveBeenCalledExactlyOnceWith({ id: 'a' });
});

test('a set of which nothing was taken is cleared with a warning', () => {
  share(set('b', []));
  // `skipped` is 0 here, but the count is raised to at least 1, hence "1 file was".
  expect(warn).toHaveBeenCalledExactlyOnceWith(
    '1 file was left out: Zarvo takes PDFs and pictures (JPEG, PNG, WebP) of up to 20 MB, 6 at a time.',
  );
  expect(clearSharedFiles).toHaveBeenLastCalledWith({ id: 'b' });
});

test('files are described by name or by number', () => {
  const files = [file('a.pdf'), file('b.pdf'), file('c.png', 'image/png')];
  expect(describeSharedFiles(files)).toBe('2 PDFs and 1 picture');
  expect(describeSharedFiles(files.slice(0, 1))).toBe('a.pdf');
  // 999,999 bytes are still below the step to MB and round to 1000 KB; one byte more gives 1.0 MB.
  expect([999, 999_999, 1_000_000].map(formatFileSize)).toEqual(['1 KB', '1000 KB', '1.0 MB']);
});
