import { pause } from '@zarvo/values/pause';
import { ChangeListeners } from '../change-listeners';
import { tabsBridge } from '../host/bridges';

// The pages of one browser tell each other which drafts they are typing, so that a draft is opened once. These
// claims are no locks: the revision that the books compare decides between two writers.

const CHANNEL = 'zarvo-entry-drafts';
/** The time in which other pages answer a new one. */
const ANSWER_MS = 80;
/** The time in which the page answers that is known to hold a draft. It may be busy. */
const HOLDER_ANSWERS_MS = 800;

export interface DraftHolder {
  /** The desktop's id of the tab, where it is known. */
  tab: string | undefined;
}

type Message =
  | { type: 'hello' | 'bye'; from: string }
  | { type: 'have'; from: string; ids: string[]; tab?: string | undefined };

export class DraftPresence {
  readonly #self = Math.random().toString(36).slice(2);
  readonly #mine = new Map<string, number>();
  readonly #others = new Map<string, DraftHolder & { ids: ReadonlySet<string> }>();
  readonly #listeners = new ChangeListeners();
  readonly #answered: Promise<void>;
  #tab: string | undefined;
  #version = 0;

  /** Without a channel the page works alone and knows no other one. */
  constructor(readonly channel: BroadcastChannel | null) {
    channel?.addEventListener('message', ({ data }: MessageEvent<Message>) => this.#hear(data));
    this.#post({ type: 'hello', from: this.#self });
    this.#answered = channel ? pause(ANSWER_MS) : Promise.resolve();
  }

  ready(): Promise<void> {
    return this.#answered;
  }

  setTab(tab: string | null | undefined): void {
    if (!tab || tab === this.#tab) return;
    this.#tab = tab;
    this.#announce();
  }

  /** Claims a draft for this page, and answers what gives the claim up again. */
  claim(id: string): () => void {
    this.#count(id, 1);
    let held = true;
    return () => {
      if (held) this.#count(id, -1);
      held = false;
    };
  }

  elsewhere(id: string): DraftHolder | null {
    const [, holder] = this.#holderOf(id) ?? [];
    return holder ? { tab: holder.tab } : null;
  }

  /** As `elsewhere`, but asks the page that holds the draft: one that crashed has never said "bye". */
  async holder(id: string): Promise<DraftHolder | null> {
    await this.#answered;
    const found = this.#holderOf(id);
    if (!found) return null;
    const [page, claims] = found;
    const isAlive = () => this.#others.get(page) !== claims;
    this.#post({ type: 'hello', from: this.#self });
    for (let waited = 0; waited < HOLDER_ANSWERS_MS && !isAlive(); waited += ANSWER_MS)
      await pause(ANSWER_MS);
    if (!isAlive()) {
      this.#others.delete(page);
      this.#changed();
    }
    return this.elsewhere(id);
  }

  readonly subscribe = this.#listeners.subscribe;

  readonly snapshot = (): number => this.#version;

  leave(): void {
    this.#post({ type: 'bye', from: this.#self });
  }

  #holderOf(id: string) {
    return [...this.#others].find(([, { ids }]) => ids.has(id));
  }

  #count(id: string, change: number): void {
    const claims = (this.#mine.get(id) ?? 0) + change;
    if (claims > 0) this.#mine.set(id, claims);
    else this.#mine.delete(id);
    this.#announce();
  }

  #announce(): void {
    this.#post({ type: 'have', from: this.#self, ids: [...this.#mine.keys()], tab: this.#tab });
  }

  #hear(message: Message): void {
    if (message.from === this.#self) return;
    if (message.type === 'hello') {
      this.#announce();
      return;
    }
    if (message.type === 'have') {
      this.#others.set(message.from, { ids: new Set(message.ids), tab: message.tab });
    } else if (message.type === 'bye') this.#others.delete(message.from);
    else return;
    this.#changed();
  }

  #changed(): void {
    this.#version += 1;
    this.#listeners.tell();
  }

  #post(message: Message): void {
    try {
      this.channel?.postMessage(message);
    } catch {
      // A page that can't tell others of its drafts still keeps them.
    }
  }
}

let ofThisPage: DraftPresence | null = null;

export function getDraftPresence(): DraftPresence {
  ofThisPage ??= startPresence();
  return ofThisPage;
}

function startPresence(): DraftPresence {
  const channel = typeof BroadcastChannel === 'undefined' ? null : new BroadcastChannel(CHANNEL);
  const presence = new DraftPresence(channel);
  window.addEventListener('pagehide', () => presence.leave());
  tabsBridge()
    ?.getContext()
    .then(
      ({ tabId }) => presence.setTab(tabId),
      () => undefined,
    );
  return presence;
}

/** Brings the tab that holds a draft to the front; false where that can't be done. */
export async function activateDraftTab({ tab }: DraftHolder): Promise<boolean> {
  const tabs = tabsBridge();
  if (!tab || !tabs) return false;
  return tabs.activate(tab).then(
    () => true,
    () => false,
  );
}
