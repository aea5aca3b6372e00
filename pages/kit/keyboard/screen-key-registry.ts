import { useSyncExternalStore } from 'react';
import { ChangeListeners } from '~/runtime/change-listeners';
import type { JobId } from '~/runtime/keyboard/shortcut-table';
import type { FocusRule } from './focus-rules';

interface ScreenKey {
  readonly label?: string | undefined;
  readonly when?: FocusRule | undefined;
  /** True where a screen runs the job; otherwise a legend only shows it. */
  readonly bound?: boolean;
  readonly enabled?: boolean;
}

/** A key that a screen has: a job of the shortcut table, or a single letter that the screen handles itself. */
export type ScreenKeyItem = ScreenKey &
  ({ readonly job: JobId; readonly letter?: never } | { readonly letter: string; readonly job?: never });

const registrations = new Set<readonly ScreenKeyItem[]>();
const listeners = new ChangeListeners();
let merged: readonly ScreenKeyItem[] = [];

export function screenKeyId(item: ScreenKeyItem): string {
  return item.job ?? `letter:${item.letter}`;
}

export function registerScreenKeys(items: readonly ScreenKeyItem[]): () => void {
  // Each registration is a list of its own: two screens may register the same one.
  const registration = [...items];
  registrations.add(registration);
  announce();
  return () => {
    registrations.delete(registration);
    announce();
  };
}

/** The keys of everything that is shown, each once. */
export function useScreenKeyList(): readonly ScreenKeyItem[] {
  return useSyncExternalStore(listeners.subscribe, screenKeyList, screenKeyList);
}

export function screenKeyList(): readonly ScreenKeyItem[] {
  return merged;
}

export function mergeScreenKeys(items: Iterable<ScreenKeyItem>): ScreenKeyItem[] {
  const byId = new Map<string, ScreenKeyItem>();
  for (const item of items) {
    const id = screenKeyId(item);
    const known = byId.get(id);
    if (!known) byId.set(id, item);
    else if (item.bound) byId.set(id, mergeBound(known, item));
  }
  return [...byId.values()];
}

/** Whether two lists would show the same; rules aren't compared, most screens write them anew each time. */
export function sameScreenKeys(a: readonly ScreenKeyItem[], b: readonly ScreenKeyItem[]): boolean {
  return (
    a.length === b.length &&
    a.every((item, index) => {
      const other = b[index];
      if (!other || screenKeyId(item) !== screenKeyId(other)) return false;
      return item.label === other.label && item.enabled === other.enabled;
    })
  );
}

function mergeBound(known: ScreenKeyItem, item: ScreenKeyItem): ScreenKeyItem {
  return {
    ...known,
    label: known.label ?? item.label,
    when: known.when ?? item.when,
    bound: true,
    enabled: Boolean(known.bound && known.enabled !== false) || item.enabled !== false,
  };
}

function announce(): void {
  merged = mergeScreenKeys([...registrations].flat());
  listeners.tell();
}
