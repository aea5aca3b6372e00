/*
 * Lays out the parts of a saved document: named sections, label and value lists, closing totals
 * and small tags. The parts hold no state and format no values; the caller hands in finished nodes
 * and these add markup and classes. Fields belong inside `DocFields`, whose `dl` gives their `dt`
 * and `dd` a meaning. Only the totals touch the layout outside themselves, by passing their footer
 * element to `useFootHeight`.
 */
import { type ReactNode, useRef } from 'react';
import { isBlank } from '../grid/column';
import { useFootHeight } from '../screen/foot-height';
import { classNames } from '../theme/class-names';
import styles from './document.module.css';

interface DocPartProps {
  /** The accessible name. */
  label: string;
  className?: string | undefined;
  children: ReactNode;
}

export function DocSection({ label, className, children }: DocPartProps) {
  return (
    <section aria-label={label} className={classNames(styles.section, className)}>
      {children}
    </section>
  );
}

/** Labels and values that fill the width. */
export function DocFields({ label, className, children }: DocPartProps) {
  return (
    <dl aria-label={label} className={classNames(styles.fields, className)}>
      {children}
    </dl>
  );
}

interface DocFieldProps {
  label: string;
  /**
   * Doubles as the name of the class looked up in the style module.
   */
  tone?: 'key' | 'normal' | 'muted';
  /** Its balance comes late: the field stands there without it, with room for it. */
  late?: boolean | undefined;
  className?: string | undefined;
  children: ReactNode;
}

/** A label with its value, and nothing at all without one; 0 is a value. */
export function DocField({ label, tone = 'normal', late, className, children }: DocFieldProps) {
  // A blank value with `late` still gives the label and an empty `dd`, so nothing moves when the
  // balance arrives.
  if (isBlank(children) && !late) return null;
  return (
    <div className={classNames(styles.field, className)}>
      <dt>{label}</dt>
      <dd className={classNames(styles[tone], late && styles.late)}>{children}</dd>
    </div>
  );
}

interface DocFigure {
  label: string;
  value: ReactNode;
  muted?: boolean;
}

interface DocTotalsProps {
  label: string;
  /**
   * Labels are the React keys, so no two figures may share one. Unlike a `DocField`, a figure with
   * a blank value keeps its line.
   */
  figures: readonly DocFigure[];
  netLabel?: string;
  /**
   * Nothing here adds up the figures: the caller keeps this in step with them.
   */
  net: ReactNode;
  children?: ReactNode;
}

export function DocTotals({ label, figures, netLabel = 'Net amount', net, children }: DocTotalsProps) {
  const foot = useRef<HTMLElement>(null);
  useFootHeight(foot);
  return (
    <footer ref={foot} className={styles.totals}>
      <dl aria-label={label} className={styles.fields}>
        {figures.map(figure => (
          <div key={figure.label} className={styles.field}>
            <dt>{figure.label}</dt>
            <dd className={figure.muted ? styles.muted : undefined}>{figure.value}</dd>
          </div>
        ))}
      </dl>
      <div className={styles.net}>
        <span>{netLabel}</span> <strong>{net}</strong>
      </div>
      {children}
    </footer>
  );
}

/**
 * The keys are also the tones that `DocTag` accepts, so a new look needs just an entry here.
 */
const TAG_LOOKS = { muted: styles.mutedTag, primary: styles.primaryTag, warn: styles.warnTag };

interface DocTagProps {
  tone?: keyof typeof TAG_LOOKS;
  children: ReactNode;
}

export function DocTag({ tone = 'muted', children }: DocTagProps) {
  return <span className={classNames(styles.tag, TAG_LOOKS[tone])}>{children}</span>;
}
