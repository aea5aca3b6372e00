/*
 * Checks how a supplier's paper is recognised among those already entered, by number and financial
 * year, and how a credit note finds its return by amount and bill numbers.
 */
import { expect, test } from 'vitest';
import { findCreditedReturn, findEnteredBill } from './entered-bills';

/**
 * "Cash" has no digit, so it can't match even itself. INV/800 carries a year, which rules it out
 * for an undated bill.
 */
const entered = [
  { number: 'INV/900', date: '2025-07-01' },
  { number: 'Cash', date: '2025-07-01' },
  { number: 'U1', date: '2025-07-01' },
  { number: '1-12', date: '2025-07-01' },
  { number: 'INV/800', date: '2025-03-30', year: '2024-25' },
];

// Years turn in April: 2026-03-31 falls in the same one as 2025-07-01, but 2025-03-31 doesn't.
test.each([
  ['as it was typed before', 'INV/900', '2025-07-01', true],
  ['by somebody who types in another way', ' inv - 900', '2026-03-31', true],
  ['from a photo that has no date', 'INV/900', '', true],
  ["of March, which last year's books have", 'INV/800', '2025-03-30', true],
  ["from a photo without a date, as last year's books have one", 'INV/800', '', false],
  ['of the year before, entered in April', 'INV/900', '2025-03-31', false],
  ['with a sign between letter and figure', 'u-1', '2025-07-01', true],
  ['with a sign between other figures', '11-2', '2025-07-01', false],
  ['with another number', 'INV/9001', '2025-07-01', false],
  ['without any number', 'cash', '2025-07-01', false],
])('a bill %s', (_, number, date, isEntered) => {
  expect(findEnteredBill(entered, { number, date }) !== undefined).toBe(isEntered);
});

// The amounts must differ by less than 100 paise: 15,362.61 is 99 away, 15,362.60 exactly 100.
test.each([
  ['rounded to whole rupees', 15_364, ['KV/1201'], true],
  ['that has the bill typed in another way', 15_363.6, ['kv-1201'], true],
  ['that names no bill', 15_362.61, [''], true],
  ['of another amount', 15_362.6, ['KV/1201'], false],
  ['of another bill', 15_363.6, ['KV/1202'], false],
])('a credit note %s', (_, amount, bills, isThere) => {
  const back = { number: 'PPR-1', amount: 15_363.6, bills: ['KV/1201', 'KV/1190'] };
  expect(findCreditedReturn([back], { amount, bills })).toBe(isThere ? back : undefined);
});
