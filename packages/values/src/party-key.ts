/**
 * Tells which lines of a list are about the same party: those of its account, and without one those of its name. In a
 * list with places, people of one name who live in two of them are two parties.
 */
export function partyKey(account: string, name: string, place?: string): string {
  if (account) return account;
  const named = `name:${capitals(name)}`;
  return place === undefined ? named : `${named}|${capitals(place)}`;
}

/** The same as SQL, over the columns of account, name and place. */
export function partyKeyInSql(account: string, name: string, place?: string): string {
  const named = `'name:' || upper(trim(${name}))`;
  return `coalesce(nullif(${account}, ''), ${place === undefined ? named : `${named} || '|' || upper(trim(${place}))`})`;
}

function capitals(text: string): string {
  return text.trim().toUpperCase();
}
