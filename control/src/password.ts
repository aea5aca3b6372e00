import { hashPassword } from '@zarvo/service/passwords';
import { Refusal } from '@zarvo/service/refusal';
import { changePassword, hasAccount } from './accounts/accounts';
import { askForPassword } from './accounts/ask-for-password';
import { putEverybodyOut } from './accounts/put-out';
import { runCommand } from './command';
import { shownCompany, shownName } from './shown-name';

// `npm run control -- password <e-mail>`: sets a forgotten password anew. It is asked for, since whatever stands in
// the command stays in the shell's history. `--everybody` also puts out whoever is signed in, on any device.

const EVERYBODY = '--everybody';

await runCommand('password', readOrder, async (control, { email, isForEverybody }) => {
  if (!hasAccount(control, email)) throw new Refusal(404, 'There is no account with this e-mail address.');
  const passwordHash = await hashPassword(await askForPassword(email));
  if (isForEverybody) {
    return [
      `${email} has the new password. Everybody is signed out, and so are all devices of these companies:`,
      ...putEverybodyOut(control, email, passwordHash).map(company => `- ${shownCompany(company)}`),
      'Sign in first on the computer that has the books: any other one would take over with the last backup.',
    ];
  }
  const devices = changePassword(control, email, passwordHash);
  if (devices.length === 0) return [`${email} has the new password, and nobody else has access any more.`];
  return [
    `${email} has the new password. These devices keep their access, and nobody else has any:`,
    ...devices.map(({ label, ...company }) => `- ${shownCompany(company)}: ${shownName(label)}`),
    'Whoever is to stay out has his device removed now, in each company, under Devices and backups.',
  ];
});

function readOrder(words: string[]): { email: string; isForEverybody: boolean } {
  const [email = '', ...more] = words.filter(word => word !== EVERYBODY);
  if (email && !email.startsWith('-') && more.length === 0) {
    return { email, isForEverybody: words.includes(EVERYBODY) };
  }
  throw new Refusal(400, `Name the account, and nothing else but ${EVERYBODY}: password asha@shop.example`);
}
