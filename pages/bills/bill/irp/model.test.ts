/*
 * Checks the rules behind the page without a browser: what a bill owes, which place is missing,
 * what can still be cancelled, and how it is all worded. The current time is passed in wherever a
 * limit counts, so the results depend on neither the clock nor the time zone. Many cases sit right
 * at a limit, such as 50,000 against 50,000.01, or one second too late.
 */
import { irpDuties, transportProblem } from '@zarvo/bill-model/irp';
import { sampleSavedInvoice, sampleSavedLine } from '@zarvo/bill-model/sample-bill';
import type { IrnDetails } from '@zarvo/native-contract/books/documents/saved-invoice';
import type { EwbDetails } from '@zarvo/native-contract/books/e-invoice/e-invoice';
import { expect, test } from 'vitest';
import { filedReason } from '../../filed-bill';
import { cancelTarget, dutiesOf, irpFacts, missingPlace } from './model';

/**
 * The limits are Indian times: this one is 13:59:00 UTC, and the e-way bill's is 02:30:00 UTC on
 * the 16th. Without an `einvoice_status`, the e-invoice counts as active.
 */
const IRN: IrnDetails = { irn: 'a1', einvoice_cancel_by: '2026-08-15 19:29:00' };
const EWAY: IrnDetails = { eway_bill_number: '38', eway_bill_cancel_by: '2026-08-16 08:00:00' };
const BUYER = sampleSavedInvoice().party_details;

// The three flags are `eInvoice`, `ewayBill` and `pending`. A cancelled e-invoice is still owed by
// its kind of bill but no longer pending, as it can't be made again; a missing e-way bill keeps
// the bill pending.
test.each([
  ['an unregistered buyer’s goods up to the limit', 'SIN', '', 50_000, null, [false, false, false]],
  ['those above it', 'SIN', '', 50_000.01, null, [false, true, true]],
  ['a registered buyer’s', 'SIN', 'G', 10, null, [true, true, true]],
  ['an e-invoice without its e-way bill', 'SIN', 'G', 10, IRN, [true, true, true]],
  ['both', 'SIN', 'G', 10, { ...IRN, ...EWAY }, [true, true, false]],
  ['a cancelled e-invoice', 'SIN', 'G', 10, { ...IRN, einvoice_status: 'CNL' }, [true, true, false]],
  ['a credit note', 'CNI', 'G', 90_000, null, [true, false, true]],
  ['a purchase return', 'PR', 'G', 10, null, [false, true, true]],
] as const)('what is owed: %s', (_, invoice_type, gstin, net_amount, irn_details, expected) => {
  // Goods are taken as given here; the next test covers a bill without them.
  const { eInvoice, ewayBill, pending } = irpDuties({ invoice_type, net_amount, irn_details }, gstin, true);
  expect([eInvoice, ewayBill, pending]).toEqual(expected);
});

test('amounts without goods travel nowhere; goods go to the recipient if there is one', () => {
  const items = [sampleSavedLine({ quantity: 0 })];
  expect(dutiesOf(sampleSavedInvoice({ items })).ewayBill).toBe(false);
  const party_details = { ...BUYER, id: 'buyer', pincode: '522201', place: 'Tenali' };
  // Six digits aren't enough: a pincode that begins with 0 counts as missing, and so does a place
  // made of spaces.
  const ship_to_party_details = { ...BUYER, pincode: '022201', place: ' ' };
  const shipped = { party_details, ship_to_party_details, ship_to_party_id: 'other' };
  const onlyTravels = { eInvoice: false, ewayBill: true };
  expect(missingPlace(sampleSavedInvoice(shipped), onlyTravels)).toEqual({ pincode: true, place: true });
  // Shipped to the buyer, the bill goes by the buyer's own place, and the faulty one beside it is
  // ignored.
  const own = sampleSavedInvoice({ ...shipped, ship_to_party_id: 'buyer' });
  expect(missingPlace(own, onlyTravels)).toEqual({ pincode: false, place: false });
});

test('the portal cancels an e-way bill first, and each up to its last moment in India', () => {
  const at = (time: string, details: IrnDetails) => cancelTarget(details, new Date(time))?.what;
  expect(at('2026-08-15T13:59:00Z', { ...IRN, ...EWAY })).toBe('ewb');
  expect(at('2026-08-15T13:59:00Z', { ...IRN, ...EWAY, eway_bill_cancelled_at: 'x' })).toBe('irn');
  // One second past the limit is too late, while the limit itself, tested above, is still in time.
  expect(at('2026-08-15T13:59:01Z', IRN)).toBeUndefined();
  expect(at('2026-08-16T02:30:01Z', { ...IRN, ...EWAY })).toBeUndefined();
  // Without a known limit the e-invoice is offered even a year later.
  expect(at('2027-08-15T13:59:01Z', { irn: 'a1' })).toBe('irn');
});

test.each([
  ['before its limit', '2026-08-15T13:00:00Z', IRN, 'Cancel its e-invoice first.'],
  ['after it', '2026-08-17T13:00:00Z', IRN, 'Its e-invoice can no longer be cancelled.'],
  ['once cancelled', '2026-08-15T13:00:00Z', { ...IRN, einvoice_status: 'CNL' }, ''],
])('a bill with an e-invoice says %s how it can be corrected', (_, time, irn_details, said) => {
  // Compares just the beginning, as long as `said`. An empty `said` has length 0, which `||` turns
  // into `undefined`, so the whole text is compared; `slice(0, 0)` would pass for any text.
  expect(filedReason({ irn_details }, new Date(time)).slice(0, said.length || undefined)).toBe(said);
});

test('what was cancelled is told with its time, reason and remark', () => {
  const facts = irpFacts(
    {
      ...IRN,
      einvoice_status: 'CNL',
      einvoice_cancelled_at: '2026-08-15 10:00:00',
      einvoice_cancel_reason: 'other',
      cancelled_eway_bills: [
        { eway_bill_number: '37', cancelled_at: '2026-08-14 20:00:00', reason: 'duplicate', remark: 'Twice' },
      ],
    },
    null,
  );
  // No remark was given for the e-invoice, so its line ends with the reason and has no separator
  // left over.
  expect(Object.fromEntries(facts.map(({ label, value }) => [label, value]))).toMatchObject({
    'E-invoice': 'Cancelled · 15/08/2026 10:00 · Others',
    'Earlier e-way bills, cancelled': '37 (14/08/2026 20:00 · Duplicate · Twice)',
  });
});

test('transport details are checked in order', () => {
  const check = (details: Partial<EwbDetails>, delivery = {}) =>
    transportProblem({ Distance: 0, ...details } as EwbDetails, delivery);
  // Several cases have more than one fault, and the first in order is told: the first one lacks a
  // transporter, too, but hears about its pincode. The last shows that a named transporter is
  // enough without a mode or a vehicle.
  expect([
    check({}, { pincode: '012345' }),
    check({}, { pincode: '522201', place: '' }),
    check({ TransMode: '1' }),
    check({ TransId: '37A' }),
    check({ VehNo: 'AP1', TransMode: '2' }),
    check({ TransId: '37A', TransName: 'V', TransMode: '1' }),
    check({ TransId: '37A', TransName: 'V' }, { pincode: '522201', place: 'Tenali' }),
  ]).toEqual([
    'Enter the delivery PIN code: six digits.',
    'Enter the delivery place.',
    'Transporter ID or Vehicle Number is required.',
    'Transporter Name is required.',
    'Transport Mode and Vehicle Type are required.',
    'Vehicle Number is required.',
    '',
  ]);
});
