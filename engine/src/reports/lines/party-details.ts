/*
 * Reads the accounts in one query and gives their names, areas and contacts by account id.
 * `partyDetails` goes through `keptFigure`, and `readParties` does the reading when it is called
 * for. Bills without an account find nothing here, so callers need a fallback of their own.
 */
import { type BooksDatabase, value } from '@zarvo/service/database';
import { areaLabel } from '@zarvo/values/area-label';
import { keptFigure } from '../../figures/kept-figures';

export interface PartyDetails {
  name: string;
  legal_name: string;
  area: string;
  /** In capitals. */
  city: string;
  representative: string;
  /** The name of the account's type. */
  type: string;
  phone: string;
  trade_name: string;
}

/**
 * The order has to be that of `json_array` in the query, as the values are told apart by their
 * position alone.
 */
type StoredParty = [
  id: string,
  name: string,
  area: string,
  city: string,
  representative: string,
  phone: string,
  trade_name: string,
  type: string,
  legal_name: string,
];

/** What reports say of the parties that have an account, by its id. */
export function partyDetails(database: BooksDatabase): ReadonlyMap<string, Readonly<PartyDetails>> {
  return keptFigure(database, 'party details', () => readParties(database));
}

/**
 * The join leaves out an account whose type has no record.
 */
function readParties(database: BooksDatabase): Map<string, PartyDetails> {
  // One text: 10,000 records would take several times as long.
  const text = value<string>(
    database,
    `SELECT json_group_array(json_array(accounts_master.id, display_name, area, city, representative, phone, trade_name,
       account_types.name, legal_name))
     FROM accounts_master JOIN account_types ON account_types.id = account_type`,
  );
  const found: StoredParty[] = JSON.parse(text ?? '[]');
  // The label is made from the area and city as stored; only `city` itself is trimmed and put in
  // capitals.
  return new Map(
    found.map(([id, name, area, city, representative, phone, trade_name, type, legal_name]) => [
      id,
      {
        name,
        legal_name,
        area: areaLabel({ area, city }),
        city: city.trim().toUpperCase(),
        representative,
        phone,
        trade_name,
        type,
      },
    ]),
  );
}
