import { isRecord } from '@zarvo/values/record';
import type { EinvoiceDocument } from './einvoice-document';
import { portalNote } from './portal-refusal';

/** An e-invoice as the portal answers it; times are Indian, YYYY-MM-DD HH:MM:SS. */
export interface PortalEinvoice {
  irn: string;
  acknowledgementNumber: string;
  acknowledgedAt: string;
  signedCode: string;
  isCancelled: boolean;
  ewayBill: PortalEwayBill | null;
}

export interface PortalEwayBill {
  number: string;
  generatedAt: string;
  /** Empty until a vehicle is named. */
  validTill: string;
  /** As the portal has worked it out; empty where it was given. */
  distance: string;
}

export function readEinvoice(result: unknown, info: unknown = null): PortalEinvoice | null {
  const text = reader(result);
  if (!text('Irn') || !text('SignedQRCode')) return null;
  return {
    irn: text('Irn'),
    acknowledgementNumber: text('AckNo'),
    acknowledgedAt: portalTime(text('AckDt')),
    signedCode: text('SignedQRCode'),
    isCancelled: text('Status') === 'CNL',
    ewayBill: readEwayBill(result, info),
  };
}

/** Whether an answer is about something that the portal hasn't cancelled. */
export function isOfActive(result: unknown): boolean {
  return reader(result)('Status') !== 'CNL';
}

/** In either of the portal's two layouts. */
export function readEwayBill(result: unknown, info: unknown = null): PortalEwayBill | null {
  const text = reader(result);
  const number = text('EwbNo') || text('ewayBillNo');
  if (!number || number === '0') return null;
  return {
    number,
    generatedAt: portalTime(text('EwbDt') || text('ewayBillDate')),
    validTill: portalTime(text('EwbValidTill') || text('validUpto')),
    distance: /(\d+)\s*KM/i.exec(portalNote(info, 'EWBPPD'))?.[1] ?? '',
  };
}

/** When the portal says it cancelled; empty where it doesn't. */
export function readCancelTime(result: unknown): string {
  const text = reader(result);
  return portalTime(text('CancelDate') || text('cancelDate'));
}

export function readTransporterName(result: unknown): string {
  const text = reader(result);
  return text('tradeName') || text('legalName');
}

/** The e-invoice that a refused duplicate is one of: all that the portal still tells of it, without its code. */
export function readDuplicate(result: unknown): PortalEinvoice | null {
  const found = Array.isArray(result) ? result.find(note => isRecord(note) && note.InfCd === 'DUPIRN') : null;
  const text = reader(found?.Desc);
  if (!text('Irn')) return null;
  return {
    irn: text('Irn'),
    acknowledgementNumber: text('AckNo'),
    acknowledgedAt: portalTime(text('AckDt')),
    signedCode: '',
    isCancelled: false,
    ewayBill: null,
  };
}

/** Whether an e-invoice that the portal has is of this sale, and not of another one under its number. */
export function isOfDocument({ signedCode }: PortalEinvoice, document: EinvoiceDocument): boolean {
  const text = reader(signedFacts(signedCode));
  const { DocDtls, BuyerDtls, ValDtls } = document;
  return (
    text('DocNo').toUpperCase() === DocDtls.No &&
    text('DocDt') === DocDtls.Dt &&
    text('BuyerGstin') === BuyerDtls.Gstin &&
    Math.abs(Number(text('TotInvVal')) - ValDtls.TotInvVal) < 0.01
  );
}

/** Other goods may come to the same total. Its code says no more of them than their number and the main one's code. */
export function hasGoodsOf({ signedCode }: PortalEinvoice, { ItemList }: EinvoiceDocument): boolean {
  const text = reader(signedFacts(signedCode));
  const isAmong = ItemList.some(({ HsnCd }) => HsnCd === text('MainHsnCode'));
  return isAmong && text('ItemCnt') === String(ItemList.length);
}

/** The middle part of the token holds a text that is JSON again. */
function signedFacts(signedCode: string): unknown {
  try {
    const payload = JSON.parse(Buffer.from(signedCode.split('.')[1] ?? '', 'base64url').toString());
    return JSON.parse(payload.data);
  } catch {
    return null;
  }
}

function reader(record: unknown): (name: string) => string {
  return name => {
    const value = isRecord(record) ? record[name] : null;
    return typeof value === 'string' || typeof value === 'number' ? String(value).trim() : '';
  };
}

const OLDER_TIME = /^(\d\d)\/(\d\d)\/(\d{4}) (\d\d?):(\d\d)(?::(\d\d))?\s*([AP]M)?$/i;

/** "14/08/2026 07:29:00 PM" becomes "2026-08-14 19:29:00"; the newer layout has that form already. */
function portalTime(text: string): string {
  const [, day, month, year, hour = '', minute, second = '00', half = ''] = OLDER_TIME.exec(text) ?? [];
  if (!day) return text.replace('T', ' ').slice(0, 19);
  const hours = half ? (Number(hour) % 12) + (half.toUpperCase() === 'PM' ? 12 : 0) : Number(hour);
  return `${year}-${month}-${day} ${String(hours).padStart(2, '0')}:${minute}:${second}`;
}
