import type { Properties } from '../analytics/events';
import { buildMenuPads } from '../menu/build-menu-pads';
import { menuCodeOf } from '../menu/menu-code';
import { buildMenuSearchIndex, type MenuSearchItem } from '../menu/menu-search';
import { reportCatalog } from '../menu/report-catalog';

/** A screen by the words of the menu; null where it stands in none. */
export interface ScreenName {
  screen: string | null;
  menu_code: string | null;
  menu_pad: string | null;
  route: string;
}

let index: MenuSearchItem[] | null = null;

export function nameScreen(pathname: string, search: Properties, route: string): ScreenName {
  index ??= buildMenuSearchIndex(buildMenuPads(reportCatalog));
  const screen = menuItemForScreen(index, pathname, search)?.title ?? null;
  const code = screen && menuCodeOf(screen);
  return { screen, menu_code: code || null, menu_pad: code ? code.slice(0, 1) : null, route };
}

/** Of several entries that lead to the screen, the one that asks for most of what its address says. */
export function menuItemForScreen(
  items: readonly MenuSearchItem[],
  pathname: string,
  search: Properties,
): MenuSearchItem | null {
  let best: MenuSearchItem | null = null;
  let bestScore = -1;
  for (const item of items) {
    const [path, query = ''] = item.to.split('?');
    if (path !== pathname) continue;
    const pairs = [...new URLSearchParams(query)];
    if (!pairs.every(([name, value]) => textOf(search[name]) === value)) continue;
    const score = pairs.length * 10 + menuCodeOf(item.title).length;
    if (score > bestScore) [best, bestScore] = [item, score];
  }
  return best;
}

function textOf(value: unknown): string {
  return typeof value === 'string' ? value : JSON.stringify(value);
}
