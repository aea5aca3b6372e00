/*
 * Draws the batch, manufacture date and expiry date of a bill line, each as a field, a list or
 * plain text, depending on the bill type and on the batches the line has. The batch cell either
 * takes a typed number or hands over to a lookup whose rows come from batchOptions. What is typed
 * or picked goes to the sheet in the settings, and the cells are drawn again from the line that
 * results. The date fields also look at the item's known batches and at dates that the grid passes
 * along as one comma-separated text.
 */
import { isInwardType, type StockBatch } from '@zarvo/bill-model/bill-line';
import {
  hasBatchDetails,
  hasTypedReturnBatch,
  patchLineBatch,
  setLineBatchNumber,
} from '@zarvo/bill-model/line-batches';
import { BOUGHT_BATCH_PREFIX, pickOriginalBatch } from '@zarvo/bill-model/original-bills';
import type { BillType } from '@zarvo/native-contract/books/document-fields';
import {
  batchLabel,
  formatBatchDate,
  isExpired,
  parseBatchDate,
  tidyBatchDate,
} from '@zarvo/values/batch-dates';
import { type ReactNode, useMemo } from 'react';
import { GRID_CELL_CLASS, GRID_TEXT_CLASS } from '~/entry/grid-cells';
import { TextCell } from '~/entry/text-cell';
import { Lookup } from '~/kit/choose/lookup';
import type { LookupColumn } from '~/kit/choose/lookup-rows';
import { classNames } from '~/kit/theme/class-names';
import { type BatchOption, batchOptions, batchValue } from './batch-options';
import { type CellProps, cellLabel } from './cells';
import styles from './cells.module.css';
import { quantityText } from './figure-cells';
import { StockFigure } from './stock-figure';

/**
 * The cell for a line's batch. On purchases batches are new, on sales they are taken from stock, and on returns they
 * may be either.
 */
export function batchCell(props: CellProps): ReactNode {
  const { line, settings } = props;
  const { docType } = settings;
  // A sales return lands here when its line has no batches to list; with some it goes on to the
  // lookup, which still accepts free text. The known batches are handed over with the number
  // because the line's own list may be empty.
  if (docType === 'PIN' || (docType === 'SR' && !line.batches.length)) {
    return (
      <TextCell
        cell="batch"
        label={cellLabel(props)}
        placeholder="No batch"
        capitals
        value={line.batch_number}
        onText={number => settings.sheet.nameBatch(line.id, number, knownBatches(props))}
      />
    );
  }
  if (!line.batches.length) return <span className={GRID_TEXT_CLASS}>{line.batch_number}</span>;
  return <BatchLookup {...props} />;
}

/** The batches that the item has already: a purchase may bring more of any of them. */
function knownBatches({ line, settings }: Pick<CellProps, 'line' | 'settings'>): readonly StockBatch[] {
  // The item's master comes first; the line's own list serves when the product is not among the
  // masters.
  return settings.masters.get(line.product_id)?.batches ?? line.batches;
}

function BatchLookup(props: CellProps) {
  const { line, batchUnits, settings } = props;
  const { sheet, docType, today } = settings;
  const { batches, ref_invoices } = line;
  // batchUnits is text, so equal units leave the memo as it is, where a new array would not.
  // "4,0,2" becomes [4, 0, 2] and is matched by position with the line's batches, so neither may
  // be reordered alone.
  const options = useMemo(
    () => batchOptions({ batches, ref_invoices }, batchUnits.split(',').map(Number), docType, today),
    [batches, ref_invoices, batchUnits, docType, today],
  );
  const value = batchValue(line, docType);
  // A number can stand without a batch id. The line then counts as filled in: its number is shown
  // and no choice is demanded. A single batch doesn't demand one either.
  const isOpen = !value && !line.batch_number;
  const mustChoose = isOpen && batches.length > 1;
  const pick = ({ value: picked, label }: BatchOption) => {
    // A bought batch that has left the stock has no id to pick, so its option carries the prefix
    // and its label is the bare number.
    if (picked.startsWith(BOUGHT_BATCH_PREFIX)) {
      sheet.updateLine(line.id, before => pickOriginalBatch(before, label));
      return;
    }
    // When the batch can't cover the line, the pick gives back the line that still needs one and
    // the focus moves there. Ten units over batches of 4, 4 and 2 take three picks.
    const rest = sheet.pickBatch(line.id, picked);
    if (rest !== undefined) settings.goTo(rest, 'batch');
  };
  return (
    <Lookup
      data-cell="batch"
      aria-label={cellLabel(props)}
      className={classNames(GRID_CELL_CLASS, styles.choose)}
      options={options}
      columns={COLUMNS[docType]}
      panelWidth={docType === 'PR' ? 484 : 404}
      mustChoose={mustChoose}
      placeholder={mustChoose ? 'Choose…' : ''}
      value={value}
      label={isOpen ? '' : batchLabel(line.batch_number)}
      onSelect={pick}
      onFreeText={
        docType === 'SR'
          ? text => sheet.updateLine(line.id, before => setLineBatchNumber(before, text))
          : undefined
      }
    />
  );
}

const LISTED: readonly LookupColumn<BatchOption>[] = [
  { key: 'batch', title: 'Batch', width: 'minmax(7rem, 1fr)', render: ({ label }) => label },
  {
    key: 'expiry',
    title: 'Expiry',
    width: '6rem',
    render: ({ expiry, expired }) => (
      <span className={expired ? styles.alert : undefined}>{expiry || '—'}</span>
    ),
  },
];
const BOUGHT: LookupColumn<BatchOption> = {
  key: 'bought',
  title: 'Bought',
  width: '5rem',
  align: 'right',
  render: ({ bought }) => quantityText(bought),
};
/**
 * This runs while the module loads, above the declaration of stockColumn. That works because
 * function declarations are hoisted; a const arrow function there would throw.
 */
const IN_STOCK = [...LISTED, stockColumn('Stock')];
const LEFT = [...LISTED, stockColumn('Left')];
const COLUMNS: Record<BillType, readonly LookupColumn<BatchOption>[]> = {
  PIN: IN_STOCK,
  SR: IN_STOCK,
  SIN: LEFT,
  PR: [...LEFT, BOUGHT],
};

function stockColumn(title: string): LookupColumn<BatchOption> {
  return {
    key: 'stock',
    title,
    width: '6rem',
    align: 'right',
    // Null and 0 differ: 0 is a listed batch with nothing left, null is one known from the
    // original bills alone.
    render: ({ stock }) => (stock === null ? 'not in stock' : <StockFigure quantity={stock} />),
  };
}

export function manufacturedCell(props: CellProps): ReactNode {
  return hasBatchDetails(props.line) ? <BatchDate field="manufactured" {...props} /> : null;
}

export function expiryCell(props: CellProps): ReactNode {
  const { line, settings } = props;
  const { docType, today } = settings;
  if (docType === 'PIN') return hasBatchDetails(line) ? <BatchDate field="expiry" {...props} /> : null;
  if (hasTypedReturnBatch(line, docType)) return <BatchDate field="expiry" {...props} />;
  // The alert is for goods going out; on inward types an expired date is shown without it.
  const expired = !isInwardType(docType) && isExpired(parseBatchDate(line.expiry), today);
  return (
    <span
      className={classNames(GRID_TEXT_CLASS, expired && styles.alert)}
      title={expired ? 'This batch has expired' : undefined}
    >
      {formatBatchDate(line.expiry)}
    </span>
  );
}

/** A field for a date as packs have it, which stands there as it is typed until the field is left. */
function BatchDate({ field, ...props }: CellProps & { field: 'manufactured' | 'expiry' }) {
  const { line, column, settings } = props;
  const { sheet, docType } = settings;
  const text = line[field];
  const batches = knownBatches(props);
  // Matched by id, so a line with just a typed number has no known batch, and its date is then
  // checked below.
  const known = batches.find(({ id }) => id === line.batch_id);
  const knownDate = field === 'expiry' ? known?.expiry_date : known?.manufacturing_date;
  // The text is "manufactured,expiry". An empty one has no second part, so the placeholder falls
  // back to the known batch's date.
  const sharedDate = props.batchDates.split(',')[field === 'expiry' ? 1 : 0];
  const write = (date: string) =>
    sheet.updateLine(line.id, before =>
      docType === 'PIN' ? patchLineBatch(before, { [field]: date }, batches) : { ...before, [field]: date },
    );
  return (
    <TextCell
      cell={column.key}
      label={cellLabel(props)}
      invalid={!known && text.trim() !== '' && !parseBatchDate(text)}
      placeholder={formatBatchDate(sharedDate || knownDate) || 'DD/MM/YYYY'}
      maxLength={10}
      value={formatBatchDate(text)}
      onText={write}
      onLeave={typed => {
        // Writing just a changed text means that stepping through the field leaves the line alone.
        // Bare digits get their slashes here: 01022026 becomes 01/02/2026.
        const date = tidyBatchDate(typed);
        if (date !== typed) write(date);
      }}
    />
  );
}
