import { RelayRoom } from './relay-room';
import { RELAY_WAITS, type RelayWaits, YearRelay } from './year-relay';

/** The requests under way to the main devices of all stores. */
export class Relay {
  readonly #years = new Map<string, YearRelay>();
  readonly waits: RelayWaits;
  readonly #room = new RelayRoom();
  /** Every main device counts as there from the start on: one that asked just before a restart asks again soon. */
  readonly #startedAt = performance.now();

  constructor(waits: Partial<RelayWaits> = {}) {
    this.waits = { ...RELAY_WAITS, ...waits };
  }

  /** Whether another device has this year open: from then on it waits for what changes there. */
  isOpenElsewhere(store: string, ledger: string): boolean {
    return this.#years.get(`${store}/${ledger}`)?.changes.isAwaited ?? false;
  }

  /** Whether the store's main device has said that it closes, and serves no year again. */
  hasClosed(store: string, ledgers: readonly string[]): boolean {
    const years = ledgers.flatMap(ledger => this.#years.get(`${store}/${ledger}`) ?? []);
    return years.some(({ hasClosed }) => hasClosed) && !years.some(({ isServed }) => isServed);
  }

  /** The relay of one year; the caller has seen to it that there is such a year. */
  year(store: string, ledger: string): YearRelay {
    const key = `${store}/${ledger}`;
    const known = this.#years.get(key) ?? new YearRelay(this.waits, this.#startedAt, this.#room);
    this.#years.set(key, known);
    return known;
  }
}
