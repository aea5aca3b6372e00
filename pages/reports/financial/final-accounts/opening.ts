import { useNavigate } from '@tanstack/react-router';
import type { StatementKind, StatementLine, StatementLineKind } from './model';
import type { FinalAccountsSearch } from './route';

/** What Enter does on a line that is no single account, as the legend says it. */
const finalAccountsLinkLabels: Readonly<Partial<Record<StatementLineKind, string>>> = {
  closing_stock: 'Stock valuation',
  gross_profit: 'Trading account',
  gross_loss: 'Trading account',
  net_profit: 'Profit & loss',
  net_loss: 'Profit & loss',
  sundry_debtors: 'Trial balance',
  sundry_creditors: 'Trial balance',
  other_debtors: 'Trial balance',
  other_creditors: 'Trial balance',
};

const OWN_RESULTS: Readonly<Record<StatementKind, readonly StatementLineKind[]>> = {
  trading: ['gross_profit', 'gross_loss'],
  'profit-loss': ['net_profit', 'net_loss'],
  'balance-sheet': [],
};

/**
 * The legend's word for opening a line; empty where it leads nowhere, since a statement's own result is made of the
 * lines around it.
 */
export function linkLabel(statement: StatementKind, { kind, accountId }: StatementLine): string {
  if (accountId) return 'Ledger';
  return OWN_RESULTS[statement].includes(kind) ? '' : (finalAccountsLinkLabels[kind] ?? '');
}

/** Opens what a line is made of, up to the statement's day; `start` is where its period begins. */
export function useOpenStatementLine(search: FinalAccountsSearch, start: string) {
  const navigate = useNavigate();
  const { as_on_date, tax_mode, closing_stock } = search;
  const day = as_on_date ?? '';
  const period = { start_date: start || day, end_date: day };
  const statement = { as_on_date, tax_mode, closing_stock };

  return ({ kind, side, accountId }: StatementLine) => {
    if (accountId) {
      return navigate({ to: '/reports/financial-reports/ledger', search: { account: accountId, ...period } });
    }
    switch (kind) {
      case 'closing_stock':
        return navigate({
          to: '/reports/stock-reports/closing-stock-valuation',
          search: { as_on_date, tax_mode },
        });
      case 'gross_profit':
      case 'gross_loss':
        return navigate({ to: '/reports/financial-reports/trading-account', search: statement });
      case 'net_profit':
      case 'net_loss':
        return navigate({ to: '/reports/financial-reports/profit-and-loss', search: statement });
      default: {
        const parties = kind.startsWith('other') ? 'farmers' : 'sundry';
        const at = `group:${parties}-${side === 'dr' ? 'debtors' : 'creditors'}`;
        return navigate({ to: '/reports/financial-reports/trial-balance', search: { ...period, at } });
      }
    }
  };
}
