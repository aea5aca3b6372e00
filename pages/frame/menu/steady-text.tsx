import styles from './steady-text.module.css';

/** A text that takes the room of its bold form, so that nothing beside it moves when it turns bold. */
export function SteadyText({ text }: { text: string }) {
  return (
    <span className={styles.steady} data-text={text}>
      {text}
    </span>
  );
}
