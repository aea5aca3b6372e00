import type { DatedTables } from '@zarvo/native-contract/dated-tables';
import { Refusal } from './refusal';

/** Of one year, whose windows and computers are few. */
const MOST_WAITING = 200;

/** Which tables of a year's books have changed when, for those who wait to hear of it. */
export class ChangeLog {
  #at: number;
  readonly #changedAt = new Map<string, number>();
  readonly #waiting = new Set<() => void>();
  #books: string;
  /** The change since when they are these books. */
  #replacedAt: number;

  constructor({ at = 0, books = '' } = {}) {
    this.#at = at;
    this.#books = books;
    this.#replacedAt = at;
  }

  /** The last change. */
  get at(): number {
    return this.#at;
  }

  /** Names the books that all this is about; empty while nobody has said it. */
  get books(): string {
    return this.#books;
  }

  get isAwaited(): boolean {
    return this.#waiting.size > 0;
  }

  add({ at, tables, books = this.#books }: DatedTables): void {
    // Another main device counts by its own clock, which may be slower.
    if (at < this.#at) {
      this.#changedAt.clear();
      this.#replacedAt = 0;
    }
    this.#at = at;
    if (books !== this.#books) this.#replacedAt = at;
    this.#books = books;
    for (const table of tables) this.#changedAt.set(table, at);
    for (const look of [...this.#waiting]) look();
  }

  /** What has changed after that change; null when nothing does for so long. */
  async next(since: number, waitMs: number, hungUp?: AbortSignal): Promise<DatedTables | null> {
    const known = this.#since(since);
    if (known) return known;
    if (this.#waiting.size >= MOST_WAITING) {
      throw new Refusal(503, 'Too many wait for changes of these books.');
    }
    return new Promise(resolve => {
      const end = (news: DatedTables | null) => {
        clearTimeout(timer);
        this.#waiting.delete(look);
        resolve(news);
      };
      const look = () => {
        const news = this.#since(since);
        if (news) end(news);
      };
      const timer = setTimeout(() => end(null), waitMs);
      this.#waiting.add(look);
      hungUp?.addEventListener('abort', () => end(null), { once: true });
    });
  }

  #since(since: number): DatedTables | null {
    const from = since > this.#at ? 0 : since;
    const tables = [...this.#changedAt].flatMap(([table, at]) => (at > from ? [table] : []));
    const isReplaced = this.#books !== '' && this.#replacedAt > from;
    if (!isReplaced && !tables.length) return null;
    return { at: this.#at, tables, ...(isReplaced && { books: this.#books }) };
  }
}
