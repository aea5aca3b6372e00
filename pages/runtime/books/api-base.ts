/**
 * The part of the path that all addresses of a backup begin with. The online edition shows one backup under
 * "/app/<backup id>".
 */
export function onlineBasePath(pathname: string): string {
  return /^\/app\/[^/]+/.exec(pathname)?.[0] ?? '';
}

function startBase(): string {
  if (typeof location === 'undefined') return '';
  const online = onlineBasePath(location.pathname);
  if (online) return online;
  return import.meta.env.DEV ? `http://${location.hostname || 'localhost'}:8080` : '';
}

let base = startBase();

/** What stands before every path of the books: the origin of the open year's engine. */
export function apiBase(): string {
  return base;
}

export function setApiBase(next: string | null): void {
  base = next ?? startBase();
}

/** The whole address of a path, for what the page opens by itself, such as print views. */
export function apiUrl(path: string): string {
  return base + path;
}
