import { useNavigate } from '@tanstack/react-router';
import { stockLedgerSearch } from './stock-ledger-search';

/** Opens the stock ledger of a line's item. */
export function useOpenStockLedger(): (...line: Parameters<typeof stockLedgerSearch>) => void {
  const navigate = useNavigate();
  return (...line) =>
    void navigate({ to: '/reports/stock-reports/ledger', search: stockLedgerSearch(...line) });
}
