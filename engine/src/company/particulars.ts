import { type BooksDatabase, tuples } from '@zarvo/service/database';
import { Refusal } from '@zarvo/service/refusal';
import { validateAddressField } from '@zarvo/values/company-address';
import { gstinStateCode } from '@zarvo/values/gstin';
import { companyValue } from '../company-value';

/** All that the books know of the company, by name. */
export type Company = ReadonlyMap<string, string>;

export function readCompany(database: BooksDatabase): Company {
  return new Map(tuples<[string, string]>(database, 'SELECT key, value FROM company_info'));
}

export function checkParticulars(database: BooksDatabase, particulars: Record<string, string>): void {
  const gstin = companyValue(database, 'gstin');
  const problems = Object.entries(particulars).flatMap(([key, text]) => {
    const message =
      validateAddressField(key, text, gstin) || (key === 'state_code' && stateProblem(text, gstin));
    return message ? [[key, { message }] as const] : [];
  });
  const [first] = problems;
  if (first) throw new Refusal(400, first[1].message, undefined, Object.fromEntries(problems));
}

/** By another code, every bill to a customer next door would be taxed as one to another state. */
function stateProblem(code: string, gstin: string): string {
  const own = gstinStateCode(gstin);
  return own && code.trim() !== own ? `Type ${own}: the GSTIN begins with it.` : '';
}
