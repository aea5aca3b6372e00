/*
 * Reads a new password from standard input without echoing it, and returns it only when it passes
 * newPassword and the second entry is identical.
 */
import { createInterface } from 'node:readline';
import { Writable } from 'node:stream';
import { newPassword } from '@zarvo/native-contract/control/accounts';
import { Refusal } from '@zarvo/service/refusal';

/** Asks for a new password twice: whatever stands in a command stays in the shell's history. */
export async function askForPassword(email: string): Promise<string> {
  // With a terminal, readline echoes typed keys to its output, so that output swallows everything
  // and the questions go to stderr instead.
  const unseen = new Writable({ write: (_typed, _encoding, done) => done() });
  const { stdin } = process;
  const typed = createInterface({ input: stdin, output: unseen, terminal: stdin.isTTY });
  // Both questions share this iterator, so piped lines that arrive together are not lost between
  // them.
  const lines = typed[Symbol.asyncIterator]();
  const ask = async (question: string) => {
    process.stderr.write(question);
    const line = await lines.next();
    process.stderr.write('\n');
    return line.done ? '' : line.value;
  };
  try {
    const { data: password, error } = newPassword.safeParse(await ask(`New password of ${email}: `));
    if (error) throw new Refusal(400, `A password has ${error.issues[0]?.message}.`);
    if ((await ask('Once more: ')) === password) return password;
    throw new Refusal(400, 'The two are not the same. Nothing was changed.');
  } finally {
    typed.close();
  }
}
