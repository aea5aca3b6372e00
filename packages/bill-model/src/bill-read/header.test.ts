import { expect, test } from 'vitest';
import { gstinProblem, headerFromRead, nearSuppliers, supplierByGstin } from './header';
import type { EinvoiceQr } from './read-entries';
import { sampleRead } from './sample-read';

test.each([
  ['29abcde1234f1zw ', ''],
  ['28ABCDE1234F1ZY', ''],
  ['', 'No GSTIN was read.'],
  ['29ABCDE1234F1Z', 'A GSTIN has 15 characters; 29ABCDE1234F1Z has 14.'],
  ['29ABCDE1234F1AW', '29ABCDE1234F1AW is not in the form of a GSTIN.'],
  ['40ABCDE1234F1ZW', "40ABCDE1234F1ZW starts with 40, which is no state's code."],
  ['29ABCDE1234F1ZX', '29ABCDE1234F1ZX fails the GSTIN check: a character was misread.'],
])('GSTIN "%s" as read: "%s"', (gstin, problem) => {
  expect(gstinProblem(gstin)).toBe(problem);
});

const option = (label: string, gstin: string) => ({ label, address: { gstin } });

test('a supplier is found by his GSTIN, or else those whose GSTIN is near', () => {
  const options = [
    { label: 'Cash' },
    option('Same owner elsewhere', '37ABCDE1234F2Z9'),
    option('Two characters', '29ABCDE1284F1ZB'),
    option('One character', '29ABCDE1234F1ZN'),
    option('Another', '29XYZDE1234F1ZW'),
    option('Himself', ' 29abcde1234f1zw'),
  ];
  expect(supplierByGstin(options, '29ABCDE1234F1ZW')?.label).toBe('Himself');
  expect(supplierByGstin(options, '')).toBeUndefined();
  const near = nearSuppliers(options, '29ABCDE1234F1ZW').map(({ label }) => label);
  expect(near).toEqual(['One character', 'Two characters', 'Same owner elsewhere']);
  expect(nearSuppliers(options, '')).toEqual([]);
});

test("the QR code's fields go before what was read, and the read fills its gaps", () => {
  const qr: EinvoiceQr = {
    sellerGstin: '29ABCDE1234F1ZW',
    buyerGstin: '',
    number: 'KA/0012',
    type: 'INV',
    date: '',
    total: 1050,
    items: 1,
    mainHsn: '3102',
    irn: 'irn',
    irnDate: '',
  };
  const read = sampleRead({
    supplier_gstin: 'misread',
    buyer_gstin: ' 37abcde1234f1zz',
    invoice_date: '2026-04-10',
  });
  const header = { invoiceDate: '2026-04-10', buyerGstin: '37ABCDE1234F1ZZ', read };
  expect(headerFromRead(read, qr)).toEqual({
    ...header,
    source: 'qr',
    qr,
    supplierGstin: '29ABCDE1234F1ZW',
    invoiceNumber: 'KA/0012',
  });
  expect(headerFromRead(read, null)).toEqual({
    ...header,
    source: 'photo',
    supplierGstin: 'MISREAD',
    invoiceNumber: 'KA/12',
  });
});
