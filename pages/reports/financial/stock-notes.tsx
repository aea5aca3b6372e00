import { Link } from '@tanstack/react-router';
import type {
  StockNotes,
  UnbookedOpeningStock,
} from '@zarvo/native-contract/books/reports/financial/final-accounts';
import { formatBalance, formatFixedAmount } from '~/kit/figures/formats';
import { KeyedText } from '~/kit/keyboard/key-hint';
import { unvaluedNotes } from '../stock/unvalued-notes';
import { StatusAlert } from './status-alert';

const OPENING_STOCK = 'Opening Stock';

/**
 * What a reader has to know of the stock behind a profit, in sentences for paper. One may be that an account has
 * another amount than its goods are worth: the books may have been signed so.
 */
export function stockNotes(notes: StockNotes | undefined): string[] {
  const { unvalued_stock, other_basis, booked_closing_stock, unbooked_opening_stock: unbooked } = notes ?? {};
  return [
    ...(unvalued_stock ? unvaluedNotes(unvalued_stock) : []),
    ...(other_basis ? [otherBasisNote(other_basis)] : []),
    ...(booked_closing_stock ? [bookedTwiceNote(booked_closing_stock)] : []),
    ...(unbooked && !unbooked.booked ? [openingNote(unbooked).join(` ${OPENING_STOCK} `)] : []),
  ];
}

/**
 * The same notes below a statement on the screen: what makes its profit wrong stands out and leads to where it is
 * mended.
 */
export function StockNotesStatus({ notes }: { notes: StockNotes | undefined }) {
  const { unvalued_stock, other_basis, booked_closing_stock, unbooked_opening_stock: unbooked } = notes ?? {};
  return (
    <>
      {unvalued_stock && unvaluedNotes(unvalued_stock).map(note => <span key={note}>{note}</span>)}
      {other_basis && <StatusAlert>{otherBasisNote(other_basis)}</StatusAlert>}
      {booked_closing_stock && <StatusAlert>{bookedTwiceNote(booked_closing_stock)}</StatusAlert>}
      {unbooked && <OpeningStockAlert unbooked={unbooked} />}
    </>
  );
}

export function OpeningStockAlert({ unbooked }: { unbooked: UnbookedOpeningStock }) {
  const { account_id, opening_balance } = unbooked;
  const [before, after] = openingNote(unbooked);
  return (
    <StatusAlert>
      {before}
      {after && (
        <>
          {' '}
          <OpeningLink account={account_id} balance={opening_balance}>
            {OPENING_STOCK}
          </OpeningLink>{' '}
          <KeyedText>{after}</KeyedText>
        </>
      )}
    </StatusAlert>
  );
}

interface OpeningLinkProps {
  account: string;
  balance: number | null;
  children: string;
}

/** The name of an account, which leads to its form with the opening balance filled in. */
export function OpeningLink({ account, balance, children }: OpeningLinkProps) {
  if (!account || balance === null) return children;
  return (
    <Link
      to="/accounts/$accountId/edit"
      params={{ accountId: account }}
      search={{ opening_balance: balance }}
    >
      {children}
    </Link>
  );
}

/**
 * The sentence on a wrong opening stock, in two parts around the name of the account that is to be changed. There is no
 * second part where last year's books are to be changed instead.
 */
function openingNote({
  booked,
  value,
  opening_balance,
}: UnbookedOpeningStock): [before: string, after?: string] {
  const difference = `${OPENING_STOCK} has ${formatBalance(booked)} and its goods are worth ${formatFixedAmount(value)}: the profit is ${tooMuch(value - booked)}`;
  if (opening_balance === null) {
    return [
      `${difference}. Enter the stock or its price in last year's books: both openings come over from there`,
    ];
  }
  const cause = booked ? `${difference}. Enter` : "Opening stock isn't counted: enter";
  return [`${cause} ${formatBalance(opening_balance)} as opening balance of`, '(2 A)'];
}

function otherBasisNote({ basis, profit }: NonNullable<StockNotes['other_basis']>): string {
  const [opening, closing] = basis === 'exclusive' ? ['without', 'with'] : ['with', 'without'];
  return `Opening stock stands ${opening} GST and closing stock ${closing} it: the profit is ${tooMuch(profit)}`;
}

function bookedTwiceNote(amount: number): string {
  return `Closing stock stands in the accounts and in the valuation: the profit is ${tooMuch(amount)}. Delete its entry: the stock is counted without it.`;
}

function tooMuch(profit: number): string {
  return `${formatFixedAmount(Math.abs(profit))} too ${profit < 0 ? 'low' : 'high'}`;
}
