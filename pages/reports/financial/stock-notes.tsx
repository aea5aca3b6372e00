import { Link } from '@tanstack/react-router';
import type { StockNotes } from '@zarvo/native-contract/books/reports/financial/final-accounts';
import { formatFixedAmount } from '~/kit/figures/formats';
import { unvaluedNotes } from '../stock/unvalued-notes';
import { StatusAlert } from './status-alert';

const OPENING_STOCK = 'Opening Stock';

/** What a reader has to know of the stock behind a profit, as paper says it. */
export function stockNotes(notes: StockNotes | undefined): string[] {
  const { unvalued_stock, other_basis, unbooked_opening_stock: unbooked } = notes ?? {};
  return [
    ...(unvalued_stock ? unvaluedNotes(unvalued_stock) : []),
    ...(other_basis ? [otherBasisNote(other_basis)] : []),
    ...(unbooked ? [`${missingOpening(unbooked.value)} ${OPENING_STOCK} (2 A)`] : []),
  ];
}

/** The same below a statement: what makes its profit wrong stands out and leads to where it is mended. */
export function StockNotesStatus({ notes }: { notes: StockNotes | undefined }) {
  const { unvalued_stock, other_basis, unbooked_opening_stock: unbooked } = notes ?? {};
  return (
    <>
      {unvalued_stock && unvaluedNotes(unvalued_stock).map(note => <span key={note}>{note}</span>)}
      {other_basis && <StatusAlert>{otherBasisNote(other_basis)}</StatusAlert>}
      {unbooked && (
        <StatusAlert>
          {missingOpening(unbooked.value)}{' '}
          {unbooked.account_id ? (
            <Link
              to="/accounts/$accountId/edit"
              params={{ accountId: unbooked.account_id }}
              search={{ opening_balance: unbooked.value }}
            >
              {OPENING_STOCK}
            </Link>
          ) : (
            OPENING_STOCK
          )}{' '}
          (2 A)
        </StatusAlert>
      )}
    </>
  );
}

function missingOpening(value: number): string {
  return `Opening stock isn't counted: enter ${formatFixedAmount(value)} Dr as opening balance of`;
}

function otherBasisNote({ basis, profit }: NonNullable<StockNotes['other_basis']>): string {
  const [opening, closing] = basis === 'exclusive' ? ['without', 'with'] : ['with', 'without'];
  const error = `${formatFixedAmount(Math.abs(profit))} too ${profit < 0 ? 'low' : 'high'}`;
  return `Opening stock stands ${opening} GST and closing stock ${closing} it: the profit is ${error}`;
}
