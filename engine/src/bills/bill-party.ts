export interface PartyQuery {
  account: string;
  gstin: string;
  name: string;
}

/** Where the conditions below look for the party as it was billed. */
export const BILLED_PARTY = 'JOIN invoice_party_details billed ON billed.id = bill.party';

/**
 * The bills of a party, as SQL over `bill` and `billed` with the value `@party`: those of its account; without one, of
 * its GSTIN; without both, of its name. None when nothing is known of it.
 */
export function partyCondition(party: PartyQuery): { isParty: string; party: string } {
  const { account, gstin, name } = { ...party, gstin: party.gstin.trim(), name: party.name.trim() };
  if (account) return { isParty: 'bill.party_account = @party', party: account };
  if (gstin) return { isParty: "billed.gstin = upper(@party) AND billed.gstin <> ''", party: gstin };
  return { isParty: "@party <> '' AND billed.name = @party COLLATE NOCASE", party: name };
}
