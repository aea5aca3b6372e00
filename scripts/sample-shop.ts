import { mkdirSync, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { hashPassword } from '@zarvo/service/passwords';
import { makeCompany } from '../control/src/companies/make-company';
import { openRecords } from '../control/src/records/open-records';
import { makeSampleBooks } from '../engine/src/sample/sample-books';

// Makes the data folder of a computer whose shop has an account and a year of made-up books: sample-shop <folder>
// <e-mail> <password>.

const [folder = '', email = '', password = ''] = process.argv.slice(2);
const found = mkdtempSync(join(tmpdir(), 'zarvo-sample-'));
const accounts = join(folder, 'control');
mkdirSync(accounts, { recursive: true });
const records = openRecords({ folder: accounts, busyPatienceMs: 0 });
try {
  makeSampleBooks(join(found, 'data.db'));
  const newPasswordHash = () => hashPassword(password);
  await makeCompany({ ...records, now: Date.now }, { email, folder: found, newPasswordHash });
} finally {
  records.pages.close();
  records.database.close();
  rmSync(found, { recursive: true });
}
