import type { AnyRouter } from '@tanstack/react-router';
import { CASH_PARTY_NAME } from '@zarvo/bill-model/bill-payload';
import {
  carriesPartyNumber,
  documentTypeWords,
  partyNumberLabel,
  paymentLabel,
} from '@zarvo/bill-model/document-types';
import { getInvoice } from '@zarvo/native-contract/books/bills/bills';
import type { SavedInvoice } from '@zarvo/native-contract/books/documents/saved-invoice';
import { capitalised, counted, formatMoney } from '@zarvo/values/format';
import { showSavedToast } from '~/entry/saved-toast';
import { callBooks } from '~/runtime/books/call-books';

export function showBillSavedToast(
  ids: readonly string[],
  updated: boolean,
  router: AnyRouter,
  { told = 'Bill', warning = '' }: { told?: string | undefined; warning?: string } = {},
): Promise<void> {
  const read = async () => {
    const bills = await readBills(ids);
    if (!bills.length) return null;
    return {
      word: billsWord(bills),
      documents: bills.map(bill => ({
        href: `/transactions/invoices/${bill.id}`,
        number: billNumber(bill),
      })),
      detail: billsDetail(bills),
    };
  };
  return showSavedToast({ told, state: updated ? 'updated' : 'saved', warning, read }, router);
}

/** Names these bills, for what is told of them later; empty where none can be read. */
export async function describeBills(ids: readonly string[]): Promise<string> {
  const bills = await readBills(ids);
  return bills.length ? [bills.map(billNumber).join(', '), billsDetail(bills)].join(' · ') : '';
}

async function readBills(ids: readonly string[]): Promise<SavedInvoice[]> {
  const found = await Promise.all(
    ids.map(id => callBooks(getInvoice, { parameters: { id } }).catch(() => null)),
  );
  return found.filter(bill => bill !== null);
}

/** What the bills are called: "Sale bill", or "2 sale bills". */
function billsWord(bills: readonly SavedInvoice[]): string {
  const word = documentTypeWords[bills[0]?.invoice_type ?? ''] ?? 'bill';
  return bills.length > 1 ? counted(bills.length, word) : capitalised(word);
}

function billNumber({ series, series_number, invoice_number }: SavedInvoice): string {
  return series_number ? `${series}${series_number}` : invoice_number;
}

function billsDetail(bills: readonly SavedInvoice[]): string {
  const [first, ...others] = bills;
  if (!first) return '';
  const party = first.party_details.name;
  const mode = first.payment_mode;
  // Who has forgotten to put a bill on credit sees it here.
  const isPaymentTold = party !== CASH_PARTY_NAME && others.every(bill => bill.payment_mode === mode);
  const isOwnNumber =
    !others.length &&
    carriesPartyNumber(first.invoice_type) &&
    !['', billNumber(first)].includes(first.invoice_number);
  return [
    isOwnNumber && `${partyNumberLabel(first.invoice_type)} ${first.invoice_number}`,
    others.every(bill => bill.party_details.name === party) && party,
    formatMoney(bills.reduce((sum, bill) => sum + bill.net_amount, 0)),
    isPaymentTold && paymentLabel(mode),
  ]
    .filter(Boolean)
    .join(' · ');
}
