/*
 * Checks the plain rules behind the address fields, without drawing any of them: the state taken
 * from a GSTIN, the rows for a type, the transport of a bill and the spelling of places.
 */
import { expect, test } from 'vitest';
import { addressFieldVisibility, gstinWithStateCode, transportOrDefault } from './account-addresses';
import { titleCasePlace } from './places';

test('a GSTIN brings its state along as soon as its first digits stand', () => {
  expect(gstinWithStateCode('37abcde1234f1z5', '')).toEqual({ gstin: '37ABCDE1234F1Z5', state_code: '37' });
  expect(gstinWithStateCode('3', '36')).toEqual({ gstin: '3', state_code: '36' });
});

// An unknown type shows both rows, and a GSTIN keeps its row even for a farmer.
test.each([
  ['Farmer', '', { showGst: false, showAadhaar: true }],
  ['Farmer', '37', { showGst: true, showAadhaar: true }],
  ['Customer - Supplier', '', { showGst: true, showAadhaar: false }],
  ['', '', { showGst: true, showAadhaar: true }],
])('an account of type "%s" with the GSTIN "%s" shows %o', (type, gstin, shown) => {
  expect(addressFieldVisibility({ gstin, aadhaar: '' }, type)).toEqual(shown);
});

// A blank text counts as none, but comes back untouched when there is no address to take a
// transport from.
test('a bill takes the usual transport of its party only when it has none', () => {
  const address = { default_transport: ' Navata ' };
  expect(transportOrDefault('By hand', address)).toBe('By hand');
  expect(transportOrDefault(' ', address)).toBe('Navata');
  expect(transportOrDefault(' ', undefined)).toBe(' ');
});

test('a listed place is written as a person writes it', () => {
  expect(titleCasePlace('CHINNA GANJAM (EAST) ST.ANNS-7B')).toBe('Chinna Ganjam (East) St.Anns-7b');
});
