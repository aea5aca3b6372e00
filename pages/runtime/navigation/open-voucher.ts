import { useRouter } from '@tanstack/react-router';
import { rememberRegister } from './register-return';

/** Opens a voucher out of a list; its Back then leads to the list's row. */
export function useOpenVoucher(): (voucherId: string) => void {
  const router = useRouter();
  return voucherId => {
    rememberRegister(router, voucherId);
    void router.navigate({ to: '/transactions/accounting/vouchers/$voucherId', params: { voucherId } });
  };
}
