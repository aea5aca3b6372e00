import { rows } from '@zarvo/service/database';
import { Refusal } from '@zarvo/service/refusal';
import { runCommand } from './command';
import { shownCompany } from './shown-name';

// `npm run control -- companies`: lists every company with its id, by which settings and other commands name it.

await runCommand('companies', readOrder, ({ database }) => {
  const found = rows<{ id: string; trade_name: string; place: string; gstin: string; email: string }>(
    database,
    // Anybody may call a company like another one: only the account tells them apart.
    `SELECT stores.id, trade_name, place, gstin, email FROM stores JOIN accounts ON accounts.id = owner
     ORDER BY trade_name, stores.id`,
  );
  if (!found.length) return ['There is no company yet.'];
  return found.map(({ id, gstin, email, ...company }) =>
    [id, gstin || 'no GSTIN', shownCompany(company), email].join('  '),
  );
});

function readOrder(words: string[]): null {
  if (words.length === 0) return null;
  throw new Refusal(400, 'This command takes nothing else: companies');
}
