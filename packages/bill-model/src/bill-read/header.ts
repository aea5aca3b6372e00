import type { BillReadAnswer } from '@zarvo/native-contract/books/bill-reads/bill-reads';
import { cleanGstin, GSTIN_PATTERN, isPossibleGstin, panOfGstin } from '@zarvo/values/gstin';
import { compareText } from '@zarvo/values/text-order';
import { readDate } from './read-date';
import type { BillReadHeader, EinvoiceQr } from './read-entries';

export function headerFromQr(qr: EinvoiceQr): BillReadHeader {
  return {
    source: 'qr',
    qr,
    supplierGstin: qr.sellerGstin,
    invoiceNumber: qr.number,
    invoiceDate: qr.date,
    buyerGstin: qr.buyerGstin,
  };
}

/** What the QR code says is exact and goes before what was read. */
export function headerFromRead(read: BillReadAnswer, qr?: EinvoiceQr | null): BillReadHeader {
  const { supplier_gstin, invoice_number, invoice_date, buyer_gstin } = read.result;
  const header = {
    read,
    supplierGstin: qr?.sellerGstin || cleanGstin(supplier_gstin),
    invoiceNumber: qr?.number || invoice_number.trim(),
    invoiceDate: qr?.date || readDate(invoice_date),
    buyerGstin: qr?.buyerGstin || cleanGstin(buyer_gstin),
  };
  return qr ? { ...header, source: 'qr', qr } : { ...header, source: 'photo' };
}

/** Of GSTINs as they are read, which may begin with the code of a state that has none any more. */
function isStateCode(code: string): boolean {
  const number = Number(code);
  return (number >= 1 && number <= 38) || number === 97 || number === 99;
}

/** Why a GSTIN can't have been read right; empty when it is sound. */
export function gstinProblem(text: string): string {
  const gstin = cleanGstin(text);
  if (!gstin) return 'No GSTIN was read.';
  if (gstin.length !== 15) return `A GSTIN has 15 characters; ${gstin} has ${gstin.length}.`;
  if (!GSTIN_PATTERN.test(gstin)) return `${gstin} is not in the form of a GSTIN.`;
  const state = gstin.slice(0, 2);
  if (!isStateCode(state)) return `${gstin} starts with ${state}, which is no state's code.`;
  return isPossibleGstin(gstin) ? '' : `${gstin} fails the GSTIN check: a character was misread.`;
}

/** An account, with one of its addresses, that a bill can be from. */
export interface SupplierOption {
  label: string;
  address?: { gstin: string } | undefined;
}

export function supplierByGstin<Option extends SupplierOption>(
  options: readonly Option[],
  gstin: string,
): Option | undefined {
  const wanted = cleanGstin(gstin);
  return wanted ? options.find(option => optionGstin(option) === wanted) : undefined;
}

function optionGstin({ address }: SupplierOption): string {
  return cleanGstin(address?.gstin ?? '');
}

/** Whom a GSTIN may mean that no account has: one that differs by a misread character or two, or by the state. */
export function nearSuppliers<Option extends SupplierOption>(
  options: readonly Option[],
  gstin: string,
  count = 3,
): Option[] {
  const wanted = cleanGstin(gstin);
  return options
    .map(option => ({ option, distance: gstinDistance(optionGstin(option), wanted) }))
    .filter(({ distance }) => Number.isFinite(distance))
    .sort((a, b) => a.distance - b.distance || compareText(a.option.label, b.option.label))
    .slice(0, count)
    .map(({ option }) => option);
}

const MOST_MISREAD = 2;

function gstinDistance(gstin: string, wanted: string): number {
  if (!gstin || !wanted || gstin === wanted) return Number.POSITIVE_INFINITY;
  const misread = [...wanted].filter((character, index) => gstin[index] !== character).length;
  if (gstin.length === wanted.length && misread <= MOST_MISREAD) return misread;
  const pan = panOfGstin(wanted);
  return pan && panOfGstin(gstin) === pan ? MOST_MISREAD + 1 : Number.POSITIVE_INFINITY;
}
