import { useQuery } from '@tanstack/react-query';
import { voucherToForm } from '@zarvo/bill-model/voucher-entry';
import { useMemo } from 'react';
import { DocumentPage } from '~/kit/document/document-page';
import { accountsQuery } from '~/masters/account-queries';
import { accountName } from '~/masters/account-rules';
import { refSeriesQuery } from '~/runtime/books/list-records';
import { savedVoucherQuery } from '../saved-voucher-query';
import { AppTransactionsAccountingVouchersVoucherIdEditRoute as Route } from './route';
import { VoucherEntry } from './voucher-entry';

/** A saved voucher that is changed. */
export function Screen() {
  const { voucherId } = Route.useParams();
  const voucher = useQuery(savedVoucherQuery(voucherId));
  const series = useQuery(refSeriesQuery);
  const accounts = useQuery(accountsQuery);
  const names = useMemo(
    () => accounts.data && new Map(accounts.data.map(account => [account.id, accountName(account)])),
    [accounts.data],
  );
  return (
    <DocumentPage what="voucher" query={voucher}>
      {detail => (
        <DocumentPage what="voucher" query={series}>
          {allSeries => (
            <DocumentPage what="voucher" query={accounts}>
              {() => {
                const { voucher: form } = voucherToForm(detail, allSeries, names ?? new Map());
                return <VoucherEntry key={detail.id} saved={{ detail, form }} />;
              }}
            </DocumentPage>
          )}
        </DocumentPage>
      )}
    </DocumentPage>
  );
}
