/**
 * Lists the themes and puts one on the document root. A chosen id is first resolved against the
 * system's mode, then written as a class, a data attribute and a colour scheme. Both the early
 * boot and the later store go through the same function, so a page looks alike either way.
 */
export const THEME_KEY = 'zarvo-theme';

/** `dark` is null for the choice that follows the system. */
export const THEMES = [
  { id: 'auto', label: 'Match the system', dark: null },
  { id: 'light', label: 'Ledger paper', dark: false },
  { id: 'dark', label: 'Deep blue', dark: true },
  { id: 'classic-dark', label: 'Classic dark', dark: true },
  { id: 'white', label: 'Plain white', dark: false },
  { id: 'green', label: 'Green ledger', dark: false },
  { id: 'sky', label: 'Sky blue', dark: false },
  { id: 'turquoise', label: 'Turquoise', dark: true },
  { id: 'high-contrast', label: 'High contrast', dark: true },
] as const;

export type ThemeChoice = (typeof THEMES)[number];
export type ThemeId = ThemeChoice['id'];

export function darkSystem(): MediaQueryList {
  return matchMedia('(prefers-color-scheme: dark)');
}

/** "auto" becomes the theme of the system's mode; any other theme is itself. */
export function resolveTheme(id: ThemeId, systemIsDark: boolean): Exclude<ThemeId, 'auto'> {
  if (id !== 'auto') return id;
  return systemIsDark ? 'dark' : 'light';
}

export function applyTheme(id: ThemeId): void {
  const resolved = resolveTheme(id, darkSystem().matches);
  // The resolved id is looked up, not the chosen one: "auto" has null here and would count as
  // light even on a dark system.
  const dark = THEMES.some(theme => theme.id === resolved && theme.dark);
  const root = document.documentElement;
  root.classList.toggle('dark', dark);
  root.classList.toggle('light', !dark);
  root.dataset.theme = resolved;
  // This lets the browser draw its own parts, such as scrollbars and form controls, to match.
  root.style.colorScheme = dark ? 'dark' : 'light';
}
