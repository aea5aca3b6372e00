import { appendFileSync, mkdirSync, statSync } from 'node:fs';
import { join } from 'node:path';
import { moveSync } from '@zarvo/service/held-files';
import type { UpdateLog } from '../platform/platform';

export const LOG_LIMIT = 1_000_000;

/** Writes the log line by line, since the last lines come when the process ends. */
export function updateLog(folder: string): UpdateLog {
  const file = join(folder, 'updates.log');
  return (level, message) => {
    const text = message instanceof Error ? (message.stack ?? message.message) : String(message);
    try {
      mkdirSync(folder, { recursive: true });
      const size = statSync(file, { throwIfNoEntry: false })?.size ?? 0;
      if (size > LOG_LIMIT) moveSync(file, join(folder, 'updates.old.log'));
      appendFileSync(file, `${new Date().toISOString()} ${level} ${text}\n`);
    } catch {
      // Updates go on where their log can't be written.
    }
  };
}
