/** Why a text can't stand in a cell, as a sentence for the user. */
export interface EditRefusal {
  error: string;
}

/** Functions of a row are pure; a column without `edit` and `set` is only shown. */
export interface EditGridColumn<Row> {
  key: string;
  title: string;
  /** The column's label on phones, in place of the title. */
  label?: string | undefined;
  /** A track of the grid: a length in rem, or minmax(a length in rem, a share in fr). */
  width: string;
  /** A figure: at the right, with digits of one width. */
  numeric?: boolean | undefined;
  edit?: 'text' | 'number' | 'select' | undefined;
  value: (row: Row) => string;
  /** The row with the text in it, or why it can't be. */
  set?: ((row: Row, text: string) => Row | EditRefusal) | undefined;
  /** Tells which rows may be edited; without it all. */
  editable?: ((row: Row) => boolean) | undefined;
  /** Enter and Tab pass the column by, since it is hardly ever filled in; the arrows lead there. */
  passedBy?: boolean | undefined;
  /** Shown in place of the value while the cell isn't edited. */
  display?: ((row: Row) => string) | undefined;
  /** The choices of a select. */
  options?: ((row: Row) => readonly EditOption[]) | undefined;
  maxLength?: number | undefined;
  cellClass?: ((row: Row) => string | undefined) | undefined;
}

export interface EditOption {
  readonly value: string;
  readonly label: string;
}

export function cellText<Row>({ display, edit, options, value }: EditGridColumn<Row>, row: Row): string {
  if (display) return display(row);
  const text = value(row);
  const chosen = edit === 'select' ? options?.(row).find(option => option.value === text) : undefined;
  return chosen?.label ?? text;
}

export function isRefusal(outcome: unknown): outcome is EditRefusal {
  return typeof outcome === 'object' && outcome !== null && 'error' in outcome;
}
