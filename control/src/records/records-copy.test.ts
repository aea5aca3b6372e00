import { join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import { run } from '@zarvo/service/database';
import type * as HeldFiles from '@zarvo/service/held-files';
import { expect, onTestFinished, test, vi } from 'vitest';
import { temporaryFolder } from '../../testing/shop';
import { openControlDatabase } from '../schema';
import { RecordsCopy } from './records-copy';

const SCANNED_MS = 500;

/** Plays a virus scanner that holds each new file. */
vi.mock('@zarvo/service/held-files', async importActual => {
  const files = await importActual<typeof HeldFiles>();
  return {
    ...files,
    move: async (from: string, to: string) => {
      await pause(SCANNED_MS);
      await files.move(from, to);
    },
  };
});

test('a virus scanner holds up one change of the accounts no longer than it takes, nor the next ones', async () => {
  const folder = await temporaryFolder();
  const records = openControlDatabase(join(folder, 'control.db'), 1000);
  onTestFinished(() => void records.close());
  const copy = new RecordsCopy(join(folder, 'accounts.db'), records, null);
  const startedAt = performance.now();
  for (let change = 0; change < 3; change++) {
    run(records, 'UPDATE records_state SET revision = revision + 1');
    await copy.reach(copy.revision);
  }
  expect(performance.now() - startedAt).toBeLessThan(6 * SCANNED_MS);
});
