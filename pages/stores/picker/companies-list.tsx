/*
 * Shows the companies as a grid in which the grid itself holds the focus and the rows never do. It
 * keeps no choice of its own: clicks and keys go out through the callbacks, and the selected
 * company comes back as a prop. A wide window gets columns with titles, a phone one card for each
 * company.
 */
import { counted } from '@zarvo/values/format';
import { type KeyboardEvent, type RefObject, useId } from 'react';
import { keepInView } from '~/kit/choose/keep-in-view';
import { ForwardIcon } from '~/kit/fields/icons';
import styles from './picker-list.module.css';
import type { StoreChoice } from './store-rows';

interface CompaniesListProps {
  listRef: RefObject<HTMLDivElement | null>;
  companies: readonly StoreChoice[];
  /**
   * Compared by identity, so it must be the very object that stands in companies. It may be
   * missing there, as when the find text hides it; then no row is marked and the grid names no
   * active row.
   */
  selected: StoreChoice | undefined;
  /** The text that stands there without any company. */
  emptyText: string;
  phone: boolean;
  onKeyDown: (event: KeyboardEvent) => void;
  onFocus: () => void;
  onSelect: (company: StoreChoice) => void;
  /**
   * Runs on a double click, after onSelect has already run for the single clicks in it.
   */
  onOpen: (company: StoreChoice) => void;
}

export function CompaniesList(props: CompaniesListProps) {
  const { listRef, companies, selected, emptyText, phone } = props;
  const id = useId();
  // A column appears as soon as one listed company has a value for it, so the columns can change
  // while the find text narrows the list.
  const withPlace = companies.some(({ place }) => place);
  const withGstin = companies.some(({ gstin }) => gstin);
  const columns = ['Company', ...(withPlace ? ['Place'] : []), ...(withGstin ? ['GSTIN'] : [])];
  // Must have as many tracks as there are columns, in the same order as the cells of a row. With
  // places but no GSTIN this gives “minmax(0, 2fr) minmax(0, 1fr)”.
  const tracks = ['minmax(0, 2fr)', withPlace && 'minmax(0, 1fr)', withGstin && 'max-content']
    .filter(Boolean)
    .join(' ');
  return (
    <div
      ref={listRef}
      role="grid"
      tabIndex={0}
      aria-label="Companies"
      aria-activedescendant={selected && companies.includes(selected) ? `${id}-${selected.key}` : undefined}
      className={styles.list}
      style={{ gridTemplateColumns: phone ? 'minmax(0, 1fr)' : tracks }}
      onKeyDown={props.onKeyDown}
      onFocus={props.onFocus}
    >
      {!phone && companies.length > 0 && (
        <div role="row" className={styles.titles}>
          {columns.map(title => (
            <span key={title} role="columnheader">
              {title}
            </span>
          ))}
        </div>
      )}
      {companies.map(company => (
        // biome-ignore lint/a11y/useKeyWithClickEvents: the list has the keys
        <div
          key={company.key}
          id={`${id}-${company.key}`}
          ref={company === selected ? keepInView : null}
          role="row"
          aria-selected={company === selected}
          data-here={company.here || undefined}
          className={styles.row}
          onClick={() => props.onSelect(company)}
          onDoubleClick={() => props.onOpen(company)}
        >
          {phone ? (
            <PhoneCompany company={company} />
          ) : (
            <>
              <span role="gridcell" className={styles.main}>
                <strong>{company.name}</strong>
                {company.here && <span className={styles.tag}>Open now</span>}
              </span>
              {withPlace && <span role="gridcell">{company.place}</span>}
              {withGstin && <span role="gridcell">{company.gstin}</span>}
            </>
          )}
        </div>
      ))}
      {!companies.length && <p className={styles.empty}>{emptyText}</p>}
    </div>
  );
}

/**
 * Puts everything in a single cell, as the phone grid has one track. Empty parts are dropped
 * before joining, so a company without a GSTIN shows no stray dot between its place and its count
 * of years.
 */
function PhoneCompany({ company }: { company: StoreChoice }) {
  const { name, here, place, gstin, years } = company;
  const count = counted(years.length, 'year');
  return (
    <span role="gridcell" className={styles.card}>
      <span className={styles.main}>
        <strong>{name}</strong>
        {here && <span className={styles.tag}>Open now</span>}
      </span>
      <span className={styles.more}>{[place, gstin, count].filter(Boolean).join(' · ')}</span>
      <span className={styles.chevron}>
        <ForwardIcon />
      </span>
    </span>
  );
}
