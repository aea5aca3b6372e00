/*
 * Reads the text of an e-invoice's QR code into the app's own fields and picks the first such code
 * out of several texts. The text is split like a signed token, its middle part decoded to JSON,
 * and the bill inside taken over field by field. Only the seller's GSTIN and the number are
 * required; other fields fall back to an empty text or 0. The same facts can then be renamed for
 * the request.
 */
import type { EinvoiceQr } from '@zarvo/bill-model/bill-read/read-entries';
import type { QrFacts } from '@zarvo/native-contract/control/bill-reads';
import { fromBase64 } from '@zarvo/values/base64';
import { isRecord } from '@zarvo/values/record';

/** What the signed code of an e-invoice says; null for any other text. Nobody checks the signature. */
export function parseEinvoiceQr(text: string): EinvoiceQr | null {
  const parts = text.trim().split('.');
  if (parts.length !== 3) return null;
  try {
    // Broken base64 and broken JSON both throw here, and the catch below turns them into null, so
    // callers can try just any text.
    const payload: unknown = JSON.parse(base64UrlText(parts[1] ?? ''));
    const data = isRecord(payload) ? payload.data : null;
    // The bill may be JSON within JSON, or a plain object; both are accepted.
    const bill: unknown = typeof data === 'string' ? JSON.parse(data) : data;
    return isRecord(bill) ? einvoiceOf(bill) : null;
  } catch {
    return null;
  }
}

function einvoiceOf(bill: Record<string, unknown>): EinvoiceQr | null {
  const { SellerGstin, DocNo } = bill;
  // A number is not accepted for `DocNo`: 7 gives null, '7' passes.
  if (typeof SellerGstin !== 'string' || typeof DocNo !== 'string') return null;
  return {
    sellerGstin: SellerGstin.trim().toUpperCase(),
    buyerGstin: textOf(bill.BuyerGstin).trim().toUpperCase(),
    number: DocNo.trim(),
    type: textOf(bill.DocTyp),
    date: dmyToIsoDate(textOf(bill.DocDt)),
    total: numberOf(bill.TotInvVal),
    items: numberOf(bill.ItemCnt),
    mainHsn: textOf(bill.MainHsnCode),
    irn: textOf(bill.Irn),
    irnDate: textOf(bill.IrnDt),
  };
}

export function qrForRequest(qr: EinvoiceQr): QrFacts {
  return {
    seller_gstin: qr.sellerGstin,
    buyer_gstin: qr.buyerGstin,
    number: qr.number,
    date: qr.date,
    total: qr.total,
    items: qr.items,
    main_hsn: qr.mainHsn,
    irn: qr.irn,
  };
}

/** The first code of an e-invoice among these texts; `other` tells that there are codes, but none of an e-invoice. */
export function firstEinvoiceQr(texts: readonly string[]): { qr: EinvoiceQr | null; other: boolean } {
  // Later codes are not looked at once one fits. Without any texts `other` is false, which tells
  // "no code" from "a different code".
  for (const text of texts) {
    const qr = parseEinvoiceQr(text);
    if (qr) return { qr, other: false };
  }
  return { qr: null, other: texts.length > 0 };
}

function base64UrlText(text: string): string {
  // The URL-safe alphabet differs from plain base64 in these two characters only.
  return new TextDecoder().decode(fromBase64(text.replaceAll('-', '+').replaceAll('_', '/')));
}

function dmyToIsoDate(text: string): string {
  // Two digits are required for day and month: '05/12/2026' becomes '2026-12-05', but '5/4/2025'
  // doesn't match and gives an empty text.
  const [, day, month, year] = /^(\d{2})\/(\d{2})\/(\d{4})$/.exec(text.trim()) ?? [];
  return day ? `${year}-${month}-${day}` : '';
}

function textOf(value: unknown): string {
  return typeof value === 'string' || typeof value === 'number' ? String(value) : '';
}

function numberOf(value: unknown): number {
  // Digits grouped by commas are not understood: '12345.5' gives 12345.5, while '12,345.00'
  // becomes NaN and so 0.
  const number = typeof value === 'string' ? Number(value) : value;
  return typeof number === 'number' && Number.isFinite(number) ? number : 0;
}
