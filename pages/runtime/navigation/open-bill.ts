import { useRouter } from '@tanstack/react-router';
import { rememberRegister } from './register-return';

const PLACES = {
  view: '/transactions/invoices/$invoiceId',
  edit: '/transactions/invoices/$invoiceId/edit',
} as const;

/** Opens a bill out of a report, as it is or for a change; its Back then leads to the report's row. */
export function useOpenBill(place: keyof typeof PLACES = 'view'): (invoiceId: string) => void {
  const router = useRouter();
  return invoiceId => {
    rememberRegister(router, invoiceId);
    void router.navigate({ to: PLACES[place], params: { invoiceId } });
  };
}
