import { randomInt } from 'node:crypto';

const TIME_LENGTH = 8;
const TAIL_LENGTH = 7;
/** Half of what fits, so that ids of one millisecond can go on rising. */
const FIRST_TAILS = 36 ** TAIL_LENGTH / 2;
const LARGEST_STEP = 1000;

let last = { time: 0, tail: 0 };

/**
 * The id of a new record: 15 characters, the time first, each sorting after the one before. Records made together
 * then stand on few pages of the file, and a backup carries far fewer of them.
 */
export function newRecordId(now: number = Date.now()): string {
  last =
    now > last.time
      ? { time: now, tail: randomInt(FIRST_TAILS) }
      : { time: last.time, tail: last.tail + randomInt(1, LARGEST_STEP) };
  return digits(last.time, TIME_LENGTH) + digits(last.tail, TAIL_LENGTH);
}

function digits(value: number, length: number): string {
  return value.toString(36).padStart(length, '0');
}
