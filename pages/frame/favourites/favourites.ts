import { isCalendarDate } from '@zarvo/values/calendar-date';
import { readJson } from '@zarvo/values/read-json';
import { isRecord } from '@zarvo/values/record';
import { menuCodeOf } from '~/runtime/menu/menu-code';
import type { MenuSearchItem } from '~/runtime/menu/menu-search';

/** One of the user's own shortcuts on Home; its place in the list gives its letter. */
export interface HomeFavourite {
  readonly id: string;
  /** The screen's path with its query. */
  readonly to: string;
  readonly name: string;
  readonly description: string;
  /** The screen's title with its menu code, as it was when the favourite was saved. */
  readonly screen: string;
}

export const FAVOURITE_LETTERS = 'ABCDEFGHIJKLMNOPQRSTUVWXYZ';

const DEFAULTS: readonly HomeFavourite[] = [
  {
    id: 'new-bill',
    to: '/transactions/invoice-outward/new',
    name: 'New Bill',
    description: 'A sale at the counter',
    screen: '1FN G S T Outward (Direct): New Entries',
  },
  {
    id: 'view-bills',
    to: '/transactions/invoices',
    name: 'View Bills',
    description: 'Find, view, change or print a saved bill',
    screen: '1Y All Bills (Find a Bill)',
  },
];

/** The favourites of whoever only reads the books, in a browser or as a copy: nothing can be entered there. */
export const READERS_DEFAULTS: readonly HomeFavourite[] = [
  ['/status', '0 Day Status', 'Cash, bank, sales and what is due'],
  ['/transactions/invoices', '1Y All Bills (Find a Bill)', 'Find, view or print a saved bill'],
  ['/reports/financial-reports/ledger', '4K Ledger', 'Any account, day by day'],
  [
    '/reports/special-reports/customer-outstanding-statement',
    '7B Customer Outstanding',
    'Who owes what, and since when',
  ],
  ['/reports/stock-reports/stock-statement', '5C Stock Statement', 'What came in, went out and is left'],
  ['/reports/financial-reports/trial-balance', '4E Trial Balance', 'All accounts with their balances'],
  ['/reports/gst-reports/gstr-3b', '9A GSTR-3B', 'The tax of a month in one summary'],
].map(([to = '', screen = '', description = '']) => ({
  id: to,
  to,
  name: withoutMenuCode(screen),
  description,
  screen,
}));

export function parseFavourites(text: string | null, defaults = DEFAULTS): readonly HomeFavourite[] {
  // A text that can't be read counts as never stored.
  const stored = readJson(text ?? '');
  if (!Array.isArray(stored)) return defaults;
  return stored.flatMap(readFavourite).slice(0, FAVOURITE_LETTERS.length);
}

function readFavourite(value: unknown): HomeFavourite[] {
  if (!isRecord(value)) return [];
  const { id, to, name, description, screen } = value;
  if (typeof id !== 'string' || typeof to !== 'string' || typeof name !== 'string') return [];
  if (!to.startsWith('/') || name.trim() === '') return [];
  return [
    {
      id,
      to,
      name,
      description: typeof description === 'string' ? description : '',
      screen: typeof screen === 'string' ? screen : name,
    },
  ];
}

type Changes = Omit<HomeFavourite, 'id'>;

/** Changes the favourite with this id, or else the one of this address; a new one goes to the end. */
export function upsertFavourite(
  list: readonly HomeFavourite[],
  id: string | undefined,
  changes: Changes,
): readonly HomeFavourite[] {
  const next = { ...changes, name: changes.name.trim(), description: changes.description.trim() };
  const known = list.find(favourite => favourite.id === id) ?? findFavourite(list, next.to);
  if (known) return list.map(favourite => (favourite === known ? { ...next, id: known.id } : favourite));
  if (list.length >= FAVOURITE_LETTERS.length) return list;
  return [...list, { ...next, id: freshId(list) }];
}

function freshId(list: readonly HomeFavourite[]): string {
  const id = Math.random().toString(36).slice(2, 10);
  return id && !list.some(favourite => favourite.id === id) ? id : freshId(list);
}

export function moveFavourite(
  list: readonly HomeFavourite[],
  id: string,
  step: 1 | -1,
): readonly HomeFavourite[] {
  const from = list.findIndex(favourite => favourite.id === id);
  const moved = list[from];
  const other = list[from + step];
  if (!moved || !other) return list;
  return list.map(favourite => (favourite === moved ? other : favourite === other ? moved : favourite));
}

export function findFavourite(list: readonly HomeFavourite[], to: string): HomeFavourite | undefined {
  const key = addressKey(to);
  return list.find(favourite => addressKey(favourite.to) === key);
}

/**
 * The path without a stroke at its end. Screens that have others below them stand at an address with one, and are
 * linked to without.
 */
function pathOf(to: string): string {
  const [path = ''] = to.split('?');
  return path.replace(/(?!^)\/$/, '');
}

/** A text that is the same for an address whatever the order of its choices. */
function addressKey(to: string): string {
  const path = pathOf(to);
  const [, query = ''] = to.split('?');
  const choices = new URLSearchParams(query);
  choices.sort();
  return choices.size > 0 ? `${path}?${choices}` : path;
}

/** What an address holds of the work on a screen: its entry, the place in a list, and the marked lines. */
const PASSING = ['draft', 'at', 'sel'];

/** The address that a screen is kept under. It lacks dates, too, so that the favourite opens on those of its day. */
export function favouriteAddress(path: string, search: string): string {
  const kept = [...new URLSearchParams(search)].filter(
    ([name, value]) => !PASSING.includes(name) && !isCalendarDate(value.replace(/^"(.*)"$/, '$1')),
  );
  return kept.length > 0 ? `${path}?${new URLSearchParams(kept)}` : path;
}

/** What the menu calls the screen now. Of several entries, the one with the longest code says the most. */
export function favouriteScreenTitle(
  { to, screen }: Pick<HomeFavourite, 'to' | 'screen'>,
  screens: readonly MenuSearchItem[],
): string {
  const key = addressKey(to);
  const codeLength = ({ title }: MenuSearchItem) => menuCodeOf(title).length;
  const [exact] = screens
    .filter(item => addressKey(item.to) === key)
    .sort((a, b) => codeLength(b) - codeLength(a));
  return (exact ?? screens.find(item => item.to === pathOf(to)))?.title ?? screen;
}

export function withoutMenuCode(title: string): string {
  return title.slice(menuCodeOf(title).length).trimStart();
}
