import type { KeptAnswers } from './kept-answers';

/** What one year's relay holds in memory. */
interface Holder {
  readonly answers: KeptAnswers;
  /** The length of all requests that the main device hasn't got yet. */
  readonly requestCharacters: number;
  /** Gives up the one that waits longest, and answers its length. */
  giveWay(): number;
}

export interface RoomLimits {
  answerCharacters: number;
  requestCharacters: number;
}

const LIMITS: RoomLimits = {
  answerCharacters: 128 * 1024 * 1024,
  requestCharacters: 256 * 1024 * 1024,
};

/**
 * Limits what the relays of all companies hold together: anybody may sign up any number of companies, and the memory of
 * one service is that of all shops.
 */
export class RelayRoom {
  readonly #limits: RoomLimits;
  readonly #holders = new Set<Holder>();

  constructor(limits = LIMITS) {
    this.#limits = limits;
  }

  join(holder: Holder): void {
    this.#holders.add(holder);
  }

  /** Makes room for a request: whoever has most that waits gives way. False where that is the sender himself. */
  makeRoomFor(sender: Holder, characters: number): boolean {
    const all = [...this.#holders];
    let waiting = all.reduce((sum, holder) => sum + holder.requestCharacters, characters);
    while (waiting > this.#limits.requestCharacters) {
      const largest = all.reduce((most, holder) =>
        holder.requestCharacters > most.requestCharacters ? holder : most,
      );
      if (sender.requestCharacters + characters >= largest.requestCharacters) return false;
      waiting -= largest.giveWay();
    }
    return true;
  }

  /** Has whoever keeps most forget his oldest answers, until all fit. */
  settleAnswers(): void {
    const all = [...this.#holders].map(({ answers }) => answers);
    let kept = all.reduce((sum, { characters }) => sum + characters, 0);
    while (kept > this.#limits.answerCharacters) {
      const largest = all.reduce((most, answers) => (answers.characters > most.characters ? answers : most));
      kept -= largest.forgetOldest();
    }
  }
}
