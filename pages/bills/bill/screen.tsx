import { useQuery } from '@tanstack/react-query';
import { useState } from 'react';
import { DocumentPage } from '~/kit/document/document-page';
import { savedBillQuery } from '../saved-bill-query';
import { InvoiceView } from './invoice-view';
import { AppTransactionsInvoicesInvoiceIdIndexRoute as Route } from './route';

export function Screen() {
  const { invoiceId } = Route.useParams();
  return <SavedBill key={invoiceId} id={invoiceId} />;
}

function SavedBill({ id }: { id: string }) {
  const [deleting, setDeleting] = useState(false);
  const query = useQuery({ ...savedBillQuery(id), enabled: !deleting });
  return (
    <DocumentPage what="bill" query={query} newest>
      {bill => <InvoiceView invoice={bill} onDeleting={setDeleting} />}
    </DocumentPage>
  );
}
