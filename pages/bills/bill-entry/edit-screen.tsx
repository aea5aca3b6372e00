import { useQuery } from '@tanstack/react-query';
import { isBillType, isInwardType } from '@zarvo/bill-model/bill-line';
import { DocumentPage } from '~/kit/document/document-page';
import { NoteEntry } from '../note-entry/note-entry';
import { savedBillQuery } from '../saved-bill-query';
import { BillEntry } from './bill-entry';
import { AppTransactionsInvoicesInvoiceIdEditRoute as Route } from './route';

/** A saved bill or note that is changed. */
export function Screen() {
  const { invoiceId } = Route.useParams();
  const query = useQuery(savedBillQuery(invoiceId));
  return (
    <DocumentPage what="bill" query={query} newest>
      {bill => {
        const type = bill.invoice_type;
        if (!isBillType(type)) return <NoteEntry key={bill.id} saved={bill} />;
        return <BillEntry key={bill.id} saved={bill} direction={isInwardType(type) ? 'inward' : 'outward'} />;
      }}
    </DocumentPage>
  );
}
