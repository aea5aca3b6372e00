import { useRouter } from '@tanstack/react-router';
import { useOpenBill } from '~/runtime/navigation/open-bill';
import { rememberRegister } from '~/runtime/navigation/register-return';

interface OpenedPosting {
  /** The id of the bill; a voucher is found by the id of its posting. */
  invoice?: string;
  posting?: string;
}

/** Leads from a posting to the document behind it, where there is one to show, and back to its row. */
export function useOpenPosting(): (row: OpenedPosting) => void {
  const router = useRouter();
  const openBill = useOpenBill();
  return ({ invoice, posting }) => {
    if (invoice) openBill(invoice);
    else if (posting) {
      const params = { voucherEntryId: posting };
      rememberRegister(router, posting);
      void router.navigate({ to: '/transactions/accounting/vouchers/entry/$voucherEntryId', params });
    }
  };
}
