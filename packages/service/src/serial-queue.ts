/** Runs tasks one after another; a task that fails tells its caller and lets the next one run. */
export class SerialQueue {
  #last: Promise<unknown> = Promise.resolve();

  run<T>(task: () => Promise<T> | T): Promise<T> {
    const result = this.#last.then(task);
    this.#last = result.catch(() => undefined);
    return result;
  }

  /** Settles once everything that has been asked for so far is done. */
  async idle(): Promise<void> {
    await this.#last;
  }
}
