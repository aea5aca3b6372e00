/*
 * Notes a lost first attempt, then the outcome of its repeat, and checks whether the first id is
 * still remembered.
 */
import { expect, test } from 'vitest';
import { ApiError } from './api-error';
import { noteAnswer, unansweredRequestId } from './unanswered-writes';

test.each<[string, ApiError | undefined, string | undefined]>([
  ['is lost again', new ApiError(0, 'No internet'), 'first'],
  ['never reaches the books', new ApiError(429, 'Too many', { save: 'not-saved' }), 'first'],
  ['is refused by the books', new ApiError(400, 'Enter a name'), undefined],
  ['is answered', undefined, undefined],
])('a write without an answer keeps its id when its repeat %s', (write, error, id) => {
  // The row's text serves as the write itself, so each row has its own key in the shared map.
  noteAnswer(write, 'first', new ApiError(502, 'Bad gateway'));
  noteAnswer(write, 'first', error);
  expect(unansweredRequestId(write)).toBe(id);
});
