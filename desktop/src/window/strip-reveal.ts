const EDGE = 3;
const SLACK = 12;
const HIDE_AFTER_MS = 400;
const KEY_REVEAL_MS = 1500;
const LOOK_EVERY_MS = 100;

interface StripRevealOptions {
  barHeight(): number;
  /** Whether the strip has something to say, or the keys go to it. */
  isNeeded(): boolean;
  changed(): void;
}

/** Lets the strip slide in at the top edge while the window fills the screen. */
export class StripReveal {
  isRevealed = false;
  readonly #options: StripRevealOptions;
  /** The pointer's distance from the window's top; null when it is elsewhere. */
  #pointer: number | null = null;
  #wantedAt = Number.NEGATIVE_INFINITY;
  #keyUntil = Number.NEGATIVE_INFINITY;
  #timer: NodeJS.Timeout | undefined;

  constructor(options: StripRevealOptions) {
    this.#options = options;
  }

  /** Begins to follow the pointer with full screen, and ends with it. */
  follow(on: boolean): void {
    clearInterval(this.#timer);
    this.isRevealed = false;
    this.#pointer = null;
    this.#wantedAt = Number.NEGATIVE_INFINITY;
    this.#keyUntil = Number.NEGATIVE_INFINITY;
    if (on) this.#timer = setInterval(() => this.#look(), LOOK_EVERY_MS).unref();
  }

  pointerAt(y: number | null): void {
    this.#pointer = y;
  }

  keyPressed(): void {
    this.#keyUntil = Date.now() + KEY_REVEAL_MS;
  }

  #look(): void {
    const now = Date.now();
    const reach = this.isRevealed ? this.#options.barHeight() + SLACK : EDGE;
    const isPointed = this.#pointer !== null && this.#pointer < reach;
    if (isPointed || now < this.#keyUntil || this.#options.isNeeded()) this.#wantedAt = now;
    const isRevealed = now - this.#wantedAt < HIDE_AFTER_MS;
    if (isRevealed === this.isRevealed) return;
    this.isRevealed = isRevealed;
    this.#options.changed();
  }
}
