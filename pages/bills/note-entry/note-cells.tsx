import type { BillColumn } from '@zarvo/bill-model/bill-columns';
import { isPlainAmountLine, isSignedAdjustmentLine, noteLineTotal } from '@zarvo/bill-model/note';
import {
  isBlankNoteLine,
  noteLineKindOptions,
  setNoteLineDiscount,
  setNoteLineKind,
  setNoteLineRate,
  setNoteLineTax,
  setNoteLineTaxable,
  setNoteLineTotal,
} from '@zarvo/bill-model/note-lines';
import type { NoteDocumentType, NoteLine } from '@zarvo/native-contract/books/notes/notes';
import type { ReactNode } from 'react';
import { GRID_CELL_CLASS, GRID_NUMBER_TEXT_CLASS, GRID_SELECT_CLASS } from '~/entry/grid-cells';
import { formatGridQuantity } from '~/entry/grid-formats';
import { NumberCell } from '~/entry/number-cell';
import { TextCell } from '~/entry/text-cell';
import { Lookup } from '~/kit/choose/lookup';
import { DateInput } from '~/kit/fields/date-input/date-input';
import { classNames } from '~/kit/theme/class-names';
import { ACCOUNTS_ADDED_IN, type AccountOption, accountLookupColumns } from '~/masters/account-lookup';
import { SuggestionInput } from '~/masters/suggestion-input';
import styles from './note-cells.module.css';
import type { NoteSheet } from './note-sheet';

/** What all lines of the grid share. It is another record only when a part of it has changed. */
export interface NoteGridSettings {
  readonly sheet: NoteSheet;
  readonly type: NoteDocumentType;
  readonly accountOptions: readonly AccountOption[];
  /** The names of accounts by id. */
  readonly accountNames: ReadonlyMap<string, string>;
  readonly accountsLoading: boolean;
  readonly refreshLookups: (reason: 'open' | 'miss') => void;
  /** Once the lines are drawn anew, the focus goes on behind this cell. */
  readonly goPast: (line: string, cell: string) => void;
}

export interface NoteLineView {
  readonly id: string;
  readonly line: NoteLine;
  /** The line's place, from 1. */
  readonly number: number;
  readonly settings: NoteGridSettings;
}

interface CellProps extends NoteLineView {
  readonly column: BillColumn;
}

const ACCOUNT_PANEL_PX = 620;
const FIRST_NAMES: Readonly<Record<string, string>> = { OPN: 'What was bought, e.g. bank charges' };

const CELLS: Readonly<Record<string, (props: CellProps) => ReactNode>> = {
  name: props => (
    <TextCell
      {...textCell(props, 'name')}
      placeholder={
        props.number === 1
          ? (FIRST_NAMES[props.settings.type] ?? 'What the amount is for, e.g. cash rebate')
          : undefined
      }
    />
  ),
  kind: kindCell,
  hsn: props => (
    <TextCell
      {...textCell(props, 'hsn')}
      inputMode="numeric"
      onText={text => patch(props, { hsn: text.trim() })}
    />
  ),
  refNo: props => <TextCell {...textCell(props, 'original_invoice_number')} capitals />,
  refDate: props => (
    <DateInput
      data-cell={props.column.key}
      when="past"
      aria-label={label(props)}
      className={classNames(GRID_CELL_CLASS, isBlankNoteLine(props.line) && styles.waiting)}
      value={props.line.original_invoice_date}
      onChange={({ target }) => patch(props, { original_invoice_date: target.value })}
    />
  ),
  qty: props => (
    <NumberCell
      {...numberCell(props, props.line.quantity)}
      format={formatGridQuantity}
      onValue={quantity => patch(props, { quantity })}
    />
  ),
  price: props => (
    <NumberCell {...numberCell(props, props.line.price)} signed onValue={price => patch(props, { price })} />
  ),
  gst: props =>
    isPlainAmountLine(props.line) ? (
      <span className={GRID_NUMBER_TEXT_CLASS} title="Add and Less carry no GST">
        —
      </span>
    ) : (
      <NumberCell
        {...numberCell(props, props.line.tax_rate)}
        format={formatGridQuantity}
        onValue={rate => change(props, setNoteLineRate, rate)}
      />
    ),
  disc: props =>
    !isPlainAmountLine(props.line) && (
      <NumberCell
        {...amountCell(props, props.line.discount_amount)}
        onValue={discount => change(props, setNoteLineDiscount, discount)}
      />
    ),
  taxable: props => (
    <NumberCell
      {...amountCell(props, props.line.taxable_amount)}
      onValue={amount => change(props, setNoteLineTaxable, amount)}
    />
  ),
  cgst: props => <TaxCell {...props} tax="cgst" />,
  sgst: props => <TaxCell {...props} tax="sgst" />,
  igst: props => <TaxCell {...props} tax="igst" />,
  total: props => {
    const total = noteLineTotal(props.line);
    const isLess = props.line.line_type === 'LESS';
    return (
      <NumberCell
        {...amountCell(props, isLess ? -total : total)}
        className={classNames(styles.total, isLess && styles.less)}
        onValue={amount => change(props, setNoteLineTotal, amount)}
      />
    );
  },
  account: accountCell,
  narration: props => (
    <SuggestionInput
      kind="narration"
      data-cell={props.column.key}
      aria-label={label(props)}
      className={GRID_CELL_CLASS}
      value={props.line.description}
      onValueChange={description => patch(props, { description })}
    />
  ),
};

export function noteCell(props: CellProps): ReactNode {
  return CELLS[props.column.key]?.(props);
}

function label({ column, number }: CellProps): string {
  return `${column.title}, line ${number}`;
}

/** Changes these fields and nothing else on the line, since a total that was typed has to stay to the paisa. */
function patch({ id, settings }: CellProps, fields: Partial<NoteLine>): void {
  settings.sheet.updateLine(id, line => ({ ...line, ...fields }));
}

type SetFigure = (line: NoteLine, figure: number, isIgst: boolean) => NoteLine;

/** Changes a figure, and with it those that follow from it. */
function change({ id, settings }: CellProps, set: SetFigure, figure: number): void {
  settings.sheet.updateLine(id, (line, isIgst) => set(line, figure, isIgst));
}

function textCell(props: CellProps, field: 'name' | 'hsn' | 'original_invoice_number') {
  return {
    cell: props.column.key,
    label: label(props),
    value: props.line[field],
    onText: (text: string) => patch(props, { [field]: text }),
  };
}

function numberCell(props: CellProps, value: number) {
  return { cell: props.column.key, label: label(props), value };
}

function amountCell(props: CellProps, value: number) {
  return { ...numberCell(props, value), signed: isSignedAdjustmentLine(props.settings.type, props.line) };
}

function TaxCell({ tax, ...props }: CellProps & { tax: 'cgst' | 'sgst' | 'igst' }) {
  const amount = props.line[`${tax}_amount`];
  if (isPlainAmountLine(props.line) && !amount) return null;
  return (
    <NumberCell
      {...amountCell(props, amount)}
      className={styles.tax}
      onValue={typed => props.settings.sheet.updateLine(props.id, line => setNoteLineTax(line, tax, typed))}
    />
  );
}

function kindCell(props: CellProps): ReactNode {
  const options = noteLineKindOptions(props.settings.type);
  return (
    <select
      data-cell={props.column.key}
      aria-label={label(props)}
      className={classNames(GRID_SELECT_CLASS, isBlankNoteLine(props.line) && styles.waiting)}
      value={props.line.line_type}
      onChange={({ target }) => {
        const kind = options.find(({ value }) => value === target.value)?.value;
        if (kind)
          props.settings.sheet.updateLine(props.id, (line, isIgst) => setNoteLineKind(line, kind, isIgst));
      }}
    >
      {options.map(option => (
        <option key={option.value} value={option.value}>
          {option.label}
        </option>
      ))}
    </select>
  );
}

function accountCell(props: CellProps): ReactNode {
  const { accountOptions, accountNames, accountsLoading, refreshLookups, goPast } = props.settings;
  const { account = '' } = props.line;
  return (
    <Lookup
      data-cell={props.column.key}
      aria-label={label(props)}
      className={GRID_CELL_CLASS}
      options={accountOptions}
      columns={accountLookupColumns}
      addedIn={ACCOUNTS_ADDED_IN}
      panelWidth={ACCOUNT_PANEL_PX}
      loading={accountsLoading}
      placeholder="Note a/c"
      value={account}
      label={accountNames.get(account) ?? ''}
      onSelect={option => {
        patch(props, { account: option.value });
        goPast(props.id, props.column.key);
      }}
      onClear={() => patch(props, { account: '' })}
      onRefresh={refreshLookups}
    />
  );
}
