import type { AnyRouter } from '@tanstack/react-router';
import { carriesPartyNumber, documentTypeWords, partyNumberLabel } from '@zarvo/bill-model/document-types';
import { getInvoice } from '@zarvo/native-contract/books/bills/bills';
import type { SavedInvoice } from '@zarvo/native-contract/books/documents/saved-invoice';
import { formatMoney } from '@zarvo/values/format';
import { Fragment, type MouseEvent } from 'react';
import { toast } from '~/kit/toast/toast';
import { callBooks } from '~/runtime/books/call-books';

/** Says at once that the bills are saved, and a moment later which they are, with links to them. */
export async function showBillSavedToast(
  ids: readonly string[],
  updated: boolean,
  router: AnyRouter,
): Promise<void> {
  const state = updated ? 'updated' : 'saved';
  const id = toast.success(`Bill ${state}`, { host: 'saving' });
  const read = await Promise.all(
    ids.map(bill => callBooks(getInvoice, { parameters: { id: bill } }).catch(() => null)),
  );
  const bills = read.filter(bill => bill !== null);
  if (!bills.length) return;
  const open = (event: MouseEvent<HTMLAnchorElement>) => {
    event.preventDefault();
    toast.close(id);
    void router.navigate({ href: event.currentTarget.pathname });
  };
  toast.success(
    <>
      {billsWord(bills)}{' '}
      {bills.map((bill, index) => (
        <Fragment key={bill.id}>
          {index > 0 && ', '}
          <a href={`/transactions/invoices/${bill.id}`} onClick={open}>
            {billNumber(bill)}
          </a>
        </Fragment>
      ))}{' '}
      {state}
    </>,
    { id, host: 'saving', detail: billsDetail(bills) },
  );
}

/** "Sale bill", or "2 sale bills". */
function billsWord(bills: readonly SavedInvoice[]): string {
  const word = documentTypeWords[bills[0]?.invoice_type ?? ''] ?? 'bill';
  return bills.length > 1
    ? `${bills.length} ${word.replace(/y$/, 'ie')}s`
    : word.charAt(0).toUpperCase() + word.slice(1);
}

function billNumber({ series, series_number, invoice_number }: SavedInvoice): string {
  return series_number ? `${series}${series_number}` : invoice_number;
}

function billsDetail(bills: readonly SavedInvoice[]): string {
  const [first, ...others] = bills;
  if (!first) return '';
  const party = first.party_details.name;
  const isOwnNumber = !others.length && carriesPartyNumber(first.invoice_type) && first.invoice_number !== '';
  return [
    isOwnNumber && `${partyNumberLabel(first.invoice_type)} ${first.invoice_number}`,
    others.every(bill => bill.party_details.name === party) && party,
    formatMoney(bills.reduce((sum, bill) => sum + bill.net_amount, 0)),
  ]
    .filter(Boolean)
    .join(' · ');
}
