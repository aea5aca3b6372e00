import type { WindowKey } from '../platform';

const EDITING_KEYS = new Set([
  ...['a', 'c', 'v', 'x', 'y', 'z', ' ', 'enter', 'backspace', 'delete', 'insert'],
  ...['arrowleft', 'arrowright', 'arrowup', 'arrowdown', 'home', 'end', 'pageup', 'pagedown'],
]);

/** Keys that quit, hide and minimise the application on macOS. */
const APPLICATION_KEYS = new Set(['q', 'h', 'm']);

/** Takes the window's keys before the page sees them, and the browser's own once the page has left them. */
export function watchKeys(keys: readonly WindowKey[], pressed: (id: string) => void): void {
  window.addEventListener(
    'keydown',
    event => {
      if (!event.isTrusted || event.isComposing) return;
      const key = keys.find(candidate => matches(candidate, event));
      if (!key) return;
      event.preventDefault();
      event.stopImmediatePropagation();
      pressed(key.id);
    },
    true,
  );
  const refuseBrowserKey = (event: KeyboardEvent): void => {
    if (isBrowserKey(event)) event.preventDefault();
  };
  window.addEventListener(
    'keydown',
    () => {
      // The listener is added anew for every press: so it comes after the page's own ones, and leaves alone what these
      // have prevented.
      window.removeEventListener('keydown', refuseBrowserKey);
      window.addEventListener('keydown', refuseBrowserKey);
    },
    true,
  );
  window.addEventListener('contextmenu', event => {
    if (!isEditable(event.target)) event.preventDefault();
  });
}

function matches(key: WindowKey, event: KeyboardEvent): boolean {
  const held = [
    [key.command, event.ctrlKey || event.metaKey],
    [key.ctrl, event.ctrlKey],
    [key.meta, event.metaKey],
    [key.shift, event.shiftKey],
    [key.alt, event.altKey],
  ];
  return nameOf(event) === key.key && held.every(([wanted, is]) => (wanted ?? is) === is);
}

/** A Telugu or Hindi keyboard names its own letters. With Ctrl, a key means the Latin letter or digit in its place. */
function nameOf({ key, code, ctrlKey, metaKey }: KeyboardEvent): string {
  const goesByPlace = (ctrlKey || metaKey) && /[^\p{ASCII}]/u.test(key);
  return (goesByPlace ? code.replace(/^(Key|Digit)/, '') : key).toLowerCase();
}

/**
 * Whether a key means the browser, such as those for reload, find, zoom, bookmarks and menus. To its user, this window
 * is no browser.
 */
function isBrowserKey(event: KeyboardEvent): boolean {
  const key = nameOf(event);
  if (/^f\d+$/.test(key)) return !event.altKey;
  // Ctrl and Alt held together type the third character of a key, such as ₹.
  if (event.getModifierState('AltGraph') || (event.ctrlKey && event.altKey)) return false;
  if (event.metaKey && APPLICATION_KEYS.has(key)) return false;
  if (event.ctrlKey || event.metaKey) return !EDITING_KEYS.has(key);
  return event.altKey && /^(arrowleft|arrowright|home|[a-z])$/.test(key);
}

function isEditable(target: EventTarget | null): boolean {
  return target instanceof HTMLElement && (target.isContentEditable || target.matches('input, textarea'));
}
