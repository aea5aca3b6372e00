/*
 * Keeps the chosen view under a key of its own for each grid and draws the buttons that change it.
 * `VIEWS` feeds the type, the check of stored text and the buttons, so a new entry there reaches
 * all three.
 */
import type { ReactNode } from 'react';
import { classNames } from '../../theme/class-names';
import { CardsIcon, ListIcon, TableIcon } from '../grid-icons';
import { useStoredState } from '../stored-state';
import styles from './phone-view.module.css';

const VIEWS = [
  { id: 'list', title: 'List', icon: <ListIcon /> },
  { id: 'cards', title: 'Cards', icon: <CardsIcon /> },
  { id: 'table', title: 'Table', icon: <TableIcon /> },
] as const satisfies { id: string; title: string; icon: ReactNode }[];

type PhoneView = (typeof VIEWS)[number]['id'];

const storedForm = {
  // Stored text may be missing or name a view that doesn't exist, so it is looked up instead of
  // cast: `table` gives `table`, while null or an unknown word gives `list`.
  parse: (text: string | null): PhoneView => VIEWS.find(view => view.id === text)?.id ?? 'list',
  format: (view: PhoneView) => view,
};

/** The view that the user chose for this grid on this phone. */
export function usePhoneView(storageKey: string): [PhoneView, (view: PhoneView) => void] {
  return useStoredState(`zarvo-phone-view:${storageKey}`, storedForm);
}

export function ViewSwitch({ view, onChoose }: { view: PhoneView; onChoose: (view: PhoneView) => void }) {
  return (
    <div role="group" aria-label="View" className={styles.views}>
      {VIEWS.map(({ id, title, icon }) => (
        <button
          key={id}
          type="button"
          title={title}
          aria-label={title}
          aria-pressed={id === view}
          className={classNames(styles.view, id === view && styles.chosen)}
          onClick={() => onChoose(id)}
        >
          {icon}
        </button>
      ))}
    </div>
  );
}
