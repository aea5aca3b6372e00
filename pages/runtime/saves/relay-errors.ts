import { ApiError } from '../books/api-error';

/** Whether nobody knows if the books have taken the save. */
export function isUncertainRelayError(error: unknown): boolean {
  return error instanceof ApiError && error.save === 'unknown';
}

/** Whether the books did this before, under the same request id: for a repeat, that is a success. */
export function isRequestAlreadyDone(error: unknown): boolean {
  return error instanceof ApiError && error.status === 409 && error.errorCode === 'REQUEST_ALREADY_DONE';
}
