import type { HeardAuthority } from '@zarvo/native-contract/authority';
import { startWakingStopwatch } from './waking-time';

/** The control service's word comes about every 8 s while it can be reached. */
const OFFLINE_AFTER_MS = 30_000;
const OFFLINE_AFTER_START_MS = 10_000;

interface GateOptions {
  role: 'primary' | 'secondary';
  deviceId: string;
  epoch: number;
  stopwatch?: typeof startWakingStopwatch;
}

/** Whether these books may still be changed here: only one device at a time keeps a store's books. */
export class WriteGate {
  readonly #options: Required<GateOptions>;
  readonly #sinceStart: () => number;
  #sinceHeard: (() => number) | null = null;
  #isFrozen = false;
  #isReplaced = false;
  #isRefused = false;

  constructor(options: GateOptions) {
    this.#options = { stopwatch: startWakingStopwatch, ...options };
    this.#sinceStart = this.#options.stopwatch();
  }

  hear(heard: HeardAuthority): void {
    this.#sinceHeard = this.#options.stopwatch();
    if ('refused' in heard) {
      this.#isRefused = true;
      return;
    }
    const { deviceId, epoch } = this.#options;
    const { epoch: heardEpoch, primary_device_id: primary } = heard.authority;
    // A lower epoch is an answer that was long under way.
    if (heardEpoch < epoch) return;
    if (heardEpoch > epoch || (primary !== '' && primary !== deviceId)) this.#isReplaced = true;
    // An expired sign-in mustn't stop the shop until the year is opened again.
    else if (primary === deviceId) this.#isRefused = false;
  }

  /** Lasts as long as this process: after a move that was called off, the year is started again. */
  freeze(): void {
    this.#isFrozen = true;
  }

  /** Why a change is refused now; empty while changes are allowed. */
  get pausedBecause(): string {
    if (this.#isReplaced) return 'Another device is the main device now. Open the books again to go on.';
    if (this.#isFrozen) return 'Editing is paused: these books are moving to another device.';
    if (this.#isRefused)
      return 'This device may not change these books any more. Sign in again, then open them.';
    return '';
  }

  get state() {
    const { role } = this.#options;
    return {
      role,
      write_allowed: role === 'primary' && this.pausedBecause === '',
      replaced: this.#isReplaced,
      offline: role === 'primary' && this.#isOffline(),
    };
  }

  #isOffline(): boolean {
    return this.#sinceHeard
      ? this.#sinceHeard() >= OFFLINE_AFTER_MS
      : this.#sinceStart() >= OFFLINE_AFTER_START_MS;
  }
}
