/*
 * Binds the theme table to a stored choice that tabs share, and gives components a hook that
 * renders again when the choice changes.
 */
import { useSyncExternalStore } from 'react';
import { storedChoice } from './stored-choice';
import { applyTheme, darkSystem, THEME_KEY, THEMES, type ThemeId } from './themes';

export { darkSystem, resolveTheme, THEMES, type ThemeChoice, type ThemeId } from './themes';

const store = storedChoice<ThemeId>({
  key: THEME_KEY,
  choices: THEMES,
  fallback: 'auto',
  apply: applyTheme,
  // Under "auto" the stored id stays the same when the system turns dark, so the theme must be
  // applied again to be resolved anew.
  follow: applyAgain => {
    const system = darkSystem();
    system.addEventListener('change', applyAgain);
    return () => system.removeEventListener('change', applyAgain);
  },
});

export const storedTheme = store.read;
export const setTheme = store.choose;

export function useTheme(): ThemeId {
  return useSyncExternalStore(store.subscribe, storedTheme, () => 'auto' as const);
}
