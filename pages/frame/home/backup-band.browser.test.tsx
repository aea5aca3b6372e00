/*
 * Opens Home with a backup status that the test can swap, and checks that the band reads it again
 * once the books report a change.
 */
import type { BackupStatus } from '@zarvo/native-contract/backup-record';
import { readBackupStatus } from '@zarvo/native-contract/runtime';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { answered } from '~/testing/answered';
import { openApp } from '~/testing/open-app';

test('the backup band hears of a change at once, whoever made it', async () => {
  let status: BackupStatus = {
    ...{ unavailable: false, backing_up: false, dirty: false, assumed: false, failures: 0 },
    ...{ last_error: '', dirty_since: '', next_at: '', last_at: '' },
  };
  const { onBooksChanged } = await openApp('/', {
    answers: [answered(readBackupStatus, () => status)],
  });
  const band = page.getByRole('status', { name: 'Backups' });
  await expect.element(band).toHaveTextContent('All backed up');
  status = { ...status, dirty: true };
  // Plays the part of the host: calling the registered listeners makes the band ask now, not at
  // its next timed question.
  for (const [tell] of onBooksChanged.mock.calls) tell({ at: 1, tables: ['accounts'] });
  await expect.element(band).toHaveTextContent('Not backed up: changes since just now');
});
