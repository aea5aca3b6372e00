/*
 * Draws a group's open or folded mark, hidden from screen readers.
 */
import styles from './fold-mark.module.css';

export function FoldMark({ open }: { open: boolean }) {
  return (
    <span aria-hidden="true" className={styles.foldMark}>
      {open ? '▾' : '▸'}
    </span>
  );
}
