import { Link } from '@tanstack/react-router';
import type { ReactNode } from 'react';
import styles from './missing-book.module.css';

interface MissingBookProps {
  /** The company has no book of any kind: those of a new one are made together. */
  ofCompany: boolean;
  /** A link to where the one missing book is made. */
  children: ReactNode;
}

/** Without a book an entry gets no number: it can't be saved before there is one. */
export function MissingBook({ ofCompany, children }: MissingBookProps) {
  return (
    <p role="alert" className={styles.missing}>
      {ofCompany ? (
        <>
          These books have no bill books yet. <Link to="/settings/company">Tick what the shop sells</Link>{' '}
          (menu 8 A), then come back.
        </>
      ) : (
        children
      )}
    </p>
  );
}
