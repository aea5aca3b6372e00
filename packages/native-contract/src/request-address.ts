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
