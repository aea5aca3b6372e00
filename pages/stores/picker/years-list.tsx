/*
 * Draws the financial years of one company as a grid, in three columns or, on a phone, as one card
 * per year. It keeps no selection of its own: the chosen place comes in as a prop, and clicks,
 * keys and focus go back out through the handlers. Focus stays on the grid itself, and the active
 * row is told by its id, so the list is one tab stop. The layouts are split into two cell
 * components, while the row around them, with its id, selection and clicks, is the same for both.
 */
import { type KeyboardEvent, type RefObject, useId } from 'react';
import { keepInView } from '~/kit/choose/keep-in-view';
import { classNames } from '~/kit/theme/class-names';
import styles from './picker-list.module.css';
import type { StoreChoice, YearChoice } from './store-rows';

interface YearsListProps {
  listRef: RefObject<HTMLDivElement | null>;
  company: StoreChoice | undefined;
  /**
   * The place in the company's years, not a key. With no years useCompanyYear gives -1, which
   * matches no row, and the grid then names no active descendant.
   */
  index: number;
  phone: boolean;
  onKeyDown: (event: KeyboardEvent) => void;
  onFocus: () => void;
  onSelect: (index: number) => void;
  /**
   * Called on a double click for blocked years as well, so the receiver has to decide whether the
   * year may open.
   */
  onOpen: (index: number) => void;
}

export function YearsList({ listRef, company, index: selected, phone, ...on }: YearsListProps) {
  const id = useId();
  // No company and a company without years both give an empty list; only the second shows the
  // sentence about having no year yet.
  const years = company?.years ?? [];
  return (
    <div
      ref={listRef}
      role="grid"
      tabIndex={0}
      aria-label={company ? `Years of ${company.name}` : 'Years'}
      aria-activedescendant={years.length ? `${id}-${selected}` : undefined}
      className={styles.list}
      style={{ gridTemplateColumns: phone ? 'minmax(0, 1fr)' : 'max-content minmax(0, 1fr) max-content' }}
      onKeyDown={on.onKeyDown}
      onFocus={on.onFocus}
    >
      {!phone && years.length > 0 && (
        <div role="row" className={styles.titles}>
          <span role="columnheader">Year</span>
          <span role="columnheader">Opens as</span>
          <span role="columnheader">Latest backup</span>
        </div>
      )}
      {years.map((year, index) => (
        // biome-ignore lint/a11y/useKeyWithClickEvents: the list has the keys
        <div
          key={year.key}
          id={`${id}-${index}`}
          ref={index === selected ? keepInView : null}
          role="row"
          aria-selected={index === selected}
          data-blocked={year.blocked || undefined}
          className={styles.row}
          onClick={() => on.onSelect(index)}
          onDoubleClick={() => on.onOpen(index)}
        >
          {phone ? <PhoneYear year={year} /> : <YearCells year={year} />}
        </div>
      ))}
      {company && !years.length && <p className={styles.empty}>This company has no financial year yet.</p>}
    </div>
  );
}

/**
 * Returns a fragment so that the three cells are direct children of the row, in the order of the
 * column titles. For the open year the tag takes the place of the note, and the warning colour is
 * left off even when the year is blocked.
 */
function YearCells({ year }: { year: YearChoice }) {
  const { label, current, here, note, blocked, backup } = year;
  return (
    <>
      <span role="gridcell" className={styles.main}>
        <strong>{label}</strong>
        {current && <span className={styles.more}>current</span>}
      </span>
      <span role="gridcell" className={classNames(blocked && !here && styles.warning)}>
        {here ? <span className={styles.tag}>Open now</span> : note}
      </span>
      <span role="gridcell">{backup || 'None yet'}</span>
    </>
  );
}

/**
 * One cell holds everything, as a phone has no column titles; hence the backup text carries its
 * own word. Unlike the wide row, the note is shown beside the tag for the open year too.
 */
function PhoneYear({ year }: { year: YearChoice }) {
  const { label, current, here, note, blocked, backup } = year;
  return (
    <span role="gridcell" className={styles.card}>
      <span className={styles.main}>
        <strong className={styles.large}>{label}</strong>
        {current && <span className={styles.tag}>Current</span>}
        {here && <span className={styles.tag}>Open now</span>}
      </span>
      <span className={classNames(styles.more, blocked && styles.warning)}>{note}</span>
      <span className={styles.more}>{backup ? `Backup ${backup}` : 'No backup yet'}</span>
      {!here && !blocked && <span className={styles.chevron}>Open</span>}
    </span>
  );
}
