import { useRouter } from '@tanstack/react-router';
import { rememberRegister } from './register-return';

/** Opens a bill out of a report, to whose row its Back then leads. */
export function useOpenBill(): (invoiceId: string) => void {
  const router = useRouter();
  return invoiceId => {
    rememberRegister(invoiceId, router.history.location.href);
    void router.navigate({ to: '/transactions/invoices/$invoiceId', params: { invoiceId } });
  };
}
