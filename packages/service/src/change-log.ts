import type { DatedTables } from '@zarvo/native-contract/dated-tables';
import { Refusal } from './refusal';

/** Of one year, whose windows and computers are few. */
const MOST_WAITING = 200;

/** Which tables of a year's books have changed when, for those who wait to hear of it. */
export class ChangeLog {
  #at: number;
  readonly #changedAt = new Map<string, number>();
  readonly #waiting = new Set<() => void>();

  constructor(at = 0) {
    this.#at = at;
  }

  /** The last change. */
  get at(): number {
    return this.#at;
  }

  get isAwaited(): boolean {
    return this.#waiting.size > 0;
  }

  add({ at, tables }: DatedTables): void {
    // Another main device counts by its own clock, which may be slower.
    if (at < this.#at) this.#changedAt.clear();
    this.#at = at;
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
    return tables.length ? { at: this.#at, tables } : null;
  }
}
