import { type BooksDatabase, value } from '@zarvo/service/database';
import { Refusal } from '@zarvo/service/refusal';
import { validateAddressField } from '@zarvo/values/company-address';

export function checkParticulars(database: BooksDatabase, particulars: Record<string, string>): void {
  const gstin = value(database, "SELECT value FROM company_info WHERE key = 'gstin'");
  const problems = Object.entries(particulars).flatMap(([key, text]) => {
    const message = validateAddressField(key, text, typeof gstin === 'string' ? gstin : '');
    return message ? [[key, { message }] as const] : [];
  });
  const [first] = problems;
  if (first) throw new Refusal(400, first[1].message, undefined, Object.fromEntries(problems));
}
