import type { AnyRouter } from '@tanstack/react-router';
import { documentTypeWords } from '@zarvo/bill-model/document-types';
import { voucherSummary } from '@zarvo/bill-model/voucher-summary';
import { getInvoice } from '@zarvo/native-contract/books/bills/bills';
import { getAccountingVoucher } from '@zarvo/native-contract/books/vouchers/vouchers';
import type { ForwardedSave } from '@zarvo/native-contract/bridge';
import { actorLabel } from '@zarvo/native-contract/saved-documents';
import { formatMoney } from '@zarvo/values/format';
import { toast } from '~/kit/toast/toast';
import { callBooks } from '~/runtime/books/call-books';
import {
  lateSavedMessage,
  outdatedSavedMessage,
  type SavedEntry,
  type SavedKind,
  savedEntriesSummary,
} from '~/runtime/saves/saved-entries';

/** What a toast says of one saved document. */
export interface SavedDocumentBrief extends SavedEntry {
  open: (router: AnyRouter) => void;
}

export const SAVED_TOAST_MS = 15_000;

export const voucherPurposeWords = { receipt: 'receipt', payment: 'payment', journal: 'journal entry' };

export async function savedDocumentBrief(kind: SavedKind, id: string): Promise<SavedDocumentBrief> {
  if (kind === 'voucher') return voucherBrief(id);
  const bill = await callBooks(getInvoice, { parameters: { id } });
  return {
    word: documentTypeWords[bill.invoice_type] ?? 'bill',
    number: bill.invoice_number,
    party: bill.party_details.name,
    amount: formatMoney(bill.net_amount),
    open: opens(`/transactions/invoices/${id}`),
  };
}

async function voucherBrief(id: string): Promise<SavedDocumentBrief> {
  const voucher = await callBooks(getAccountingVoucher, { parameters: { id } });
  const { purpose, parties, debit, amount } = voucherSummary(voucher);
  const isNote = /^[CD]N[IR]$/.test(voucher.adjustment_type);
  return {
    word: (isNote && documentTypeWords[voucher.adjustment_type]) || voucherPurposeWords[purpose],
    number: voucher.voucher_number,
    party: parties[0]?.name ?? '',
    amount: formatMoney(purpose === 'journal' ? debit : amount),
    open: opens(`/transactions/accounting/vouchers/${id}`),
  };
}

function opens(href: string): SavedDocumentBrief['open'] {
  return router => void router.navigate({ href });
}

interface LateSave {
  noun: string;
  kind: SavedKind;
  ids: readonly string[];
  /** The user has changed the entry since it went out. */
  outdated: boolean;
  /** What else the user should know of the document; may be empty. */
  warning: string;
}

/** Tells that a save that was reported as unconfirmed has turned out to be in the books. */
export async function showLateSavedToast(
  { noun, kind, ids, outdated, warning }: LateSave,
  router: AnyRouter,
): Promise<void> {
  const [id] = ids;
  const brief = id ? await savedDocumentBrief(kind, id).catch(() => null) : null;
  const number = brief?.number ?? '';
  const action = {
    ...(brief && { action: { label: 'Open', run: () => brief.open(router) } }),
    ...(warning && { detail: warning }),
  };
  const message = (outdated ? outdatedSavedMessage : lateSavedMessage)(noun, number, ids.length);
  if (outdated) toast.warning(message, { durationMs: 0, ...action });
  else toast.success(message, { durationMs: SAVED_TOAST_MS, ...action });
}

/** Tells that another device has saved something through this one. */
export async function showForwardedSaveToast(
  { actor, kind, ids }: ForwardedSave,
  router: AnyRouter,
): Promise<void> {
  // A document that can't be read any more is told without its particulars.
  const briefs = await Promise.all(ids.map(id => savedDocumentBrief(kind, id))).catch(() => []);
  const [first] = briefs;
  toast.info(savedEntriesSummary(actorLabel(actor), briefs, kind), {
    durationMs: SAVED_TOAST_MS,
    ...(first && { action: { label: 'Open', run: () => first.open(router) } }),
  });
}
