import { useNavigate } from '@tanstack/react-router';
import { stockLedgerSearch } from './stock-ledger-search';

/** Leads from a report's line to the ledger of its item. */
export function useOpenStockLedger(): (...line: Parameters<typeof stockLedgerSearch>) => void {
  const navigate = useNavigate();
  return (...line) =>
    void navigate({ to: '/reports/stock-reports/ledger', search: stockLedgerSearch(...line) });
}
