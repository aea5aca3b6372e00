/*
 * Pins down how money, dates, lists of names, title case and counted words read on screen, mostly
 * at their edges.
 */
import { expect, test } from 'vitest';
import { countedOf, firstNames, formatDate, formatMoney, isoDate, titleCase } from './format';

// An amount that rounds to zero shows no minus sign, and the plain form keeps up to three
// decimals.
test.each([
  [226290.52, false, '₹2,26,290.52'],
  [0, false, '₹0.00'],
  [-0.001, false, '₹0.00'],
  [-1500, false, '−₹1,500.00'],
  [1234567.891, true, '12,34,567.891'],
])('money %d (plain: %s) is %s', (amount, plain, text) => {
  expect(formatMoney(amount, plain)).toBe(text);
});

// A text with a time is read as local time, so 23:30 stays on its day.
test.each([
  ['2025-04-01', '01-04-2025'],
  ['2025-04-01 23:30:00', '01-04-2025'],
  ['', ''],
  ['no date', ''],
  [null, ''],
  [new Date(2025, 11, 31, 23, 59), '31-12-2025'],
])('the date of %s is shown as %s', (value, text) => {
  expect(formatDate(value)).toBe(text);
});

test.each([
  [['Urea'], 'Urea'],
  [['Urea', 'DAP', 'MOP', 'Zinc'], 'Urea, DAP, MOP and 1 more item'],
  [['Urea', 'DAP', 'MOP', 'Zinc', 'Neem'], 'Urea, DAP, MOP and 2 more items'],
])('of %j the first are named', (names, text) => {
  expect(firstNames(names, 'item')).toBe(text);
});

// Read as UTC midnight, the date would fall on 31 March in New York.
test('a date without a time is the same day west of Greenwich', () => {
  const zone = process.env.TZ;
  process.env.TZ = 'America/New_York';
  try {
    expect(formatDate('2025-04-01')).toBe('01-04-2025');
    // 02:00 UTC is 22:00 of the evening before there.
    expect(isoDate(new Date('2025-04-01T02:00:00Z'))).toBe('2025-03-31');
  } finally {
    // Assigning undefined to an environment variable would store the text "undefined", so an unset
    // zone has to be deleted.
    if (zone === undefined) delete process.env.TZ;
    else process.env.TZ = zone;
  }
});

test.each([
  ['SRI RAMA traders', 'Sri Rama Traders'],
  ["d'souza  &  co (north)", "D'souza  &  Co (North)"],
  ['écoLE', 'École'],
])('%s in title case is %s', (text, cased) => {
  expect(titleCase(text)).toBe(cased);
});

// The singular is made from the plural: "ies" becomes "y", "ches" loses "es", and "series" stays.
test.each([
  [1, 'bills', '1 bill'],
  [1, 'entries', '1 entry'],
  [1, 'batches', '1 batch'],
  [1, 'technical names', '1 technical name'],
  [1, 'series', '1 series'],
  [1200, 'parties', '1,200 parties'],
])('%d of %s are "%s"', (count, many, text) => {
  expect(countedOf(count, many)).toBe(text);
});
