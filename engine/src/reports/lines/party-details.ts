import { type BooksDatabase, rows } from '@zarvo/service/database';
import { areaLabel } from '@zarvo/values/area-label';

export interface PartyDetails {
  name: string;
  area: string;
  representative: string;
}

/** What reports say of the parties that have an account, by its id. */
export function partyDetails(database: BooksDatabase): Map<string, PartyDetails> {
  const found = rows<{ id: string; name: string; area: string; city: string; representative: string }>(
    database,
    'SELECT id, display_name AS name, area, city, representative FROM accounts_master',
  );
  return new Map(
    found.map(({ id, name, representative, ...place }) => [
      id,
      { name, representative, area: areaLabel(place) },
    ]),
  );
}
