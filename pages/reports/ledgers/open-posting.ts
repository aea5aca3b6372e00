import { useNavigate } from '@tanstack/react-router';
import { useOpenBill } from '~/runtime/navigation/open-bill';

interface OpenedPosting {
  /** A bill's id, or else that of a voucher's posting. */
  invoice?: string;
  posting?: string;
}

/** Leads from a posting to the document behind it, where there is one to show. */
export function useOpenPosting(): (row: OpenedPosting) => void {
  const navigate = useNavigate();
  const openBill = useOpenBill();
  return ({ invoice, posting }) => {
    if (invoice) openBill(invoice);
    else if (posting) {
      const params = { voucherEntryId: posting };
      void navigate({ to: '/transactions/accounting/vouchers/entry/$voucherEntryId', params });
    }
  };
}
