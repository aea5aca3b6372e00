/**
 * Beside the companies' folders lies a file that names those of the signed-in account. A computer may keep books of
 * others too, and nobody else's are found from within somebody's books.
 */
export const OWN_COMPANIES_FILE = 'own-companies.json';

export interface OwnCompanies {
  account: string;
  /** Ids of the companies, which are the names of their folders. */
  companies: string[];
}
