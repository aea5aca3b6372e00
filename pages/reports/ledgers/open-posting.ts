import { useNavigate } from '@tanstack/react-router';

interface OpenedPosting {
  /** A bill's id, or else that of a voucher's posting. */
  invoice?: string;
  posting?: string;
}

/** Leads from a posting to the document behind it, where there is one to show. */
export function useOpenPosting(): (row: OpenedPosting) => void {
  const navigate = useNavigate();
  return ({ invoice, posting }) => {
    if (invoice) {
      void navigate({ to: '/transactions/invoices/$invoiceId', params: { invoiceId: invoice } });
    } else if (posting) {
      const params = { voucherEntryId: posting };
      void navigate({ to: '/transactions/accounting/vouchers/entry/$voucherEntryId', params });
    }
  };
}
