/*
 * Feeds made-up answers to apiErrorFrom and checks which sentence, code and request id it picks,
 * then how errorMessage adds the faults of single fields.
 */
import { expect, test } from 'vitest';
import { ApiError, apiErrorFrom, errorMessage } from './api-error';

const answer = (status: number, body: unknown) =>
  apiErrorFrom(new Response(JSON.stringify(body), { status }));

// A nested error counts before the outer fields, and its missing code isn't filled from outside:
// 'A' is dropped. An empty object still counts as a record of the failure, plain text doesn't.
test.each([
  [
    { message: 'No.', code: 'EDITING_PAUSED' },
    { message: 'No.', errorCode: 'EDITING_PAUSED' },
  ],
  [
    { message: 'No.', code: 7, error: '' },
    { message: 'No.', code: 7 },
  ],
  [{ message: 'No.', error: 'Never.' }, { message: 'Never.' }],
  [
    { message: 'No.', code: 'A', error: { message: 'Not now.', request_id: 'r1' } },
    { message: 'Not now.', requestId: 'r1', errorCode: undefined },
  ],
  [{}, { message: 'Request failed (409)', unexplained: false }],
  ['just text', { message: 'Request failed (409)', unexplained: true }],
])('the failure %o is read', async (body, error) => {
  expect(await answer(409, body)).toMatchObject({ status: 409, ...error });
});

test('the sentence names what is wrong in rows and fields', async () => {
  // Whole-number keys come first in an object, so row 2 precedes the others. The bill's message
  // repeats the main sentence and the blank one says nothing, so both are skipped.
  const error = await answer(400, {
    message: 'The bill is not complete',
    data: {
      bill: { message: 'The bill is not complete' },
      2: { message: 'The quantity is missing' },
      invoice_date: { message: 'outside the year' },
      none: { message: ' ' },
    },
  });
  expect(errorMessage(error)).toBe(
    'The bill is not complete — The quantity is missing (2) — invoice date: outside the year',
  );
  expect(errorMessage(new Error('Plain'))).toBe('Plain');
  expect(errorMessage('thrown text')).toBe('Something went wrong');
  expect(errorMessage(new ApiError(0, 'Gone'))).toBe('Gone');
});
