/*
 * Runs the field check over accepted and refused texts of each kind, then over a PAN beside a
 * GSTIN. An empty answer means that the text is fine.
 */
import { expect, test } from 'vitest';
import { validateAddressField } from './company-address';

/**
 * In small letters on purpose: the PAN cases hold only if the GSTIN is put into capitals first.
 */
const GSTIN = '37abcde1234f1z5';

test.each([
  ['pincode', ['522002', ' 522002 ', ''], ['52200', '522 02', '5220021']],
  ['state_code', ['37'], ['3', 'AP']],
  ['mobile', ['9848012345'], ['5848012345', '98480123456']],
  ['office_phone', ['08644-223344', '08644 223344', '223344'], ['22334', '08644-', '1234567890123456 7']],
  ['other_phone', ['100200'], ['no phone']],
  ['email', ['shop@example.co.in'], ['shop@example', 'a b@example.in', 'a@b@example.in']],
  ['pan', ['ABCDE1234F'], ['abcde1234f', 'ABCDE12345']],
  ['udyam_registration_number', ['UDYAM-AP-01-0012345'], ['UDYAM-AP-1-0012345']],
  ['bank_account_number', ['123456789'], ['12345678', '1234567890123456789']],
  ['bank_ifsc', ['SBIN0001234'], ['SBIN1001234', 'SBIN000123']],
  ['ifms_id', ['anything, at all'], []],
])('%s', (key, right, wrong) => {
  // Filtering leaves the texts that were judged wrongly, so a failure shows them.
  expect(right.filter(text => validateAddressField(key, text))).toEqual([]);
  expect(wrong.filter(text => !validateAddressField(key, text))).toEqual([]);
});

test('a PAN is that of the GSTIN, where there is one', () => {
  expect(validateAddressField('pan', 'ABCDE1234F', GSTIN)).toBe('');
  expect(validateAddressField('pan', 'ZZZZZ1234F', GSTIN)).toBe('The PAN in the GSTIN is ABCDE1234F.');
  // With 14 characters left no PAN is taken from it, so any well-formed PAN passes.
  expect(validateAddressField('pan', 'ZZZZZ1234F', GSTIN.slice(1))).toBe('');
});
