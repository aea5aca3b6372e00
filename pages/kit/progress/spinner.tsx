import styles from './spinner.module.css';

/** Stands before the text that says what is waited for. */
export function Spinner() {
  return <span aria-hidden="true" className={styles.spinner} />;
}
