import { currentPlatform, type Platform } from './platform';
import { type JobId, jobTable, type KeyBinding } from './shortcut-table';

/** What a keyboard event says about its key; also the initial values of a key press that a button sends. */
export type KeyPress = Readonly<
  Pick<KeyboardEvent, 'key' | 'code' | 'altKey' | 'shiftKey' | 'ctrlKey' | 'metaKey'>
>;

/** A press that reaches its field only later, with the moment at which it was typed. */
export type HeldPress = KeyPress & Pick<KeyboardEvent, 'timeStamp'>;

export const PUNCTUATION: Readonly<Record<string, string>> = {
  BracketLeft: '[',
  BracketRight: ']',
  Slash: '/',
};

export function matchesJob(event: KeyPress, job: JobId, platform: Platform = currentPlatform()): boolean {
  return jobTable[job][platform].some(binding => matchesBinding(event, binding, platform));
}

/** The press that runs a job from a button; null when no single key stands for it. */
export function pressFor(job: JobId, platform: Platform = currentPlatform()): KeyPress | null {
  const binding = jobTable[job][platform][0];
  if (!binding || binding.shows || binding.codes) return null;
  const mac = platform === 'mac';
  return {
    key: binding.code ? keyOfCode(binding.code) : (binding.key ?? ''),
    code: binding.code ?? codeOfKey(binding.key ?? ''),
    altKey: Boolean(binding.alt),
    shiftKey: Boolean(binding.shift),
    ctrlKey: Boolean(mac ? binding.ctrl : binding.mod || binding.ctrl),
    metaKey: mac && Boolean(binding.mod),
  };
}

export function letterPress(character: string): KeyPress | null {
  if (!/^[a-z0-9]$/i.test(character)) return null;
  const code = /\d/.test(character) ? `Digit${character}` : codeOfKey(character);
  return {
    key: character.toLowerCase(),
    code,
    altKey: false,
    shiftKey: false,
    ctrlKey: false,
    metaKey: false,
  };
}

function matchesBinding(event: KeyPress, binding: KeyBinding, platform: Platform): boolean {
  if (binding.shows) return false;
  const mac = platform === 'mac';
  const primary = mac ? event.metaKey : event.ctrlKey;
  const other = mac ? event.ctrlKey : event.metaKey;
  if (primary !== Boolean(binding.mod || (!mac && binding.ctrl))) return false;
  if (other !== (mac && Boolean(binding.ctrl))) return false;
  if (event.altKey !== Boolean(binding.alt) || event.shiftKey !== Boolean(binding.shift)) return false;
  if (binding.codes) return binding.codes.includes(event.code);
  return binding.code ? event.code === binding.code : event.key === binding.key;
}

function keyOfCode(code: string): string {
  const character = /^(?:Key|Digit)(.)$/.exec(code)?.[1];
  return character?.toLowerCase() ?? PUNCTUATION[code] ?? code;
}

function codeOfKey(key: string): string {
  return /^[a-z]$/i.test(key) ? `Key${key.toUpperCase()}` : key;
}
