interface Entry {
  url: string;
  state: unknown;
}

interface TabHistory {
  entries: Entry[];
  index: number;
}

const STORAGE_KEY = 'zarvo.history';
const MOST_ENTRIES = 50;

/**
 * Frames of one window share its history: Back in one tab would move another. So each tab keeps a list of its own,
 * also over a reload, and only ever replaces its single entry in the shared one.
 */
export function separateHistory(): void {
  const replace = history.replaceState.bind(history);
  const list = savedHistory();

  const save = (): void => sessionStorage.setItem(STORAGE_KEY, JSON.stringify(list));
  const current = (): Entry => ({ url: location.href, state: history.state });
  const add = (): void => {
    list.entries.splice(list.index + 1, Number.POSITIVE_INFINITY, current());
    list.entries.splice(0, list.entries.length - MOST_ENTRIES);
    list.index = list.entries.length - 1;
    save();
  };
  const move = (step: number): void => {
    const entry = list.entries[list.index + step];
    if (!entry) return;
    const from = location.href;
    list.index += step;
    save();
    replace(entry.state, '', entry.url);
    window.dispatchEvent(new PopStateEvent('popstate', { state: history.state }));
    if (differOnlyInFragment(from, entry.url)) {
      window.dispatchEvent(new HashChangeEvent('hashchange', { oldURL: from, newURL: entry.url }));
    }
  };
  const go = (step = 0): void => {
    // Like the browser's own, it moves only after the running script has ended.
    if (step) setTimeout(() => move(step));
    else location.reload();
  };

  const reloaded = list.entries[list.index];
  if (reloaded?.url === location.href) replace(reloaded.state, '');
  else add();

  Object.defineProperties(history, {
    length: { get: () => list.entries.length },
    go: { value: go, writable: true },
    back: { value: () => go(-1), writable: true },
    forward: { value: () => go(1), writable: true },
    pushState: {
      value: (state: unknown, unused: string, url?: string | URL | null) => {
        replace(state, unused, url);
        add();
      },
      writable: true,
    },
    replaceState: {
      value: (state: unknown, unused: string, url?: string | URL | null) => {
        replace(state, unused, url);
        list.entries[list.index] = current();
        save();
      },
      writable: true,
    },
  });

  // A link to a fragment of the same page goes past all of the above.
  window.addEventListener('hashchange', () => {
    if (location.href !== list.entries[list.index]?.url) add();
  });
}

function savedHistory(): TabHistory {
  const saved = sessionStorage.getItem(STORAGE_KEY);
  return saved ? JSON.parse(saved) : { entries: [], index: -1 };
}

function differOnlyInFragment(from: string, to: string): boolean {
  return from !== to && from.split('#')[0] === to.split('#')[0];
}
