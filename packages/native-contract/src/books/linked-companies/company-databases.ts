import * as z from 'zod/mini';
import { endpoint } from '../../endpoint';

/** Books of any company and year that lie on this computer. */
export interface CompanyBook {
  /** What they are named by. */
  path: string;
  company_name: string;
  start_date: string;
  end_date: string;
  /** The books that answer. */
  here: boolean;
  /** What this device keeps of a last backup, where it isn't the main device. */
  backup: boolean;
  copy: boolean;
  /** Why they can't be read; empty when they can. */
  error: string;
}

/** Books that reports over several companies and years read. */
export interface CompanyDatabase {
  id: string;
  label: string;
  path: string;
  /** The business: its years carry their balances from one to the next. */
  entity: string;
  start_date: string;
  end_date: string;
  error: string;
}

export interface DatabaseAccount {
  id: string;
  name: string;
  /** Its account type. */
  type: string;
}

const databaseFields = z.object({
  label: z._default(z.string(), ''),
  path: z.string(),
  entity: z.string(),
});

export const listCompanyBooks = endpoint('GET', '/api/zarvo/company-books').answers<{
  data: CompanyBook[];
}>();

export const listCompanyDatabases = endpoint('GET', '/api/zarvo/company-databases').answers<{
  data: CompanyDatabase[];
}>();

export const createCompanyDatabase = endpoint('POST', '/api/zarvo/company-databases', {
  body: databaseFields,
}).answers<{ data: string }>();

export const updateCompanyDatabase = endpoint('PUT', '/api/zarvo/company-databases/:id', {
  body: databaseFields,
}).answers();

export const deleteCompanyDatabase = endpoint('DELETE', '/api/zarvo/company-databases/:id').answers();

export const listDatabaseAccounts = endpoint('GET', '/api/zarvo/company-databases/:id/accounts').answers<{
  data: DatabaseAccount[];
}>();
