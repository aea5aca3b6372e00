import { ApiError } from '../books/api-error';

// What a failed save through the main device leaves open.

/** The main device never received it, is off line, or is being moved: nothing was saved. */
const SETTLED: readonly (readonly [number, string])[] = [
  [503, 'PRIMARY_NOT_DELIVERED'],
  [503, 'PRIMARY_OFFLINE'],
  [403, 'EDITING_PAUSED'],
];

/** It is unknown whether the books have taken the save. */
export function isUncertainRelayError(error: unknown): boolean {
  if (!(error instanceof ApiError) || isSettledRefusal(error)) return false;
  return error.status === 0 || error.status >= 500 || error.unexplained;
}

export function isSettledRefusal({ status, errorCode }: ApiError): boolean {
  return SETTLED.some(settled => settled[0] === status && settled[1] === errorCode);
}

/** The books did it under this request id before: for a repeat, that is a success. */
export function isRequestAlreadyDone(error: unknown): boolean {
  return error instanceof ApiError && error.status === 409 && error.errorCode === 'REQUEST_ALREADY_DONE';
}
