/*
 * Opens a saved voucher in the entry form. The voucher, the series and the accounts are three
 * queries, and the nested pages pass their answers inwards, because the form's starting values are
 * made from all three.
 */
import { useQuery } from '@tanstack/react-query';
import type { AccountingVoucher } from '@zarvo/native-contract/books/vouchers/vouchers';
import { DocumentPage, type EditedDocument } from '~/kit/document/document-page';
import { accountsQuery } from '~/masters/account-queries';
import { accountName } from '~/masters/account-rules';
import { refSeriesQuery } from '~/runtime/books/list-records';
import { savedVoucherQuery } from '../saved-voucher-query';
import { AppTransactionsAccountingVouchersVoucherIdEditRoute as Route } from './route';
import { savedForm } from './voucher-draft-value';
import { VoucherEntry } from './voucher-entry';

const edited: EditedDocument<AccountingVoucher> = {};

/** A saved voucher that is changed. */
export function Screen() {
  const { voucherId } = Route.useParams();
  // All three are asked for here, side by side; asking inside the nested pages would make each
  // wait for the one before.
  const voucher = useQuery(savedVoucherQuery(voucherId));
  const series = useQuery(refSeriesQuery);
  const accounts = useQuery(accountsQuery);
  return (
    <DocumentPage what="voucher" query={voucher} newest edited={edited}>
      {detail => (
        <DocumentPage what="voucher" query={series}>
          {allSeries => (
            <DocumentPage what="voucher" query={accounts}>
              {listed => {
                const names = new Map(listed.map(account => [account.id, accountName(account)]));
                // The key ties the form to its voucher: another id mounts a new form, so nothing
                // typed for the last voucher carries over.
                return <VoucherEntry key={detail.id} saved={savedForm(detail, allSeries, names)} />;
              }}
            </DocumentPage>
          )}
        </DocumentPage>
      )}
    </DocumentPage>
  );
}
