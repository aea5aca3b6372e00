/*
 * Follows an address through parsing to the engine's parameters and the printed notes.
 */
import { expect, test } from 'vitest';
import { parseSaleBillFilters, saleBillFilterNotes, saleBillFilterParams } from './sale-bill-filters';

// 'card' is no option and 1 is no string, so both become empty and leave neither a parameter nor a
// note.
test.each([
  [{ pay: 'card', gst: 'registered' }, { registration: 'registered' }, ['Registered customers']],
  [
    { pay: 'credit', gst: 'unregistered' },
    { payment_mode: 'credit', registration: 'unregistered' },
    ['Credit bills', 'Unregistered customers'],
  ],
  [{ pay: 1 }, {}, []],
])('the address %j asks for %j', (search, params, notes) => {
  const filters = parseSaleBillFilters(search);
  expect(saleBillFilterParams(filters)).toEqual(params);
  expect(saleBillFilterNotes(filters)).toEqual(notes);
});
