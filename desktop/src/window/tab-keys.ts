/*
 * Ties key presses to actions on the tabs. One table holds both what a press looks like and what
 * it does; windowKeys hands out the first half, numbered, and followTabKeys takes such a number
 * back from the window's key event and runs the second half. The number is a place in the list
 * filtered for the system, so both functions must be given the same system, or a press would run
 * another key's action.
 */
import type { WindowKey } from '../platform/platform';
import type { DesktopTabs } from './desktop-tabs';

interface TabKey extends Omit<WindowKey, 'id'> {
  system?: 'mac' | 'other';
  reveals?: boolean;
  act(tabs: DesktopTabs): unknown;
}

const step =
  (by: 1 | -1) =>
  (tabs: DesktopTabs): unknown =>
    tabs.cycle(by);

/**
 * What keys do to tabs, all with Ctrl or Command and without Alt. In full screen the strip then shows what has become
 * of the tabs.
 */
const TAB_KEYS: Pick<TabKey, 'key' | 'shift' | 'act'>[] = [
  { key: 't', shift: false, act: tabs => tabs.create() },
  { key: 't', shift: true, act: tabs => tabs.reopen() },
  { key: 'd', shift: true, act: tabs => tabs.duplicate() },
  { key: 'w', act: tabs => tabs.closeActive() },
  { key: 'tab', shift: false, act: step(1) },
  { key: 'tab', shift: true, act: step(-1) },
  { key: 'pagedown', shift: false, act: step(1) },
  { key: 'pagedown', shift: true, act: step(-1) },
  { key: 'pageup', act: step(-1) },
  ...[1, 2, 3, 4, 5, 6, 7, 8].map(number => ({
    key: String(number),
    // Places count from 0: key 1 passes 0 and key 8 passes 7, while key 9 passes -1 rather than 8.
    act: (tabs: DesktopTabs) => tabs.activateAt(number - 1),
  })),
  { key: '9', act: tabs => tabs.activateAt(-1) },
];

const PLAIN = { alt: false, shift: false };

const KEYS: TabKey[] = [
  ...TAB_KEYS.map(key => ({ ...key, command: true, alt: false, reveals: true })),
  { key: 'r', command: true, alt: false, act: tabs => tabs.navigate('reload') },
  { system: 'mac', key: '[', meta: true, ...PLAIN, act: tabs => tabs.navigate('back') },
  { system: 'mac', key: ']', meta: true, ...PLAIN, act: tabs => tabs.navigate('forward') },
  { system: 'other', key: 'f11', command: false, ...PLAIN, act: tabs => tabs.toggleFullScreen() },
  {
    system: 'other',
    key: 'i',
    ctrl: true,
    shift: true,
    alt: false,
    act: tabs => tabs.window.openDeveloperTools(),
  },
  { system: 'other', key: 'arrowleft', alt: true, command: false, act: tabs => tabs.navigate('back') },
  { system: 'other', key: 'arrowright', alt: true, command: false, act: tabs => tabs.navigate('forward') },
];

function keysOf(system: NodeJS.Platform): TabKey[] {
  // Whatever isn't macOS counts as other. A key without a system takes the value of own below, and
  // so stays in both lists.
  const own = system === 'darwin' ? 'mac' : 'other';
  return KEYS.filter(key => (key.system ?? own) === own);
}

/** The presses that the window takes before any page; each is known by its place in the list. */
export function windowKeys(system = process.platform): WindowKey[] {
  // Numbered after the filter: the 18 tab keys take 0 to 17 and reload 18, so 19 is the [ key on
  // macOS but F11 elsewhere.
  return keysOf(system).map(({ act: _, system: __, reveals: ___, ...key }, id) => ({
    ...key,
    id: String(id),
  }));
}

export function followTabKeys(tabs: DesktopTabs, system = process.platform): void {
  const keys = keysOf(system);
  tabs.window.on('key', id => {
    // An id that is no place in the list finds nothing, and the press is ignored.
    const key = keys[Number(id)];
    if (!key) return;
    if (key.reveals) tabs.revealStrip();
    // The async wrapper turns an error that an action throws at once into a rejected promise, like
    // that of an action that fails later.
    tabs.runInBackground(async () => key.act(tabs));
  });
}
