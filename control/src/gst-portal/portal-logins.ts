import { row, rows, run, values } from '@zarvo/service/database';
import { type ControlRecords, inOneStep } from '../control';
import { shownCompany } from '../shown-name';

// A GSTIN stands on every bill, and whoever signs up may name any. So it says whose a login of the e-invoice portal is
// only once: when the login is first read.

/** Remembers whose the logins are that name a GSTIN, and tells whoever runs the service. */
export function settleLogins(control: ControlRecords, named: string[]): void {
  const unsettled = values<string>(
    control.database,
    `SELECT value FROM json_each(?)
     WHERE value NOT IN (SELECT id FROM stores) AND value NOT IN (SELECT gstin FROM portal_logins)`,
    JSON.stringify(named),
  );
  for (const gstin of unsettled) console.error(inOneStep(control, () => settleLogin(control, gstin)));
}

function settleLogin(control: ControlRecords, gstin: string): string {
  const companies = rows<{ id: string; trade_name: string; place: string }>(
    control.database,
    'SELECT id, trade_name, place FROM stores WHERE gstin = ?',
    gstin,
  );
  const [first] = companies;
  const owner = companies.length === 1 ? first : undefined;
  run(
    control.database,
    'INSERT OR IGNORE INTO portal_logins (gstin, store) VALUES (?, ?)',
    gstin,
    owner?.id ?? '',
  );
  const login = `The e-invoice portal's login for ${gstin} belongs to`;
  if (owner) return `${login} ${shownCompany(owner)} (${owner.id}).`;
  const reason = first
    ? `${companies.length} companies have this GSTIN`
    : 'no company had it when it was read';
  return `${login} nobody: ${reason}. Name the company by its id, which "npm run control -- companies" lists.`;
}

export function ownsLogin(control: ControlRecords, gstin: string, store: string): boolean {
  const owner = row(
    control.database,
    'SELECT 1 FROM portal_logins WHERE gstin = ? AND store = ?',
    gstin,
    store,
  );
  return owner !== undefined;
}
