/*
 * Lays out titled values in a grid, each as wide as its text needs. The length of a value's plain
 * text decides its span, and a blank field shows a dash that screen readers skip. Without fields
 * nothing is rendered.
 */
import { classNames } from '../../theme/class-names';
import styles from './cards.module.css';
import { plainText, type RowField, readsZero } from './row-fields';

const TWO_COLUMNS_FROM = 13;
const ALL_COLUMNS_FROM = 26;

/** Labelled fields that fill a card's width. */
export function FieldGrid({ fields }: { fields: readonly RowField[] }) {
  if (!fields.length) return null;
  return (
    <div className={styles.fields}>
      {fields.map(field => (
        <div key={field.key} className={classNames(styles.field, spanClass(field))}>
          <div className={styles.label}>{field.title}</div>
          <div
            className={classNames(
              styles.value,
              field.numeric && styles.figure,
              field.numeric && readsZero(field.value) && styles.zero,
              field.tone,
            )}
          >
            <FieldValue field={field} />
          </div>
        </div>
      ))}
    </div>
  );
}

/** The field's value; a dash where it only keeps its place. */
export function FieldValue({ field }: { field: RowField }) {
  if (!field.blank) return field.value;
  return (
    <span aria-hidden="true" className={styles.none}>
      –
    </span>
  );
}

/**
 * Numbers keep one column whatever their length, and so does content that isn't text, since
 * `plainText` makes it empty. Text of 13 characters gets no class, 14 to 26 get `double`, 27 or
 * more get `wide`.
 */
function spanClass({ numeric, value }: RowField) {
  const { length } = plainText(value);
  if (numeric || length <= TWO_COLUMNS_FROM) return undefined;
  return length > ALL_COLUMNS_FROM ? styles.wide : styles.double;
}
