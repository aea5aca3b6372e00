import { resolve } from 'node:path';
import { newEmail } from '@zarvo/native-contract/control/accounts';
import { hashPassword } from '@zarvo/service/passwords';
import { Refusal } from '@zarvo/service/refusal';
import { formatDate } from '@zarvo/values/format';
import { askForPassword } from './accounts/ask-for-password';
import { runCommand } from './command';
import { makeCompany } from './companies/make-company';
import { shownName } from './shown-name';

// `npm run control -- take-books <e-mail> <folder>`: makes a company of books whose service is lost with all it knew, and
// the account, where that is lost, too.

await runCommand('take-books', readOrder, async (control, order) => {
  const { name, years } = await makeCompany(control, {
    ...order,
    newPasswordHash: async () => hashPassword(await askForPassword(order.email)),
  });
  return [
    `${shownName(name)} is a company of ${order.email} now, with the books of`,
    ...years.map(({ start, end }) => `- ${formatDate(start)} to ${formatDate(end)}`),
    'Sign in, then make the computer that is to keep them its main device.',
  ];
});

function readOrder([email = '', folder = '', ...more]: string[]): { email: string; folder: string } {
  if (folder && more.length === 0) {
    const { data, error } = newEmail.safeParse(email);
    if (!error) return { email: data, folder: resolve(folder) };
  }
  throw new Refusal(
    400,
    'Name the account and the folder of the books: take-books asha@shop.example /srv/books',
  );
}
