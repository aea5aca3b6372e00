import type { SaveFate } from '@zarvo/native-contract/control/live-refusals';

/** What a process answers instead of a result: a sentence for the user, and what callers tell it apart by. */
export class Refusal extends Error {
  constructor(
    readonly status: number,
    message: string,
    readonly code?: string,
    /** Sentences by field or by row number, rows counted from 1. */
    readonly data?: Record<string, { message: string }>,
    /** What became of the save that is refused, where its sender can't tell. */
    readonly save?: SaveFate,
  ) {
    super(message);
    this.name = 'Refusal';
  }
}

/** The sentence then stands beside that field. */
export function wrongField(field: string, message: string): Refusal {
  return new Refusal(400, message, undefined, { [field]: { message } });
}
