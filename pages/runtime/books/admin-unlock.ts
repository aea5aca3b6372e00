import { ChangeListeners } from '../change-listeners';

/** The one unlock that a page holds after the admin PIN was given; the engine alone lets it expire. */
interface AdminUnlock {
  /** The API base of the books that it unlocks. */
  base: string;
  token: string;
  idleSeconds: number;
  idleUntil: number;
}

/** Answers the unlock's token, or null when the user cancels. */
type AdminPinPrompt = () => Promise<string | null>;

const listeners = new ChangeListeners();
let unlock: AdminUnlock | null = null;
let prompt: AdminPinPrompt | null = null;
let asking: Promise<string | null> | null = null;

export function adminUnlockFor(base: string): AdminUnlock | null {
  return unlock?.base === base ? unlock : null;
}

export function adminUnlockToken(base: string): string {
  return adminUnlockFor(base)?.token ?? '';
}

export function setAdminUnlock(base: string, token: string, idleSeconds: number): void {
  replace({ base, token, idleSeconds, idleUntil: Date.now() + idleSeconds * 1000 });
}

/** Begins the idle time anew after each use of the unlock. */
export function renewAdminUnlock(base: string, token: string): void {
  const held = adminUnlockFor(base);
  if (held) extendAdminUnlock(base, token, held.idleSeconds);
}

export function extendAdminUnlock(base: string, token: string, seconds: number): void {
  const held = adminUnlockFor(base);
  if (held?.token === token) replace({ ...held, idleUntil: Date.now() + seconds * 1000 });
}

/** Drops the unlock; with a token, only while it is still the one with that. */
export function clearAdminUnlock(token?: string): void {
  if (unlock && (token === undefined || unlock.token === token)) replace(null);
}

export const onAdminUnlockChange = listeners.subscribe;

export function registerAdminPinPrompt(next: AdminPinPrompt): () => void {
  prompt = next;
  return () => {
    if (prompt === next) prompt = null;
  };
}

/** Asks for the admin PIN. Every request that meets the lock while the dialog is open waits for the same answer. */
export function askAdminPin(): Promise<string | null> {
  if (!prompt) return Promise.resolve(null);
  asking ??= prompt()
    .catch(() => null)
    .finally(() => {
      asking = null;
    });
  return asking;
}

function replace(next: AdminUnlock | null): void {
  unlock = next;
  listeners.tell();
}
