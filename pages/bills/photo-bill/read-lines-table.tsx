import type { ReadChargeEntry, ReadLineEntry } from '@zarvo/bill-model/bill-read/read-entries';
import type { ReadLinesContext } from './lines-context';
import { ReadChargeRow } from './read-charge-row';
import { readLineColumns } from './read-line-fields';
import { ReadLineRow } from './read-line-row';
import styles from './read-lines.module.css';

interface ReadLinesTableProps {
  lines: readonly ReadLineEntry[];
  charges: readonly ReadChargeEntry[];
  context: ReadLinesContext;
  disabled: boolean;
}

/** What was read, line by line, to be checked against the photos. */
export function ReadLinesTable({ lines, charges, context, disabled }: ReadLinesTableProps) {
  const columns = readLineColumns(context.tax);
  // The columns are as wide against each other as on the bill screen, in whatever room there is.
  const tracks = columns.map(({ width }) => `minmax(0, ${Number.parseFloat(width)}fr)`).join(' ');
  return (
    <fieldset disabled={disabled} className={styles.table} style={{ '--tracks': tracks }}>
      <div aria-hidden="true" className={styles.head}>
        {columns.map(({ key, title, help, numeric }) => (
          <span key={key} title={help} className={numeric ? styles.numeric : undefined}>
            {title}
          </span>
        ))}
      </div>
      <ol className={styles.entries}>
        {lines.map((entry, index) => (
          <ReadLineRow key={entry.id} entry={entry} number={index + 1} context={context} />
        ))}
        {charges.map(entry => (
          <ReadChargeRow key={entry.id} entry={entry} context={context} />
        ))}
      </ol>
    </fieldset>
  );
}
