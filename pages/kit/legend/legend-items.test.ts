import { expect, test } from 'vitest';
import type { FocusContext } from '../keyboard/focus-context';
import type { ScreenKeyItem } from '../keyboard/screen-key-registry';
import { applyingItems, fitLegend, type LegendKey, legendItems, wayBack } from './legend-items';

const PAGE: FocusContext = {
  element: null,
  field: false,
  list: false,
  popup: false,
  editing: false,
  text: false,
  picker: false,
  deletable: false,
  lists: 0,
  inFilters: false,
  rows: null,
  loading: false,
};

function shown(keys: LegendKey[], registry: ScreenKeyItem[], context: Partial<FocusContext>): string[] {
  return applyingItems(legendItems(keys, registry, 'windows'), { ...PAGE, ...context }).map(
    item => `${item.keys} ${item.label}`,
  );
}

const screen: ScreenKeyItem[] = [
  { job: 'save', bound: true, enabled: true },
  { job: 'print', bound: true, enabled: true, label: 'Print the bill' },
  { job: 'new', bound: true, enabled: false },
  { job: 'back', bound: true, enabled: true },
];

test('a legend lists its own keys first, leaving a field last, and nothing that is switched off', () => {
  const keys: LegendKey[] = ['back', ['view', 'Totals'], { letter: '/', label: 'Party' }, 'new'];
  // No screen runs "view", so the legend shows it only in a list.
  expect(shown(keys, screen, {})).toEqual(['/ Party', 'F3 Save', 'F10 Print the bill', 'Esc Leave field']);
  expect(shown(keys, screen, { list: true })[0]).toBe('F5 Totals');
  expect(shown(keys, screen, { list: true }).at(-1)).toBe('Esc Leave list');
});

test('a popup leaves only the keys that go on, and a loading list those that need no rows', () => {
  const keys: LegendKey[] = ['next', 'save'];
  expect(shown(keys, screen, { field: true, popup: true })).toEqual(['Enter Next']);
  expect(shown([], screen, { loading: true, editing: true })).toEqual(['F3 Save']);
});

test('a form that Escape has left says how to get back into it', () => {
  const way = (...keys: LegendKey[]) =>
    applyingItems(wayBack(legendItems(keys, [], 'windows'), 'windows'), PAGE).map(({ keys }) => keys);
  expect(way('next', 'save')).toEqual(['Ctrl+↑']);
  expect(way('next', 'focusFilters')).toEqual([]);
  expect(way('move', 'open')).toEqual([]);
});

test('two screens with one job: enabled where either is, under the name that came first', () => {
  const both: ScreenKeyItem[] = [
    { job: 'save', bound: true, enabled: false, label: 'Save all' },
    { job: 'save', bound: true, enabled: true, label: 'Save it' },
  ];
  expect(shown([], both, {})).toEqual(['F3 Save all']);
});

const widths = (...items: [string, number, number][]) =>
  items.map(([id, priority, width]) => ({ id, priority, width }));

test.each([
  ['everything that fits', 130, 0, ['next', 'save', 'print']],
  ['the most important', 95, 0, ['save', 'print']],
  ['and keeps room for "More keys"', 95, 40, ['save']],
  ['nothing after the first that does not fit', 45, 0, ['save']],
])('a narrow strip takes %s', (_, strip, reserve, ids) => {
  const candidates = widths(['next', 17, 30], ['save', 0, 40], ['print', 1, 40]);
  expect([...fitLegend(candidates, 10, strip, reserve)].sort()).toEqual([...ids].sort());
});
