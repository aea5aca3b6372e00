import { watchParent } from '@zarvo/service/parent-watch';
import { refusalOf } from '@zarvo/service/storage-refusal';
import { messageOf } from '@zarvo/values/message-of';
import { ABOUT_ACCOUNTS, startControlService } from './service';
import { readSettings } from './settings';

// Standard output gets one line, the address as JSON, for the process that has started this one.

/** The packages of the photo reader are installed so long after the start: the window and the books come first. */
const AFTER_THE_START_MS = 60_000;

// Files get no rights for other users: nobody else on this computer may read passwords' hashes or a shop's books.
process.umask(0o077);

try {
  const settings = readSettings(process.env);
  const service = await startControlService(settings);
  const end = () => void service.close().then(() => process.exit(0));
  process.once('SIGTERM', end);
  if (settings.endsWithParent) {
    // Ctrl+C in a terminal, and its end, reach every process there; the parent still needs this one for its last backups.
    for (const signal of ['SIGINT', 'SIGHUP']) process.on(signal, () => undefined);
    watchParent(end);
  } else {
    process.once('SIGINT', end);
  }
  const copy = service.hasRecordsCopy ? `, a copy of the accounts in ${settings.recordsCopy}` : '';
  console.error(
    `Accounts and backups lie in ${settings.dataFolder}${copy}. The backups do not survive the loss of that disk: keep a copy elsewhere.`,
  );
  console.log(JSON.stringify({ origin: service.origin }));
  setTimeout(() => void service.installReader(), AFTER_THE_START_MS).unref();
} catch (error) {
  const refusal = refusalOf(error, ABOUT_ACCOUNTS);
  // A part of the service may run already, such as all but its online edition, so the process has to be ended.
  process.stderr.write(`${refusal?.message ?? messageOf(error)}\n`, () => process.exit(1));
}
