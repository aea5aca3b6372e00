/*
 * Checks which status and sentence a storage error leads to. The look at the disk's room is
 * replaced by a mock, so no disk has to be full.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { isDataDiskFull } from './disk-room';
import { ABOUT_SAVES, refusalOf, sentencesAbout } from './storage-refusal';

vi.mock('./disk-room', () => ({ isDataDiskFull: vi.fn(() => false) }));
// Takes back what a test has set, so that the next one doesn't begin with a full disk.
afterEach(() => void vi.mocked(isDataDiskFull).mockReset());

const failed = (code: string) => Object.assign(new Error(code), { code });

test('a disk that seems to be broken is looked at first: it may only be full', () => {
  // Recognised by its beginning, SQLITE_IOERR; the rest is detail.
  const error = failed('SQLITE_IOERR_SHMSIZE');
  expect(refusalOf(error)).toMatchObject({
    status: 500,
    message: expect.stringContaining('needs replacing'),
  });
  vi.mocked(isDataDiskFull).mockReturnValue(true);
  expect(refusalOf(error)).toMatchObject({
    status: 507,
    message: 'The disk with these books is full: make room on it, then try again.',
  });
});

test('only a save says that nothing was saved, and each sentence names its disk', () => {
  // ENOSPC means a full disk by itself, so the mock's answer plays no part.
  const error = failed('ENOSPC');
  expect(refusalOf(error, ABOUT_SAVES)?.message).toContain(
    'The disk with these books is full. Nothing was saved:',
  );
  const accounts = refusalOf(error, sentencesAbout('the accounts and backups'))?.message;
  expect(accounts).toBe('The disk with the accounts and backups is full: make room on it, then try again.');
});
