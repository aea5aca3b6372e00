import { textUpTo } from '@zarvo/native-contract/books/text-up-to';
import { expect, test } from 'vitest';
import * as z from 'zod/mini';
import { checked } from './refused-value';

const cheque = z.object({
  issued_date: z.string(),
  narration: textUpTo(1000),
  lines: z.array(
    z.object({ unit_price: z.number().check(z.gte(0, 'Enter a price of 0 or more.')), hsn: z.string() }),
  ),
});
const account = z.object({ addresses: z.array(z.object({ address_1: textUpTo(100) })) });
const typed = { issued_date: '2025-04-01', narration: '', lines: [{ unit_price: 1, hsn: '' }] };

test.each([
  [{ issued_date: null }, 'issued_date', 'Check the date of issue.'],
  [{ narration: 'x'.repeat(1001) }, 'narration', 'Narration: at most 1,000 characters.'],
  [{ lines: [...typed.lines, { unit_price: 1 }] }, 'lines.1.hsn', 'Check the HSN in line 2.'],
  [{ lines: [{ unit_price: -1, hsn: '' }] }, 'lines.0.unit_price', 'Enter a price of 0 or more.'],
])('%o is refused by the name that users know', (changes, field, message) => {
  const refusal = { status: 400, message, data: { [field]: { message: expect.any(String) } } };
  expect(() => checked(cheque, { ...typed, ...changes })).toThrow(expect.objectContaining(refusal));
});

test('the one address of a new account has no number', () => {
  const long = { addresses: [{ address_1: 'x'.repeat(117) }] };
  expect(() => checked(account, long)).toThrow('Street address: at most 100 characters.');
});
