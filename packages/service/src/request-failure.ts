/** A request that was refused or got no answer (status 0); `reason` is the code that the other side named. */
export class RequestFailure extends Error {
  constructor(
    message: string,
    readonly status: number,
    readonly reason?: string,
    /** All that the other side said, where it was JSON. */
    readonly content: unknown = null,
    /** False where no connection came about: then the other side has never heard of the request. */
    readonly isSent = true,
  ) {
    super(message);
    this.name = 'RequestFailure';
  }

  /** Without an answer, or with one of these, the same call may go through a moment later. */
  get passing(): boolean {
    return [0, 502, 503, 504].includes(this.status);
  }
}
