import { type BooksDatabase, rows } from '@zarvo/service/database';
import { areaLabel } from '@zarvo/values/area-label';

export interface PartyDetails {
  name: string;
  area: string;
  representative: string;
  /** The name of the account's type. */
  type: string;
  phone: string;
  trade_name: string;
}

type StoredParty = Omit<PartyDetails, 'area'> & { id: string; area: string; city: string };

/** What reports say of the parties that have an account, by its id. */
export function partyDetails(database: BooksDatabase): Map<string, PartyDetails> {
  const found = rows<StoredParty>(
    database,
    `SELECT accounts_master.id, display_name AS name, area, city, representative, phone, trade_name,
       account_types.name AS type
     FROM accounts_master JOIN account_types ON account_types.id = account_type`,
  );
  return new Map(
    found.map(({ id, city, ...party }) => [id, { ...party, area: areaLabel({ ...party, city }) }]),
  );
}
