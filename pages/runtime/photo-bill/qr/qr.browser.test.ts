/*
 * Checks the way from a photographed page to the bill in its code. The parser is tested alone with
 * small tokens made here; the decoder runs in a real browser with its real worker, on pictures
 * drawn for the test. The last test breaks that worker on purpose and expects the next call to
 * work again.
 */
import { expect, test, vi } from 'vitest';
import { einvoiceToken, photographBill } from '~/testing/photographed-bill';
import { decodeQrCodes } from './decode-qr-codes';
import { firstEinvoiceQr, parseEinvoiceQr } from './einvoice-qr';

/**
 * Only the middle part matters to the parser, so the outer two can be anything.
 */
const token = (payload: unknown) => `x.${btoa(JSON.stringify(payload))}.y`;
/**
 * The spaces and small letters are there to show that both values are trimmed and the GSTIN is put
 * in capitals.
 */
const bill = { SellerGstin: ' 37aabcl1234c1z5 ', DocNo: ' 7 ' };

test('an e-invoice code gives the bill as it was registered', () => {
  expect(parseEinvoiceQr(` ${einvoiceToken()} `)).toEqual({
    sellerGstin: '37AABCL1234C1Z5',
    buyerGstin: '37ABCDE1234F1Z5',
    number: 'GC/26-27/0418',
    type: 'INV',
    date: '2026-12-05',
    total: 118_234.5,
    items: 12,
    mainHsn: '31021000',
    irn: 'a5c12dca80e743321740b001fd70953e8738d109865d28ba4013750f2046f229',
    irnDate: '2026-12-05 11:42:00',
  });
  // Here `data` is an object; the cases below pass it as a JSON text.
  expect(parseEinvoiceQr(token({ data: bill }))).toMatchObject({
    sellerGstin: '37AABCL1234C1Z5',
    number: '7',
  });
});

test.each([
  [{ DocDt: '5/4/2025' }, { date: '' }],
  [
    { TotInvVal: '12,345.00', ItemCnt: '3' },
    { total: 0, items: 3 },
  ],
  [{ TotInvVal: '12345.5' }, { total: 12_345.5 }],
])('of %o it takes what it understands', (fields, read) => {
  expect(parseEinvoiceQr(token({ data: JSON.stringify({ ...bill, ...fields }) }))).toMatchObject(read);
});

// In turn: no dots at all, four parts, two parts, a middle that isn't base64, a number that isn't
// a text, a missing number, and a payload that is null.
test.each([
  'upi://pay?pa=shop@bank',
  `${token({ data: bill })}.z`,
  'x.y',
  'x.@@.y',
  token({ data: { ...bill, DocNo: 7 } }),
  token({ data: { SellerGstin: 'a' } }),
  token(null),
])('%s is no e-invoice', text => {
  expect(parseEinvoiceQr(text)).toBeNull();
  expect(firstEinvoiceQr([text])).toEqual({ qr: null, other: true });
});

test.each([
  { codeMm: 40, turnedBy: 17 },
  { codeMm: 30, turnedBy: -12 },
  { codeMm: 40, turnedBy: 172 },
])('the code of $codeMm mm is found in a photo of the whole page, turned by $turnedBy°', async how => {
  const photo = await photographBill({ ...how, codeText: einvoiceToken() });
  expect(await decodeQrCodes(photo, true)).toEqual([einvoiceToken()]);
});

test('a reader that breaks fails all who wait for it, and the next one gets another', async () => {
  const photo = await photographBill({ width: 600, height: 800, codeText: 'https://shop.test', codeMm: 60 });
  // The requests never reach the worker, so all three reads are still waiting when it breaks.
  const unanswered = vi.spyOn(Worker.prototype, 'postMessage').mockReturnValue();
  const reads = Promise.allSettled([1, 2, 3].map(() => decodeQrCodes(photo)));
  // The mock's contexts are the objects it was called on, which is how the test gets hold of the
  // hidden worker.
  const [worker] = unanswered.mock.contexts;
  if (worker instanceof Worker) worker.dispatchEvent(new Event('error'));
  // Must come before the next read, which would otherwise wait forever.
  unanswered.mockRestore();
  for (const read of await reads) {
    expect(read).toMatchObject({ reason: { message: 'The QR code reader could not start.' } });
  }
  expect(await decodeQrCodes(photo)).toEqual(['https://shop.test']);
  await expect(decodeQrCodes(new Blob(['nothing']))).rejects.toThrow();
});
