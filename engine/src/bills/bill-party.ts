export interface PartyQuery {
  account: string;
  gstin: string;
  name: string;
}

/**
 * The bills of a party, as SQL over `bill` with the value `@party`: those of its account; without one, of its GSTIN;
 * without both, of its name. None when nothing is known of it.
 */
export function partyCondition(party: PartyQuery): { isParty: string; party: string } {
  const { account, gstin, name } = { ...party, gstin: party.gstin.trim(), name: party.name.trim() };
  if (account) return { isParty: 'bill.party_account = @party', party: account };
  const details = (condition: string) =>
    `bill.party IN (SELECT id FROM invoice_party_details WHERE ${condition})`;
  if (gstin) return { isParty: details('gstin = upper(@party)'), party: gstin };
  return { isParty: details("@party <> '' AND name = @party COLLATE NOCASE"), party: name };
}
