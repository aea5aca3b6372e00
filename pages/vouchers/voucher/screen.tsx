import { useQuery } from '@tanstack/react-query';
import { useState } from 'react';
import { DocumentPage } from '~/kit/document/document-page';
import { savedVoucherQuery } from '../saved-voucher-query';
import { AppTransactionsAccountingVouchersVoucherIdIndexRoute as Route } from './route';
import { VoucherView } from './voucher-view';

export function Screen() {
  const { voucherId } = Route.useParams();
  return <SavedVoucher key={voucherId} id={voucherId} />;
}

function SavedVoucher({ id }: { id: string }) {
  const [deleting, setDeleting] = useState(false);
  const query = useQuery({ ...savedVoucherQuery(id), enabled: !deleting });
  return (
    <DocumentPage what="voucher" query={query} newest>
      {voucher => <VoucherView voucher={voucher} onDeleting={setDeleting} />}
    </DocumentPage>
  );
}
