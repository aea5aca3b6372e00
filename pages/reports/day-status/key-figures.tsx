/*
 * Draws the row of linked tiles with the day's money figures. Account figures and trade figures
 * arrive separately, and each may be known, still loading or failed. Small helpers turn that state
 * into a tile's text, so that a figure not yet read is never shown as zero, and each tile leads to
 * the book, statement or bills behind its figure.
 */
import { Link, type LinkProps } from '@tanstack/react-router';
import { formatMoney } from '@zarvo/values/format';
import { formatCount } from '~/kit/figures/formats';
import { classNames } from '~/kit/theme/class-names';
import type { DayFigures } from './day-figures';
import styles from './day-status.module.css';

/** A figure that is read on its own: null while it isn't known, "failed" when it couldn't be read. */
type Known<Value> = Value | 'failed' | null;

export interface DayTrade {
  sales: number;
  salesCount: number;
  purchases: number;
  purchasesCount: number;
}

/**
 * Two separate states: when the bills can't be read, the balances still show, and the other way
 * round.
 */
interface KeyFiguresProps {
  day: string;
  figures: Known<DayFigures>;
  trade: Known<DayTrade>;
}

export function KeyFigures({ day, figures, trade }: KeyFiguresProps) {
  // Limits the bill list to one type and to the same single day, so it opens on the bills that the
  // tile counted.
  const billsOf = (type: string): Target => ({
    to: '/transactions/invoices',
    search: { invoice_types: type, start_date: day, end_date: day },
  });
  return (
    <nav aria-label="Key figures" className={styles.figures}>
      <div className={styles.tiles}>
        <Tile
          label="Cash in hand"
          value={tell(figures, ({ cash }) => withSide(cash))}
          target={{ to: '/reports/financial-reports/cash-book' }}
        />
        <Tile
          label="Bank"
          value={tell(figures, ({ bank }) => withSide(bank))}
          below={loansText(figures)}
          target={{ to: '/reports/financial-reports/bank-book' }}
        />
        <Tile
          label={withCount('To receive', figures, ({ receivableCount }) => receivableCount)}
          value={tell(figures, ({ receivable }) => formatMoney(receivable))}
          target={{ to: '/reports/special-reports/customer-outstanding-statement' }}
          isDue
        />
        <Tile
          label={withCount('To pay', figures, ({ payableCount }) => payableCount)}
          value={tell(figures, ({ payable }) => formatMoney(payable))}
          target={{ to: '/reports/special-reports/supplier-outstanding-statement' }}
        />
        <Tile
          label={withCount('Sales today', trade, ({ salesCount }) => salesCount)}
          value={tell(trade, ({ sales }) => formatMoney(sales))}
          target={billsOf('SIN')}
        />
        <Tile
          label={withCount('Purchases today', trade, ({ purchasesCount }) => purchasesCount)}
          value={tell(trade, ({ purchases }) => formatMoney(purchases))}
          target={billsOf('PIN')}
        />
      </div>
    </nav>
  );
}

type Target = Pick<LinkProps, 'to' | 'search'>;

/**
 * Label and value come as finished texts; a tile knows nothing of loading or failure.
 */
interface TileProps {
  label: string;
  value: string;
  /** A smaller line that belongs to the figure; empty without any. */
  below?: string;
  target: Target;
  isDue?: boolean;
}

/**
 * The whole tile is one link, so its accessible name joins label and value, as in "Cash in hand
 * ₹0.00".
 */
function Tile({ label, value, below, target, isDue = false }: TileProps) {
  return (
    <Link {...target} className={styles.tile}>
      <span className={styles.label}>{label}</span>
      <span className={classNames(styles.value, isDue && styles.due)}>{value}</span>
      {below && <span className={styles.label}>{below}</span>}
    </Link>
  );
}

/**
 * Both states without a value are dealt with first, so the text function gets a real one; 0 is a
 * value and is formatted.
 */
function tell<Value>(known: Known<Value>, text: (value: Value) => string): string {
  if (known === 'failed') return '—';
  return known === null ? '…' : text(known);
}

/**
 * Compares with undefined and not with zero: loans that add up to 0 still get their line, while a
 * shop without loan accounts gets none.
 */
function loansText(figures: Known<DayFigures>): string {
  if (figures === null || figures === 'failed' || figures.bankLoans === undefined) return '';
  return `Loans ${withSide(figures.bankLoans)}`;
}

/**
 * Leaves the count out until it is known, so the label doesn't first claim (0); a known count of
 * zero does show.
 */
function withCount<Value>(label: string, known: Known<Value>, count: (value: Value) => number): string {
  return known === null || known === 'failed' ? label : `${label} (${formatCount(count(known))})`;
}

/**
 * The side replaces the minus sign: -50 becomes ₹50.00 Cr and 50 becomes ₹50.00 Dr. Zero belongs
 * to neither side and gets no suffix.
 */
function withSide(balance: number): string {
  const side = balance > 0 ? ' Dr' : ' Cr';
  return formatMoney(Math.abs(balance)) + (balance ? side : '');
}
