// What another device's save has come to when its answer is a refusal.

/**
 * What a refusal of the service says of the save that it refuses: this attempt never reached the books, or nobody knows.
 * An earlier attempt under the same id may have been saved all the same.
 */
export type SaveFate = 'not-saved' | 'unknown';

/** `SAVE_HEADER` has it on each answer. "answered": the books themselves have said what became of the save. */
export type SaveWord = SaveFate | 'answered';

export function isSaveWord(text: unknown): text is SaveWord {
  return text === 'answered' || text === 'not-saved' || text === 'unknown';
}

/** The refusals of a service that stands between another device and the main one. */
export const LIVE_REFUSALS = {
  EDITING_PAUSED: { status: 403, save: 'not-saved' },
  PRIMARY_OFFLINE: { status: 503, save: 'not-saved' },
  PRIMARY_NOT_DELIVERED: { status: 503, save: 'not-saved' },
  PRIMARY_NOT_ANSWERED: { status: 503, save: 'unknown' },
  PRIMARY_ANSWER_TOO_LARGE: { status: 502, save: 'unknown' },
} as const satisfies Record<string, { status: number; save: SaveFate }>;

export type LiveRefusal = keyof typeof LIVE_REFUSALS;

/** The code of the main device's answer to a read that its engine could not carry out. */
export const PRIMARY_ANSWER_FAILED = 'PRIMARY_ANSWER_FAILED';
