/*
 * Holds the shortcut table to what users see, what screen readers get and which jobs a press sets
 * off, on both platforms. The platform is passed in each time, so the results don't depend on the
 * machine that runs them. The expected texts and job lists follow the order of the table, so
 * reordering bindings or jobs changes them.
 */
import { expect, test } from 'vitest';
import { type KeyPress, letterPress, matchesJob, pressFor } from './key-press';
import { ariaKeyShortcuts, keyTexts } from './key-text';
import { type Platform, platformOf } from './platform';
import { type JobId, jobIds, shortLabel } from './shortcut-table';

/**
 * No held keys. It is spread before a row's own values, so a row names only the keys that are
 * down.
 */
const UP = { altKey: false, shiftKey: false, ctrlKey: false, metaKey: false };

test.each<[JobId, string, string]>([
  ['save', 'F3 · Ctrl+S · Ctrl+Enter', 'F3 · ⌘S · ⌘↩'],
  ['fullScreen', 'Alt+Enter', '⌥↩'],
  ['nextTab', 'Ctrl+Tab · Ctrl+PageDown', '⌃Tab · ⌘PageDown'],
  ['previousTab', 'Ctrl+Shift+Tab · Ctrl+PageUp', '⌃⇧Tab · ⌘PageUp'],
  ['goToTab', 'Ctrl+1–8 · Ctrl+9', '⌘1–8 · ⌘9'],
  ['delete', 'Ctrl+Delete', '⌘⌫'],
  ['moveRow', 'Alt+↑↓', '⌥↑↓'],
  ['navBack', 'Alt+←', '⌘['],
  ['help', 'F1', 'F1 · ⌘/'],
  ['goTo', 'Alt+Shift+M', '⌥⇧M'],
])('%s shows as %s and on a Mac as %s', (job, windows, mac) => {
  expect(keyTexts(job, 'windows').join(' · ')).toBe(windows);
  expect(keyTexts(job, 'mac').join(' · ')).toBe(mac);
});

// Keys that are only shown drop out here: `goToTab` shows "Ctrl+1–8 · Ctrl+9" but yields just
// "Control+9".
test.each<[JobId, Platform, string]>([
  ['save', 'windows', 'F3 Control+S Control+Enter'],
  ['help', 'mac', 'F1 Meta+/'],
  ['moveRow', 'windows', 'Alt+ArrowUp'],
  ['goToTab', 'windows', 'Control+9'],
  ['nextTab', 'mac', 'Control+Tab Meta+PageDown'],
])('screen readers hear of %s on %s: %s', (job, platform, text) => {
  expect(ariaKeyShortcuts(job, platform)).toBe(text);
});

/**
 * Gives all jobs that a press matches, not just the one that would run, so keys shared between
 * jobs become visible.
 */
function jobsOf(platform: Platform, press: Partial<KeyPress>): JobId[] {
  return jobIds.filter(job => matchesJob({ key: '', code: '', ...UP, ...press }, job, platform));
}

// Held keys must match exactly, which is why an extra Windows key or Shift leaves the list empty.
// The "µ" row matches by its physical `KeyM`, whatever character the layout gives. Escape gives
// two jobs, since both are bound to it.
test.each<[string, Platform, Partial<KeyPress>, JobId[]]>([
  ['Command+S', 'mac', { key: 's', code: 'KeyS', metaKey: true }, ['save']],
  ['Control+S', 'mac', { key: 's', code: 'KeyS', ctrlKey: true }, []],
  ['Ctrl+S', 'windows', { key: 's', code: 'KeyS', ctrlKey: true }, ['save']],
  ['Ctrl+Windows+S', 'windows', { key: 's', code: 'KeyS', ctrlKey: true, metaKey: true }, []],
  ['Shift+F3', 'windows', { key: 'F3', code: 'F3', shiftKey: true }, []],
  ['Shift+F7', 'windows', { key: 'F7', code: 'F7', shiftKey: true }, ['drafts']],
  ['Control+Tab', 'mac', { key: 'Tab', code: 'Tab', ctrlKey: true }, ['nextTab']],
  ['Command+Tab', 'mac', { key: 'Tab', code: 'Tab', metaKey: true }, []],
  [
    'Alt+Shift+M on another layout',
    'windows',
    { key: 'µ', code: 'KeyM', altKey: true, shiftKey: true },
    ['goTo'],
  ],
  ['Alt+1', 'windows', { key: '1', code: 'Digit1', altKey: true }, []],
  ['Escape', 'windows', { key: 'Escape', code: 'Escape' }, ['back', 'stopEdit']],
  ['Alt+Down', 'windows', { key: 'ArrowDown', code: 'ArrowDown', altKey: true }, ['moveRow']],
])('%s on %s does its job', (_, platform, press, jobs) => {
  expect(jobsOf(platform, press)).toEqual(jobs);
});

test('a button presses the first key of its job, and that key does the job', () => {
  for (const platform of ['windows', 'mac'] as const) {
    // Collects jobs that a button can't send: those whose first binding is only shown or covers
    // several keys. `goToTab` is among them although its second binding, `Digit9`, could be
    // pressed, because only the first is considered.
    const silent = jobIds.filter(job => {
      const press = pressFor(job, platform);
      return !press || !matchesJob(press, job, platform);
    });
    expect(silent).toEqual(['menu', 'goToTab', 'move', 'jump', 'moveRow']);
  }
  expect(pressFor('addNew', 'windows')).toEqual({ ...UP, key: 'n', code: 'KeyN', altKey: true });
});

test('letters, labels and platforms', () => {
  expect(letterPress('/')).toBeNull();
  expect(letterPress('7')).toEqual({ ...UP, key: '7', code: 'Digit7' });
  // A capital is sent as the lower-case key with Shift up.
  expect(letterPress('Q')).toEqual({ ...UP, key: 'q', code: 'KeyQ' });
  expect([shortLabel('addNew'), shortLabel('save')]).toEqual(['New', 'Save']);
  expect(['MacIntel', 'Linux x86_64', ''].map(platformOf)).toEqual(['mac', 'windows', 'windows']);
});
