import { existsSync, readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { openReadOnly } from '@zarvo/service/database';
import { Refusal } from '@zarvo/service/refusal';
import { requireSound } from './backup/damage';
import { copySnapshot } from './backup/snapshot';
import { readHeader } from './books-file';
import { companyValue } from './company-value';
import type { NewCompany } from './new-books';
import { requireKnownSchema } from './schema/migrate';

export interface FoundBooks {
  company: NewCompany;
  /** Their file. */
  books: Buffer;
}

/** Where the books of a company's years lie: in folders of their own, or of one year right here. */
export function findBooks(folder: string): string[] {
  const folders = existsSync(folder) ? [folder, ...readdirSync(folder).map(name => join(folder, name))] : [];
  return folders.map(each => join(each, 'data.db')).filter(books => existsSync(books));
}

/** Reads books whole, also while somebody works with them, and says whose they are. */
export async function readFoundBooks(file: string, scratch: string): Promise<FoundBooks> {
  requireKnownSchema(readHeader(file).schema);
  await copySnapshot(file, scratch);
  requireSound(scratch);
  const database = openReadOnly(scratch);
  try {
    const particular = (key: string) => companyValue(database, key);
    const company = {
      name: particular('name'),
      legalName: particular('legal_name'),
      place: particular('place'),
      gstin: particular('gstin'),
      fyStart: particular('fy_start_date'),
      fyEnd: particular('fy_end_date'),
    };
    if (!company.fyStart) throw new Refusal(409, `These books name no financial year: ${file}`);
    return { company, books: readFileSync(scratch) };
  } finally {
    database.close();
  }
}
