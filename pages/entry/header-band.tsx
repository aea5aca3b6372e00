import { formatMoney } from '@zarvo/values/format';
import type { ReactNode } from 'react';
import { Field } from '~/kit/fields/field';
import { classNames } from '~/kit/theme/class-names';
import styles from './header-band.module.css';
import { PHONE_FIELD_GRID } from './header-fields';

/** Two fields of this width and the gap between them fill the column of terms. */
export const HALF_COLUMN = '10.75rem';
export const WHOLE_COLUMN = '22rem';

interface HeaderBandProps {
  label: string;
  /** The narrow column: book, dates and payment. */
  terms: ReactNode;
  /** The wide column: whom the document is about. */
  children: ReactNode;
}

/** The fields over the lines, in two columns where there is room. */
export function HeaderBand({ label, terms, children }: HeaderBandProps) {
  return (
    <section aria-label={label} className={styles.band}>
      <div className={styles.columns}>
        <div className={classNames(PHONE_FIELD_GRID, styles.terms)}>{terms}</div>
        <div className={PHONE_FIELD_GRID}>{children}</div>
      </div>
    </section>
  );
}

interface HeaderFactProps {
  label: string;
  id?: string;
  children: ReactNode;
}

/** What stands in the header and can't be typed. */
export function HeaderFact({ label, id, children }: HeaderFactProps) {
  return (
    <Field label={label}>
      <output id={id} className={styles.fact}>
        {children}
      </output>
    </Field>
  );
}

interface BalanceFactProps {
  label?: string;
  /** The amount, above zero in debit; null when it isn't known. */
  amount: number | null;
  /** The balance is a party's: what it owes stands out. */
  ofParty?: boolean;
}

export function BalanceFact({ label = 'Bal.', amount, ofParty = false }: BalanceFactProps) {
  const side = amount ? (amount > 0 ? ' Dr' : ' Cr') : '';
  return (
    <Field label={label}>
      <output
        aria-live="polite"
        className={classNames(
          styles.fact,
          styles.balance,
          ofParty && amount !== null && amount > 0 && styles.owed,
        )}
      >
        {amount === null ? '—' : formatMoney(Math.abs(amount)) + side}
      </output>
    </Field>
  );
}

/** A note of what the books recorded with the document, which its entry doesn't change. */
export function HeaderNote({ children }: { children: ReactNode }) {
  return <p className={styles.recorded}>{children}</p>;
}
