import { type BooksDatabase, value } from '@zarvo/service/database';

/** One of the company's particulars, such as its GSTIN; empty where it isn't filled in. */
export function companyValue(database: BooksDatabase, key: string): string {
  return value<string>(database, 'SELECT value FROM company_info WHERE key = ?', key) ?? '';
}
