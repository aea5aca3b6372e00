import { mkdtemp } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { type FoundBooks, findBooks, readFoundBooks } from '@zarvo/engine/found-books';
import { discard } from '@zarvo/service/held-files';
import { Refusal } from '@zarvo/service/refusal';
import { addAccount, findByEmail, hasAccount } from '../accounts/accounts';
import { type ControlRecords, inOneStep } from '../control';
import { newId } from '../secrets';
import { addStore } from './sign-up';
import { addYear, keepPagesInParts } from './years';

export interface FoundCompany {
  /** The e-mail address of the account that gets the company. */
  email: string;
  /** The folder of the company's books, with one for each year in it, or the folder of a single year. */
  folder: string;
  /** Asks for the password, as a hash, where there is no such account yet. */
  newPasswordHash(): Promise<string>;
}

export interface MadeCompany {
  name: string;
  years: { start: string; end: string }[];
}

/** Makes a company of books that this service knows nothing of, beside a service that may be running. */
export async function makeCompany(
  control: ControlRecords,
  { email, folder, newPasswordHash }: FoundCompany,
): Promise<MadeCompany> {
  const found = await readYears(folder);
  const newest = found.at(-1)?.company;
  if (!newest) throw new Refusal(404, 'There are no books in this folder.');
  const years = found.map(({ company: { fyStart: start, fyEnd: end }, books }) => ({
    year: { start, end },
    books,
  }));
  if (new Set(years.map(({ year }) => year.start)).size < years.length) {
    throw new Refusal(409, 'Two of the books in this folder are of the same year. Name the folder of one.');
  }

  const passwordHash = hasAccount(control, email) ? '' : await newPasswordHash();
  const store = newId();
  for (const { books } of years) keepPagesInParts(control, store, books);
  inOneStep(control, () => {
    const { name: trade_name, legalName: legal_name, place, gstin } = newest;
    const owner =
      findByEmail(control, email) ?? addAccount(control, { email, name: legal_name, passwordHash });
    addStore(control, owner, { trade_name, legal_name, place, gstin }, store);
    for (const { year, books } of years) addYear(control, store, year, books);
  });
  return { name: newest.name, years: years.map(({ year }) => year) };
}

/** Reads the books of all years in a folder, the oldest first. */
async function readYears(folder: string): Promise<FoundBooks[]> {
  const scratch = await mkdtemp(join(tmpdir(), 'zarvo-found-books-'));
  try {
    const found: FoundBooks[] = [];
    for (const file of findBooks(folder)) found.push(await readFoundBooks(file, join(scratch, 'data.db')));
    return found.sort((a, b) => (a.company.fyStart < b.company.fyStart ? -1 : 1));
  } finally {
    await discard(scratch, { recursive: true });
  }
}
