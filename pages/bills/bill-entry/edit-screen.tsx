import { useQuery, useQueryClient } from '@tanstack/react-query';
import { useLocation, useNavigate } from '@tanstack/react-router';
import { isBillType, isInwardType } from '@zarvo/bill-model/bill-line';
import type { SavedInvoice } from '@zarvo/native-contract/books/documents/saved-invoice';
import { useEffect, useEffectEvent, useState } from 'react';
import { DocumentPage, type EditedDocument } from '~/kit/document/document-page';
import { LoadingState } from '~/kit/screen/view-states';
import { filedReason, isHeld, mayChange } from '../filed-bill';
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
  // The saved bill has asked before it led here.
  const isAsked = useLocation().state.isOverDocument === true && !filedReason(bill);
  const [isFree, setIsFree] = useState(isAsked || !isHeld(bill));
  // What counts is the moment when the bill opens: what is filed only later takes no entry from under the user's hands.
  const [isOpen, setIsOpen] = useState(false);
  if (isFree && !isOpen && !bill.irn_details?.asked) setIsOpen(true);
  const type = bill.invoice_type;
  if (!isOpen) return <AskFirst bill={bill} onFree={() => setIsFree(true)} />;
  if (!isBillType(type)) return <NoteEntry saved={bill} />;
  return <BillEntry saved={bill} direction={isInwardType(type) ? 'inward' : 'outward'} />;
}

/** Asks what a filed bill needs to be asked, or leads back at once, so that nobody types what the books would refuse. */
function AskFirst({ bill, onFree }: { bill: SavedInvoice; onFree: () => void }) {
  const navigate = useNavigate();
  const queries = useQueryClient();
  const ask = useEffectEvent(async () => {
    if (await mayChange(queries, bill)) onFree();
    else {
      const params = { invoiceId: bill.id };
      await navigate({ to: '/transactions/invoices/$invoiceId', params, replace: true });
    }
  });
  useEffect(() => void ask(), []);
  return <LoadingState label="Asking about the bill" />;
}
