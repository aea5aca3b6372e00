import type { ListKeys } from './list-keys';
import type { ReportGridProps } from './report-grid-props';

export function rowId(gridId: string, index: number): string {
  return `${gridId}-row-${index}`;
}

/** What the element with the role grid tells: it has the keyboard, in the table as in the phone views. */
export function gridElementProps<Row>(id: string, props: ReportGridProps<Row>, list: ListKeys<Row>) {
  return {
    tabIndex: 0,
    'aria-label': props.label,
    'aria-rowcount': list.rows.length,
    'aria-colcount': props.columns.length,
    'aria-busy': Boolean(props.loading),
    'aria-readonly': true,
    'aria-multiselectable': props.onToggle ? true : undefined,
    'aria-activedescendant': list.index >= 0 ? rowId(id, list.index) : undefined,
    'data-autofocus': props.autoFocus ? '' : undefined,
  };
}
