import { formatCount } from '~/kit/figures/formats';
import { classNames } from '~/kit/theme/class-names';
import type { StockNegative } from './stock-choices';
import styles from './stock-columns.module.css';

const NEGATIVE_NOTES: Readonly<Record<StockNegative, string>> = {
  show: '',
  hide: ' (left out)',
  only: ' (showing only these)',
};

/** How many items a report has below zero, whether it shows them or not. */
export function BelowZeroStatus({ count, negative }: { count: number; negative: StockNegative }) {
  return (
    <span className={classNames(count > 0 && styles.alert)}>
      {formatCount(count)} below zero{NEGATIVE_NOTES[negative]}
    </span>
  );
}

export function MissingSizeStatus({ count }: { count: number }) {
  return (
    count > 0 && (
      <span className={styles.belowZero}>
        {formatCount(count)} items have no litres/kg size and show zero
      </span>
    )
  );
}
