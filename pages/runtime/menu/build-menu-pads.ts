import { inKeyOrder, MENU_KEY_ORDER, type MenuEntry, type MenuPad } from './menu-pad';
import { setupAccountsPad, setupStockPad, transactionsPad, utilitiesPad } from './own-pads';
import type { ReportCategory } from './report-catalog';

const LETTERS = [...MENU_KEY_ORDER].filter(key => /[A-Z]/.test(key));

interface MenuSession {
  readOnly?: boolean;
  /** The menu is that of the online edition, which shows a backup. */
  online?: boolean;
  /** The books of sale bills that have an entry of their own. */
  multiKeys?: readonly string[];
}

export function buildMenuPads(
  catalogue: readonly ReportCategory[],
  { readOnly = false, online = false, multiKeys = [] }: MenuSession = {},
): MenuPad[] {
  const reports = (key: string, title: string) => reportPad(catalogue, key, title);
  const pads = [
    transactionsPad(multiKeys),
    setupAccountsPad,
    setupStockPad,
    reports('4', 'Financial Reports'),
    reports('5', 'Stock Reports'),
    reports('6', 'Analytical Reports'),
    reports('7', 'Special Reports'),
    utilitiesPad(online),
    reports('9', 'GST Reports'),
  ];
  return pads
    .map(pad => {
      const entries = readOnly ? pad.entries.flatMap(entryToRead) : pad.entries;
      return { ...pad, entries: inKeyOrder(entries.map(withoutLoneAction)) };
    })
    .filter(pad => pad.entries.length > 0);
}

/**
 * The menu of a category of reports. Reports keep their letters, and those without one take what is free; what is left
 * over shares the last one.
 */
function reportPad(catalogue: readonly ReportCategory[], key: string, title: string): MenuPad {
  const reports = catalogue.find(category => category.title === title)?.reports ?? [];
  const free = LETTERS.filter(letter => !reports.some(report => report.key === letter));
  const keyless = reports.filter(report => !report.key);
  const lettered = keyless.length > free.length ? keyless.slice(0, Math.max(0, free.length - 1)) : keyless;
  const entries = reports.flatMap((report): MenuEntry[] => {
    const letter = report.key ?? free[lettered.indexOf(report)];
    return letter ? [{ ...report, key: letter }] : [];
  });

  const [first, ...others] = keyless.slice(lettered.length);
  const last = free[lettered.length];
  if (first && last) {
    const actions = [first, ...others].map((report, place) => ({
      ...report,
      key: MENU_KEY_ORDER.charAt(place),
    }));
    entries.push({ key: last, title: `More ${title}`, to: first.to, actions });
  }
  return { key, title, sections: [], entries };
}

/** What is left of an entry where the books can't be changed: an entry screen gives way to its list. */
function entryToRead({ actions = [], ...all }: MenuEntry): MenuEntry[] {
  const readable = actions.filter(action => !action.write);
  if (!all.write) return [{ ...all, actions: readable }];
  // These name the entry screen, which Go to would find and not open.
  const { heading: _, also: __, ...entry } = all;
  const [first, ...others] = readable;
  return first ? [{ ...entry, to: first.to, search: first.search, write: false, actions: others }] : [];
}

function withoutLoneAction({ actions = [], ...entry }: MenuEntry): MenuEntry {
  const [only, second] = actions;
  if (!only) return entry;
  if (second) return { ...entry, actions: inKeyOrder(actions) };
  return { ...entry, to: only.to, search: only.search, write: only.write ?? false };
}
