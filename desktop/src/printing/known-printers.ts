import { setTimeout as pause } from 'node:timers/promises';
import type { PrinterInfo } from '@zarvo/native-contract/bridge';

/** How long a print waits for the system: a customer is waiting for his bill. */
const PATIENCE_MS = 5_000;

/**
 * The printers that the system has told of. Windows can take half a minute for that, for example where one of them is
 * switched off, so it is asked early, and again only for what isn't known.
 */
export class KnownPrinters {
  readonly #ask: () => Promise<PrinterInfo[]>;
  readonly #patienceMs: number;
  #known: PrinterInfo[] | null = null;
  #asking: Promise<PrinterInfo[]> | null = null;

  constructor(ask: () => Promise<PrinterInfo[]>, patienceMs = PATIENCE_MS) {
    this.#ask = ask;
    this.#patienceMs = patienceMs;
  }

  /** Lists the printers as they are now, or as they were last where the system takes long to say. */
  async list(): Promise<PrinterInfo[]> {
    const asking = this.refresh();
    return (await this.#inTime(asking)) ?? this.#known ?? asking;
  }

  /**
   * Whether there may be such a printer. False only where the system says so: what is slow to answer stops no print.
   */
  async mayHave(isWanted: (printer: PrinterInfo) => boolean): Promise<boolean> {
    if (this.#known?.some(isWanted)) return true;
    const printers = await this.#inTime(this.refresh());
    return printers?.some(isWanted) ?? true;
  }

  refresh(): Promise<PrinterInfo[]> {
    this.#asking ??= this.#ask()
      .then(printers => {
        this.#known = printers;
        return printers;
      })
      .finally(() => {
        this.#asking = null;
      });
    return this.#asking;
  }

  /** Waits for the printers a while; null where no answer has come by then. */
  #inTime(asking: Promise<PrinterInfo[]>): Promise<PrinterInfo[] | null> {
    return Promise.race([asking.catch(() => null), pause(this.#patienceMs, null, { ref: false })]);
  }
}
