import type { ReactNode } from 'react';
import { formatCount } from '~/kit/figures/formats';
import { classNames } from '~/kit/theme/class-names';
import { missingSizeNote } from './missing-size';
import type { StockNegative } from './stock-choices';
import styles from './stock-columns.module.css';

const NEGATIVE_NOTES: Readonly<Record<StockNegative, string>> = {
  show: '',
  hide: ' (left out)',
  only: ' (showing only these)',
};

/** A count that stands out as soon as it isn't 0. */
export function AlertStatus({ count, children }: { count: number; children: ReactNode }) {
  return (
    <span className={classNames(count > 0 && styles.alert)}>
      {formatCount(count)} {children}
    </span>
  );
}

/** Says how many items of a report are below zero, whether it shows them or not. */
export function BelowZeroStatus({ count, negative }: { count: number; negative: StockNegative }) {
  return <AlertStatus count={count}>below zero{NEGATIVE_NOTES[negative]}</AlertStatus>;
}

/** Names the items that count for nothing in litres, kilograms or tonnes. */
export function MissingSizeStatus({ items }: { items: readonly string[] }) {
  const note = missingSizeNote(items);
  return note && <span className={styles.belowZero}>{note}</span>;
}
