/*
 * Compares the addresses of `REPORTS` with those of the menu in both directions, by path alone, so
 * choices after the question mark don't make another report.
 */
import { expect, test } from 'vitest';
import { buildMenuPads } from '../pages/runtime/menu/build-menu-pads';
import { buildMenuSearchIndex } from '../pages/runtime/menu/menu-search';
import { reportCatalog } from '../pages/runtime/menu/report-catalog';
import { REPORTS } from './all-reports';

const pathOf = (address: string) => address.replace(/\?.*/, '');

test('each report of the menu has its line in all-reports.ts, and each report there is in the menu', () => {
  const opened = new Set(REPORTS.map(({ at }) => pathOf(at)));
  const offered = reportCatalog.flatMap(({ reports }) =>
    reports.flatMap(({ to, actions = [] }) => [to, ...actions.map(action => action.to)]),
  );
  // Comparing the leftovers with an empty list makes a failure print the very paths that lack a
  // line.
  expect(offered.filter(path => !opened.has(path))).toEqual([]);

  const menu = new Set(buildMenuSearchIndex(buildMenuPads(reportCatalog)).map(({ to }) => pathOf(to)));
  expect([...opened].filter(path => !menu.has(path))).toEqual([]);
});
