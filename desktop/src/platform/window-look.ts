import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';

/** Colours and sizes of the window's own page, by their name in its style. */
export type WindowLook = Record<string, string>;

/** The look of the pages in their first theme. */
const FIRST_LOOK: WindowLook = {
  'color-scheme': 'light',
  '--bar-height': '40px',
  '--band': '#234a42',
  '--background': '#fbf9f3',
  '--popover': '#ffffff',
  '--popover-foreground': '#23221d',
  '--card': '#ffffff',
  '--border': '#ddd7c6',
  '--input': '#8d866f',
  '--primary': '#1d5b4f',
  '--primary-foreground': '#ffffff',
  '--ring': '#b35c00',
  '--backdrop': 'rgb(20 24 30 / 35%)',
  '--shadow': '0 0.5rem 1.5rem rgb(20 24 30 / 20%)',
};

const FILE = 'window-look.json';

/** The window begins as it looked last, so that a dark one never shows white first. */
export function readLook(userData: string): WindowLook {
  try {
    const saved = Object(JSON.parse(readFileSync(join(userData, FILE), 'utf8')));
    return Object.fromEntries(
      Object.entries(FIRST_LOOK).map(([name, first]) => [name, isValue(saved[name]) ? saved[name] : first]),
    );
  } catch {
    return FIRST_LOOK;
  }
}

/** Whether a saved value holds nothing that could end the declaration in which it stands. */
function isValue(saved: unknown): boolean {
  return typeof saved === 'string' && /^[\w\s#%.,()/-]+$/.test(saved);
}

export function keepLook(userData: string, look: WindowLook): void {
  try {
    writeFileSync(join(userData, FILE), JSON.stringify(look), { mode: 0o600 });
  } catch {
    // A look that can't be kept is no fault that anybody needs to hear of: the next window begins with the one before.
  }
}

/** Gives the same values of the theme that a page has now. */
export const READ_LOOK = `(() => {
  const style = getComputedStyle(document.documentElement);
  const names = ${JSON.stringify(Object.keys(FIRST_LOOK))};
  return Object.fromEntries(names.map(name => [name, style.getPropertyValue(name).trim()]).filter(([, value]) => value));
})()`;
