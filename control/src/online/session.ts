import { run } from '@zarvo/service/database';
import type { HttpRequest } from '@zarvo/service/http-message';
import { Refusal } from '@zarvo/service/refusal';
import { findSignIn, type SignIn, TOKEN_LIFE_MS } from '../accounts/tokens';
import type { Control } from '../control';

const COOKIE = 'zarvo_online';

/** The reader's sign-in, which his browser holds in a cookie that no script can read. */
export function requireSession(control: Control, request: HttpRequest): SignIn {
  const signIn = findSession(control, request);
  if (!signIn) throw new Refusal(401, 'Sign in again.');
  return signIn;
}

export function findSession(control: Control, { headers }: HttpRequest): SignIn | null {
  const token = new RegExp(`(?:^|;\\s*)${COOKIE}=([^;\\s]{1,2000})`).exec(headers.cookie ?? '')?.[1];
  return token ? findSignIn(control, token) : null;
}

/**
 * Writes the session's cookie. Browsers send it when a link leads here from elsewhere, but with no other request of a
 * foreign page.
 */
export function sessionCookie(origin: string, token: string): string {
  const life = token ? TOKEN_LIFE_MS / 1000 : 0;
  const secure = origin.startsWith('https:') ? '; Secure' : '';
  return `${COOKIE}=${token}; Path=/; Max-Age=${life}; HttpOnly; SameSite=Lax${secure}`;
}

/** Ends the session at the server, too: a cookie that somebody has copied opens nothing any more. */
export function endSession(control: Control, signIn: SignIn): void {
  run(control.database, 'DELETE FROM tokens WHERE sign_in = ?', signIn.id);
}
