export type QueryValue = string | number | boolean | null | undefined;
export type Query = Record<string, QueryValue>;

/** Adds what has a value; missing, null and empty entries are not sent. */
export function withQuery(address: string, query: Query = {}): string {
  const given = Object.entries(query).flatMap<[string, string]>(([name, value]) =>
    value === null || value === undefined || value === '' ? [] : [[name, String(value)]],
  );
  if (given.length === 0) return address;
  return `${address}${address.includes('?') ? '&' : '?'}${new URLSearchParams(given)}`;
}

/** Puts the parameters into a path such as "/api/zarvo/accounts/:id". */
export function fillPath(path: string, parameters: Record<string, string> = {}): string {
  return path.replace(/:(\w+)/g, (_, name) => encodeURIComponent(parameters[name] ?? ''));
}

/** Whether an address, with or without a query, belongs to a path such as "/api/zarvo/accounts/:id". */
export function isAddressOf(path: string, address: string): boolean {
  const wanted = path.split('/');
  const given = (address.split('?')[0] ?? '').split('/');
  return (
    wanted.length === given.length &&
    wanted.every((part, place) => (part.startsWith(':') ? given[place] !== '' : given[place] === part))
  );
}
