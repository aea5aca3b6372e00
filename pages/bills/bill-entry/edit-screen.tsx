import { useQuery } from '@tanstack/react-query';
import { useNavigate } from '@tanstack/react-router';
import { isBillType, isInwardType } from '@zarvo/bill-model/bill-line';
import type { SavedInvoice } from '@zarvo/native-contract/books/documents/saved-invoice';
import { useEffect, useState } from 'react';
import { DocumentPage, type EditedDocument } from '~/kit/document/document-page';
import { filedReason, sayWhyKept } from '../filed-bill';
import { NoteEntry } from '../note-entry/note-entry';
import { savedBillQuery } from '../saved-bill-query';
import { BillEntry } from './bill-entry';
import { AppTransactionsInvoicesInvoiceIdEditRoute as Route } from './route';

const edited: EditedDocument<SavedInvoice> = {};

/** A saved bill or note that is changed. */
export function Screen() {
  const { invoiceId } = Route.useParams();
  const query = useQuery(savedBillQuery(invoiceId));
  return (
    <DocumentPage what="bill" query={query} newest edited={edited}>
      {bill => <EditBill key={bill.id} bill={bill} />}
    </DocumentPage>
  );
}

function EditBill({ bill }: { bill: SavedInvoice }) {
  // The reason is that of the moment when the bill was opened: what is filed only later takes no entry from under the
  // user's hands.
  const [reason] = useState(() => filedReason(bill));
  const type = bill.invoice_type;
  if (reason) return <BackToFiled id={bill.id} reason={reason} />;
  if (!isBillType(type)) return <NoteEntry saved={bill} />;
  return <BillEntry saved={bill} direction={isInwardType(type) ? 'inward' : 'outward'} />;
}

/** Leads back from a filed bill at once, so that nobody types what the books would refuse. */
function BackToFiled({ id, reason }: { id: string; reason: string }) {
  const navigate = useNavigate();
  useEffect(() => {
    sayWhyKept(reason);
    void navigate({ to: '/transactions/invoices/$invoiceId', params: { invoiceId: id }, replace: true });
  }, [navigate, id, reason]);
  return null;
}
