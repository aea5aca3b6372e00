import { capitalised } from '@zarvo/values/format';
import { ApiError } from '~/runtime/books/api-error';
import { actionState } from '../action-state';

/** The failure of the last action as a form takes it: what concerns a field stands beside that field alone. */
export function lastRefusal(): ApiError {
  const { error, fieldErrors } = actionState();
  const fields = Object.entries(fieldErrors).map(([name, text]) => [name, { message: capitalised(text) }]);
  return new ApiError(0, fields.length ? '' : error, { data: Object.fromEntries(fields) });
}
