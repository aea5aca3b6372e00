/*
 * Shows the outward bill entry for the key in the address, but only once the loaded series include
 * one with that key whose transaction type is of invoice type SIN. Failing that, it shows an error
 * and goes to the transactions page.
 */
import { useQuery } from '@tanstack/react-query';
import { useNavigate } from '@tanstack/react-router';
import { useEffect } from 'react';
import { toast } from '~/kit/toast/toast';
import { refSeriesQuery } from '~/runtime/books/list-records';
import { BillEntry } from './bill-entry';
import { AppTransactionsInvoiceOutwardNewMultiMultiKeyRoute as Route } from './route';

/** One sale over all the sale books that share a key. */
export function Screen() {
  const { multiKey } = Route.useParams();
  const navigate = useNavigate();
  const { data: series } = useQuery(refSeriesQuery);
  // Stays undefined until the series have loaded. The effect acts only on false, so nobody is sent
  // away while the list is still coming.
  const isKnown = series?.some(
    ({ multi_key, expand }) => multi_key === multiKey && expand?.transaction_type?.invoice_type === 'SIN',
  );
  useEffect(() => {
    if (isKnown !== false) return;
    toast.error('No sale bill books use this multi key.');
    void navigate({ to: '/transactions' });
  }, [isKnown, navigate]);
  return isKnown ? <BillEntry key={multiKey} direction="outward" multiKey={multiKey} /> : null;
}
