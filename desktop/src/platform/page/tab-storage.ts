/** Frames of one window share its session storage; each tab gets the part under its own prefix. */
export function separateSessionStorage(viewId: string): void {
  const shared = window.sessionStorage;
  const prefix = `${viewId}:`;
  const keys = (): string[] =>
    Object.keys(shared)
      .filter(key => key.startsWith(prefix))
      .map(key => key.slice(prefix.length));
  const own: Storage = {
    get length() {
      return keys().length;
    },
    key: index => keys()[index] ?? null,
    getItem: key => shared.getItem(prefix + key),
    setItem: (key, value) => shared.setItem(prefix + key, value),
    removeItem: key => shared.removeItem(prefix + key),
    clear: () => {
      for (const key of keys()) shared.removeItem(prefix + key);
    },
  };
  Object.defineProperty(window, 'sessionStorage', { value: own });
}
