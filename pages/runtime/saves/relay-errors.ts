import { ApiError } from '../books/api-error';

// What a failed save through the main device leaves open.

/**
 * The failures after which nothing was saved: the main device never received the request, is off line, or is being
 * moved.
 */
const SETTLED: readonly (readonly [number, string])[] = [
  [503, 'PRIMARY_NOT_DELIVERED'],
  [503, 'PRIMARY_OFFLINE'],
  [403, 'EDITING_PAUSED'],
];

/** Whether nobody knows if the books have taken the save. */
export function isUncertainRelayError(error: unknown): boolean {
  if (!(error instanceof ApiError) || isSettledRefusal(error)) return false;
  return error.status === 0 || error.status >= 500 || error.unexplained;
}

export function isSettledRefusal({ status, errorCode }: ApiError): boolean {
  return SETTLED.some(settled => settled[0] === status && settled[1] === errorCode);
}

/** Whether the books did this before, under the same request id: for a repeat, that is a success. */
export function isRequestAlreadyDone(error: unknown): boolean {
  return error instanceof ApiError && error.status === 409 && error.errorCode === 'REQUEST_ALREADY_DONE';
}
