/** Gives addresses an origin while they are read; nothing is ever asked for there. */
const PLACEHOLDER = 'http://tab.invalid';
const MAX_LENGTH = 8192;
// biome-ignore lint/suspicious/noControlCharactersInRegex: control characters are what no address may hold
const FORBIDDEN = /[\\\u0000-\u001f]/;

/** The address of a tab as it is kept: path, query and fragment of a page of this application. */
export function tabPath(address: unknown): string {
  const path = isPath(address) ? ownPath(address) : null;
  // Dot segments can leave an address that could not be read again.
  if (!isPath(path)) throw new Error('Invalid tab address');
  return path;
}

/** The same page for another tab: a draft belongs to one of them. */
export function duplicatePath(address: string): string {
  const url = new URL(tabPath(address), PLACEHOLDER);
  if (url.searchParams.has('draft')) url.searchParams.delete('draft');
  return pathOf(url);
}

function ownPath(address: string): string | null {
  if (!URL.canParse(address, PLACEHOLDER)) return null;
  const url = new URL(address, PLACEHOLDER);
  const isPage = url.origin === PLACEHOLDER && !url.pathname.startsWith('/api/');
  return isPage && !url.searchParams.has('desktopShell') ? pathOf(url) : null;
}

function pathOf({ pathname, search, hash }: URL): string {
  return pathname + search + hash;
}

function isPath(value: unknown): value is string {
  return (
    typeof value === 'string' &&
    value.length <= MAX_LENGTH &&
    /^\/(?!\/)/.test(value) &&
    !FORBIDDEN.test(value)
  );
}
