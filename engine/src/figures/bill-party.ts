export interface PartyQuery {
  account: string;
  gstin: string;
  name: string;
  /** Of last year's books: the accounts that have become this one since. */
  merged?: readonly string[];
}

/** Where the conditions below look for the party as it was billed. */
export const BILLED_PARTY = 'JOIN invoice_party_details billed ON billed.id = bill.party';

/**
 * The bills of a party, as SQL over `bill` and `billed` with the value `@party`: those of its account; without one, of
 * its GSTIN; without both, of its name. None when nothing is known of it.
 */
export function partyCondition(party: PartyQuery): { isParty: string; party: string } {
  const { account, gstin, name } = { ...party, gstin: party.gstin.trim(), name: party.name.trim() };
  if (account && party.merged?.length) {
    const accounts = JSON.stringify([account, ...party.merged]);
    return { isParty: 'bill.party_account IN (SELECT value FROM json_each(@party))', party: accounts };
  }
  if (account) return { isParty: 'bill.party_account = @party', party: account };
  if (gstin) return { isParty: "billed.gstin = upper(@party) AND billed.gstin <> ''", party: gstin };
  return { isParty: "@party <> '' AND billed.name = @party COLLATE NOCASE", party: name };
}

/**
 * An account's own bills, as SQL after JOIN or FROM and after WHERE: for `isNamedBill` where a line leaves the date out. A
 * number alone would be looked for in all bills.
 */
export const OWN_BILLS = 'invoice_master named INDEXED BY invoices_by_party';
export const isOwnBill = (account: string) => `named.party_account = ${account}`;

/** SQL for what a return or a note says of its own party and of the bill that it names. */
export interface NamingLine {
  type: string;
  account: string;
  gstin: string;
  name: string;
  number: string;
  date: string;
}

/** Lines of returns and notes, as SQL after FROM: `isNamedBill` looks there for what a line says of its bill. */
export const NAMING_LINES = `invoice_master back JOIN invoice_party_details party ON party.id = back.party
  JOIN invoice_items line ON line.invoice = back.id`;

const NAMING_LINE: NamingLine = {
  type: 'back.invoice_type',
  account: 'back.party_account',
  gstin: 'party.gstin',
  name: 'party.name',
  number: 'line.original_invoice_number',
  date: 'line.original_invoice_date',
};

/**
 * Tells which bill a return or a note names, as SQL over `named`: a sale is known by its number and date, whoever has it
 * by now; a supplier's bill, and any bill whose date is left out, by its party, too.
 */
export function isNamedBill({ type, account, gstin, name, number, date } = NAMING_LINE): string {
  const isParty = `(named.party_account = ${account} OR EXISTS (
    SELECT 1 FROM invoice_party_details billed
    WHERE billed.id = named.party AND ${account} IS NULL AND ((billed.gstin = ${gstin} AND billed.gstin <> '')
      OR (billed.name = ${name} COLLATE NOCASE AND ${gstin} = ''))))`;
  // Bills have an index by their type and date, but none by their number. A return is of one type of bills alone.
  return `named.invoice_type IN (iif(${type} = 'PR', 'PIN', 'SIN'), iif(${type} = 'SR', 'SIN', 'PIN'))
    AND named.invoice_date BETWEEN ${date} AND iif(${date} = '', '9', ${date})
    AND ${number} <> '' AND upper(trim(named.invoice_number)) = upper(trim(${number}))
    AND ((named.invoice_type = 'SIN' AND ${date} <> '') OR ${isParty})`;
}
