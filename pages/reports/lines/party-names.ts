interface NamedParty {
  partyKey: string;
  party: string;
  /** The place of the party's account; one without an account is known by its name alone. */
  accountPlace: string;
}

/** The names of parties by their keys. Parties of one name are told apart by their places. */
export function partyNames(parties: Iterable<NamedParty>): ReadonlyMap<string, string> {
  const names = new Map<string, string>();
  const places = new Map<string, string>();
  const keys = new Map<string, string>();
  const shared = new Set<string>();
  for (const { partyKey, party, accountPlace } of parties) {
    if (names.has(partyKey)) continue;
    names.set(partyKey, party);
    places.set(partyKey, accountPlace);
    const name = party.toUpperCase();
    if (keys.has(name)) shared.add(partyKey).add(keys.get(name) ?? '');
    else keys.set(name, partyKey);
  }
  for (const key of shared) {
    names.set(key, [names.get(key), places.get(key)].filter(Boolean).join(', '));
  }
  return names;
}
