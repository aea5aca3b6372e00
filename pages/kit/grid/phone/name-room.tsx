import type { RefObject } from 'react';
import { classNames } from '../../theme/class-names';
import type { CardFigures, CardLayout } from '../card-layout';
import { useWidthRem } from '../column-layout';
import styles from './cards.module.css';
import { figureColumnWidth, titledFigureWidth } from './row-fields';

/** The least width for a name: with less room its words fall apart. */
const LEAST_NAME_REM = 8;

/** The widths of the places that a line has for figures at the right of its name. */
export function listFigureRems<Row>(
  { right, alternating }: CardFigures<Row>,
  rows: readonly Row[],
): readonly number[] {
  if (alternating.length) return [Math.max(...alternating.map(column => titledFigureWidth(column, rows)))];
  const rem = figureColumnWidth(right, rows);
  return right.map(() => rem);
}

/** The widths of the places that a card has for its large figures. */
export function leadFigureRems<Row>({ lead }: CardLayout<Row>, rows: readonly Row[]): readonly number[] {
  return lead.map(column =>
    lead.length === 1 ? titledFigureWidth(column, rows) : figureColumnWidth([column], rows),
  );
}

/** Whether a name can be read beside these figures, by what the `NameRuler` leaves for it. */
export function useNameRoom(ruler: RefObject<HTMLElement | null>): boolean {
  return useWidthRem(ruler) >= LEAST_NAME_REM;
}

interface NameRulerProps {
  ruler: RefObject<HTMLDivElement | null>;
  marks: boolean;
  opens: boolean;
  figureRems: readonly number[];
}

/** A card without texts that nobody sees: it has the figures beside the name, wherever the others show them. */
export function NameRuler({ ruler, marks, opens, figureRems }: NameRulerProps) {
  return (
    <div aria-hidden="true" className={classNames(styles.card, styles.ruler)}>
      {marks && <span className={styles.mark} />}
      <div className={classNames(styles.entry, styles.line)}>
        <div ref={ruler} className={styles.title} />
        {figureRems.map((rem, place) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: these are places.
          <span key={place} className={styles.slot} style={{ '--figure-width': `${rem}rem` }} />
        ))}
        {opens && <span className={styles.moreButton} />}
      </div>
    </div>
  );
}
