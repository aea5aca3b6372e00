/*
 * Draws one row, group or totals entry for the phone views, either as a compact line or two or as
 * a card. Both forms take a layout of columns, turn each column into a field with `read`, and draw
 * the fields in the layout's order. The first text that isn't blank becomes the title.
 * `shownFields` then decides for most of the other places whether a blank field goes or stays, by
 * asking `held`. Nothing is kept between renders: whether an entry is open or folded comes in
 * through the props.
 */
import { Fragment, type ReactNode } from 'react';
import { classNames } from '../../theme/class-names';
import type { CardFigures, CardLayout } from '../card-layout';
import type { ReportGridColumn } from '../column';
import styles from './cards.module.css';
import { FieldGrid, FieldValue } from './field-grid';
import { isCount, plainText, type ReadField, type RowField } from './row-fields';

/**
 * The most characters a text may have and still get its title in front, as it would say little
 * alone.
 */
const SHORT_TEXT = 3;

interface EntryProps<Row> {
  read: ReadField<Row>;
  /** Whether a column without a value keeps its place. */
  held: (column: ReportGridColumn<Row>) => boolean;
  /** The entry is a group or the totals. */
  heading?: boolean;
  /** Stands for a title that is blank. */
  fallbackTitle?: string | undefined;
  foldMark?: ReactNode;
}

interface ListEntryProps<Row> extends EntryProps<Row> {
  layout: CardLayout<Row>;
  /**
   * The columns sorted by where the line shows them; `layout` gives only the name here.
   */
  figures: CardFigures<Row>;
  /** The entry shows its further fields. */
  open: boolean;
  moreButton?: ReactNode;
}

/** A row as one line or two. */
export function ListEntry<Row>(props: ListEntryProps<Row>) {
  const { layout, figures, read, held, heading = false, open } = props;
  const right = figures.right.map(read);
  // A heading whose right-hand figures are all blank shows none of them, even if held. One figure
  // with a value is enough to bring the held blanks back.
  const keepsFigures = !heading || right.some(field => !field.blank);
  const texts = [...(layout.name ? [layout.name] : []), ...figures.summary]
    .map(read)
    .filter(field => !field.blank);
  // With a blank name the first summary text moves up to be the title, and leaves the second line.
  // The fallback serves only when all texts are blank.
  const [title, ...summary] = texts;
  const aside = shownFields(figures.aside, read, held);
  return (
    <>
      <div className={styles.line}>
        <div className={classNames(styles.title, heading && styles.heading)}>
          {props.foldMark}
          {title ? title.value : props.fallbackTitle}
        </div>
        {figures.right.map((column, place) => {
          // The slot is drawn even when its field is left out, so that the figures after it keep
          // their places.
          const field = right[place];
          return (
            <div key={column.key} className={classNames(styles.slot, field?.tone)}>
              {field && (!field.blank || (keepsFigures && held(column))) && <FieldValue field={field} />}
            </div>
          );
        })}
        {figures.alternating.length > 0 && (
          <div className={styles.alternating}>
            {shownFields(figures.alternating, read, () => false).map(field => (
              <div key={field.key} className={field.tone}>
                <small>{field.title}</small> <FieldValue field={field} />
              </div>
            ))}
          </div>
        )}
        {props.moreButton}
      </div>
      {(summary.length > 0 || aside.length > 0) && (
        <div className={styles.secondLine}>
          <div>
            {summary.map((field, place) => (
              <Fragment key={field.key}>
                {place > 0 && ' · '}
                {(isCount(field.value) || isShort(field)) && <small>{field.title} </small>}
                <span className={field.tone}>{field.value}</span>
              </Fragment>
            ))}
          </div>
          {aside.map(field => (
            <div key={field.key} className={styles.aside}>
              <small>{field.title}</small> <FieldValue field={field} />
            </div>
          ))}
        </div>
      )}
      {open && (
        <div className={styles.more}>
          <FieldGrid fields={shownFields(figures.more, read, held)} />
        </div>
      )}
    </>
  );
}

interface CardEntryProps<Row> extends EntryProps<Row> {
  layout: CardLayout<Row>;
}

/** A row as a card with all its fields. */
export function CardEntry<Row>({ layout, read, held, heading = false, ...props }: CardEntryProps<Row>) {
  const texts = [...(layout.name ? [layout.name] : []), ...layout.tags]
    .map(read)
    .filter(field => !field.blank);
  // As in the list, a tag takes the place of a blank name and is then missing among the tags.
  const [title, ...tags] = texts;
  const lead = shownFields(layout.lead, read, held);
  // A heading drops every blank detail, held or not, while its lead figures still follow `held`.
  const details = shownFields(layout.details, read, column => !heading && held(column));
  return (
    <>
      <div className={styles.line}>
        <div className={styles.titleBlock}>
          <div className={classNames(styles.title, heading && styles.heading)}>
            {props.foldMark}
            {title ? title.value : props.fallbackTitle}
          </div>
          {tags.length > 0 && (
            <div className={styles.tags}>
              {tags.map(field => (
                <span key={field.key} className={field.tone}>
                  {isCount(field.value) && <small>{field.title} </small>}
                  {field.value}
                </span>
              ))}
            </div>
          )}
        </div>
        {lead.map(field => (
          <div
            key={field.key}
            className={classNames(
              styles.lead,
              lead.length > 1 && styles.several,
              lead.length + tags.length === 1 && styles.alone,
            )}
          >
            <div className={classNames(styles.leadValue, field.tone)}>
              <FieldValue field={field} />
            </div>
            <div className={styles.label}>{field.title}</div>
          </div>
        ))}
      </div>
      <FieldGrid fields={details} />
    </>
  );
}

function shownFields<Row>(
  columns: readonly ReportGridColumn<Row>[],
  read: ReadField<Row>,
  held: (column: ReportGridColumn<Row>) => boolean,
): RowField[] {
  // A blank field stays only if its column is held; an empty array makes `flatMap` leave it out.
  return columns.flatMap(column => {
    const field = read(column);
    return field.blank && !held(column) ? [] : [field];
  });
}

/**
 * A value without plain text doesn't count as short: "abc" gets its title, "abcd" and an empty
 * text don't.
 */
function isShort({ value }: RowField): boolean {
  const text = plainText(value);
  return text !== '' && text.length <= SHORT_TEXT;
}
