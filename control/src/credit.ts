import { Refusal } from '@zarvo/service/refusal';
import { formatMoney } from '@zarvo/values/format';
import { addMoney } from './accounts/wallet';
import { runCommand } from './command';

// `npm run control -- credit <e-mail> <rupees>`: enters money that the service's operator has received. What was too much
// is taken back by an amount below zero.

await runCommand('credit', readOrder, (control, { email, paise }) => [
  `${email}: ${formatMoney(Math.abs(paise) / 100)} ${paise < 0 ? 'taken back' : 'added'}. The wallet holds ${formatMoney(addMoney(control, email, paise) / 100)}.`,
]);

function readOrder([email = '', rupees = '', ...more]: string[]): { email: string; paise: number } {
  const paise = /^-?\d{1,9}(\.\d{1,2})?$/.test(rupees) ? Math.round(Number(rupees) * 100) : 0;
  if (email && paise && more.length === 0) return { email, paise };
  throw new Refusal(400, 'Name the account and the rupees: credit asha@shop.example 500');
}
