/*
 * Turns the bindings of the shortcut table into text, in one form for the eye and one for
 * `aria-keyshortcuts`. Both put the held keys before the key's name and strip `Key` or `Digit`
 * from a physical code. They part over keys that are only shown: the visible text includes them,
 * the other leaves them out.
 */
import { PUNCTUATION } from './key-press';
import { currentPlatform, type Platform } from './platform';
import { type JobId, jobTable, type KeyBinding } from './shortcut-table';

const SYMBOLS: Readonly<Record<string, string>> = {
  ...PUNCTUATION,
  ArrowUp: '↑',
  ArrowDown: '↓',
  ArrowLeft: '←',
  ArrowRight: '→',
  Escape: 'Esc',
};

const MAC_SYMBOLS: Readonly<Record<string, string>> = { ...SYMBOLS, Backspace: '⌫', Delete: '⌦' };

/** The text of a job's first key: what legends, hints and titles show. */
export function keyText(job: JobId, platform: Platform = currentPlatform()): string {
  return keyTexts(job, platform)[0] ?? '';
}

export function keyTexts(job: JobId, platform: Platform = currentPlatform()): string[] {
  return jobTable[job][platform].map(binding => bindingText(binding, platform));
}

export function bindingText(binding: KeyBinding, platform: Platform = currentPlatform()): string {
  const { mod, ctrl, alt, shift } = binding;
  // Off the Mac `mod` and `ctrl` are the same key, so they share one entry and "Ctrl+" can't
  // appear twice.
  const held =
    platform === 'mac'
      ? [ctrl && '⌃', alt && '⌥', shift && '⇧', mod && '⌘']
      : [(mod || ctrl) && 'Ctrl+', alt && 'Alt+', shift && 'Shift+'];
  return held.filter(Boolean).join('') + keyName(binding, platform);
}

/** The value of a control's `aria-keyshortcuts`. */
export function ariaKeyShortcuts(job: JobId, platform: Platform = currentPlatform()): string {
  return jobTable[job][platform]
    .filter(binding => !binding.shows)
    .map(binding => ariaText(binding, platform))
    .join(' ');
}

function keyName(binding: KeyBinding, platform: Platform): string {
  const symbols = platform === 'mac' ? MAC_SYMBOLS : SYMBOLS;
  if (binding.shows) return binding.shows;
  // Several keys run together without a separator: `ArrowUp` and `ArrowDown` become "↑↓".
  if (binding.codes) return binding.codes.map(code => symbols[code] ?? code).join('');
  const name = withoutCodePrefix(binding.code ?? binding.key ?? '');
  const { mod, ctrl, alt, shift } = binding;
  // On a Mac, Enter is a sign only next to held keys, as in "⌘↩"; alone it stays "Enter".
  if (name === 'Enter' && platform === 'mac' && (mod || ctrl || alt || shift)) return '↩';
  return symbols[name] ?? (name.length === 1 ? name.toUpperCase() : name);
}

function ariaText({ codes, code, key, mod, ctrl, alt, shift }: KeyBinding, platform: Platform): string {
  // Of several codes only the first is named, so `moveRow` reads "Alt+ArrowUp".
  const name = withoutCodePrefix(codes?.[0] ?? code ?? key ?? '');
  return [
    mod && (platform === 'mac' ? 'Meta' : 'Control'),
    ctrl && (platform === 'mac' || !mod) && 'Control',
    alt && 'Alt',
    shift && 'Shift',
    PUNCTUATION[name] ?? name,
  ]
    .filter(Boolean)
    .join('+');
}

function withoutCodePrefix(name: string): string {
  // The lookahead needs a character after the prefix: `Digit9` becomes "9", while a bare `Key`
  // stays whole.
  return name.replace(/^(?:Key|Digit)(?=.)/, '');
}
