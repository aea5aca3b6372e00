import { parseArgs } from 'node:util';
import { refusalOf } from '@zarvo/service/storage-refusal';
import { messageOf } from '@zarvo/values/message-of';
import { listLocks, removePin } from './admin-lock/remove-pin';

// The command `zarvo remove-pin` is the way back for an owner who has neither the admin PIN nor its recovery code.
// Whoever gives the command names the folder of all books in ZARVO_BOOKS.

try {
  const { ZARVO_BOOKS: root = '' } = process.env;
  const [, , , ...words] = process.argv;
  const { store } = parseArgs({ args: words, options: { store: { type: 'string' } } }).values;
  console.log((store ? await removePin(root, store) : listLocks(root)).join('\n'));
} catch (error) {
  console.error(refusalOf(error)?.message ?? messageOf(error));
  process.exitCode = 1;
}
