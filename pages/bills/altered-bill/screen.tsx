import { useQuery } from '@tanstack/react-query';
import { getAlteredInvoice } from '@zarvo/native-contract/books/bills/bills';
import { DocumentPage } from '~/kit/document/document-page';
import { booksQuery } from '~/runtime/books/call-books';
import { InvoiceView } from '../bill/invoice-view';
import { AppTransactionsAlteredInvoicesInvoiceIdRoute as Route } from './route';

export function Screen() {
  const { invoiceId } = Route.useParams();
  const query = useQuery(booksQuery(getAlteredInvoice, { parameters: { id: invoiceId } }));
  return (
    <DocumentPage what="changed bill" query={query}>
      {version => <InvoiceView key={invoiceId} invoice={version} />}
    </DocumentPage>
  );
}
