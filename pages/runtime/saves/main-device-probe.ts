import { pause } from '@zarvo/values/pause';
import { apiBase } from '../books/api-base';
import { apiErrorFrom } from '../books/api-error';
import { announceDataChanged } from '../books/data-changes';
import { deviceFor } from '../books/write-headers';
import { activeSession } from '../session/active-session';

/** What the control service knows of one request to the main device. */
export interface LiveRequestState {
  /** "done", "unknown" (it never came), "waiting" or "working"; anything else counts as no answer. */
  state: string;
  status?: number;
  /** The body of the books' answer, in Base64. */
  body?: string;
  content_type?: string;
  /** The earlier request that has done the same: the books have only answered it again. */
  repeat_of?: string;
}

/** "old": the control service can't tell; null: it gave no answer. */
export type LiveRequestAnswer = LiveRequestState | 'old' | null;

/** Nobody can be reached from this computer, or no answer comes back from the main device. */
export type Silence = 'no line' | 'no answer';

/** The control service says itself why nothing can be saved. */
export interface Explained {
  refusal: string;
}

/** How the guards of saves see the world. */
export interface MainDeviceProbe {
  /** Whether this device edits the books through the main device. */
  remote(): boolean;
  /** Milliseconds until the main device answers. */
  ping(): Promise<number | Silence | Explained>;
  check(requestId: string): Promise<LiveRequestAnswer>;
  /** This device's id, or the empty text. */
  device(): Promise<string>;
  /** Tells the page that a save that was thought lost has changed the books. */
  changed(): void;
  wait(ms: number): Promise<void>;
}

const ANSWER_WITHIN_MS = 5_000;
/** A main device that takes longer isn't sent anything. */
export const SLOWEST_MS = 3_000;
const LIVE_PATH = /^(.*\/api\/control\/stores\/[^/]+)\/live\/([^/?#]+)\/?$/;

export const mainDeviceProbe: MainDeviceProbe = {
  remote: () => activeSession()?.mode === 'connected_primary',

  async ping() {
    const first = await pingOnce();
    // One answer may take long on any line. Whoever saves hears of it only where the next one does, too.
    return typeof first === 'number' && first > SLOWEST_MS ? pingOnce() : first;
  },

  async check(requestId) {
    const live = LIVE_PATH.exec(apiBase());
    if (!live) return 'old';
    const [, store, ledger] = live;
    const response = await ask(`${store}/live-requests/${ledger}/${encodeURIComponent(requestId)}`);
    if (!(response instanceof Response)) return null;
    const isMissing = response.status === 404 || response.status === 405;
    if (isMissing && response.headers.get('Content-Type')?.includes('json')) return 'old';
    return response.ok ? response.json().catch(() => null) : null;
  },

  async device() {
    const session = activeSession();
    const device = session && (await deviceFor(session.storeId));
    return device?.id ?? '';
  },

  changed: announceDataChanged,

  wait: pause,
};

async function pingOnce(): Promise<number | Silence | Explained> {
  const sentAt = performance.now();
  const response = await ask(`${apiBase()}/api/zarvo/version`);
  const ms = performance.now() - sentAt;
  if (!(response instanceof Response)) return response;
  if (!response.ok) {
    const { unexplained, message } = await apiErrorFrom(response);
    return unexplained ? 'no answer' : { refusal: message };
  }
  void response.body?.cancel();
  return ms;
}

/**
 * Asks the service without a word about caches, since it keeps its answers out of all of them. With one, the browser
 * would ask it for leave before each request, and a save would wait for one more way there and back.
 */
function ask(address: string): Promise<Response | Silence> {
  return fetch(address, {
    headers: activeSession()?.headers ?? {},
    signal: AbortSignal.timeout(ANSWER_WITHIN_MS),
  }).catch(error => (error instanceof TypeError ? 'no line' : 'no answer'));
}
