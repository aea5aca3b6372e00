/*
 * Lists the account's companies as buttons and hands the one that is clicked to the caller as its
 * whole row. The rows are worked out anew on each render from the directory, with the open company
 * marked. Key presses bubble from the focused button to the section, where one handler moves the
 * focus among the buttons.
 */
import { type KeyboardEvent, useEffect, useRef } from 'react';
import { classNames } from '~/kit/theme/class-names';
import { type StoreChoice, storeRows } from './picker/store-rows';
import styles from './shared-company-choice.module.css';
import type { StoreDirectory } from './store-directory';
import { todayIst } from './years';

interface SharedCompanyChoiceProps {
  account: StoreDirectory;
  /** The id of the company whose books are open, or empty. */
  openStoreId: string;
  onChoose: (company: StoreChoice) => void;
}

/** Asks which company shared files are for. */
export function SharedCompanyChoice({ account, openStoreId, onChoose }: SharedCompanyChoiceProps) {
  const list = useRef<HTMLElement>(null);
  // Runs on mounting and not on later renders, so a refreshed list doesn't pull the focus back to
  // the top. With no companies there is no button, and nothing happens.
  useEffect(() => list.current?.querySelector('button')?.focus(), []);
  const open = { storeId: openStoreId, ledgerId: '' };
  const companies = storeRows(account.stores, account.input, todayIst(account.now), open);
  return (
    <section ref={list} aria-labelledby="shared-company" onKeyDown={moveByArrow}>
      <h2 id="shared-company" className={styles.heading}>
        Which company is it for?
      </h2>
      <div className={styles.companies}>
        {companies.map(company => {
          const { key, name, place, gstin, here, keeper } = company;
          return (
            <button
              key={key}
              type="button"
              className={classNames(styles.company, here && styles.open)}
              onClick={() => onChoose(company)}
            >
              <b>{name}</b>
              {here && <span className={styles.tag}>Open now</span>}
              <span className={styles.more}>{[place, gstin].filter(Boolean).join(' · ')}</span>
              <span className={styles.more}>{keeper}</span>
            </button>
          );
        })}
      </div>
    </section>
  );
}

function moveByArrow(event: KeyboardEvent): void {
  const { target, key } = event;
  if (!(target instanceof HTMLElement)) return;
  // Undefined means another key, which passes through untouched; null means an arrow at either end
  // of the list, such as ArrowUp on the first company. That arrow is still swallowed, but the
  // focus stays.
  const next = { ArrowDown: target.nextElementSibling, ArrowUp: target.previousElementSibling }[key];
  if (next === undefined) return;
  event.preventDefault();
  event.stopPropagation();
  if (next instanceof HTMLElement) next.focus();
}
