/*
 * Draws one printed line with the stock item it is taken as, and makes its bill line when an item
 * is chosen. The lookup and the buttons for likely items both go through choose, which has
 * entryLine build the line and setEntryLine store it, so the row holds no state. Without a line
 * the row stands open and offers the first few candidates; with one it shows the item's facts and
 * ReadLineFields. use-missing-from-bill.ts calls entryLine too, for an item that has just been
 * made.
 */
import { packsProblem } from '@zarvo/bill-model/bill-read/read-checks';
import type { ReadLineEntry } from '@zarvo/bill-model/bill-read/read-entries';
import { lineFromRead, printedName } from '@zarvo/bill-model/bill-read/read-lines';
import type { StockItem } from '@zarvo/native-contract/books/items/items';
import { capitalised } from '@zarvo/values/format';
import { memo } from 'react';
import { flushSync } from 'react-dom';
import { focusBillCell } from '~/entry/grid-cells';
import { formatGridAmount, formatGridQuantity, twoDecimals } from '~/entry/grid-formats';
import { Lookup } from '~/kit/choose/lookup';
import { DocTag } from '~/kit/document/doc-section';
import { Button } from '~/kit/fields/button';
import { fieldInputClass } from '~/kit/fields/field';
import { PURCHASE_ITEM_COLUMNS } from '../bill-entry/grid/item-columns';
import { setEntryLine } from './change-bill';
import type { ReadLinesContext } from './lines-context';
import { PrintedEntry } from './printed-entry';
import { ReadLineFields } from './read-line-fields';
import styles from './read-lines.module.css';

/**
 * The key none is used for a row without a line, whatever its match says.
 */
const MATCH_LABELS = { model: 'Matched', none: 'Choose the item' } as const;
const MOST_LIKELY = 4;
const PANEL_PX = 860;

interface ReadLineRowProps {
  entry: ReadLineEntry;
  /** The line's place, from 1. */
  number: number;
  context: ReadLinesContext;
}

/** A printed line, and what it is in the books. Drawn anew only when the line itself changes. */
export const ReadLineRow = memo(function ReadLineRow({ entry, number, context }: ReadLineRowProps) {
  const { id, read, line, candidates, skipped } = entry;
  const { masters, itemOptions, itemsLoading, refreshLookups, addItem } = context;
  // The item may be missing from masters even when there is a line; the lookup then shows the
  // line's own name, and the facts stay empty.
  const master = line ? masters.get(line.product_id) : undefined;
  // entryLine is given only what was read, so corrections typed on the earlier line are not passed
  // on when another item is chosen.
  const choose = (item: StockItem) => setEntryLine(id, entryLine(entry, item, context));
  return (
    <PrintedEntry
      id={id}
      skipped={skipped}
      isOpen={!line}
      mark={String(number)}
      name={printedName(read)}
      facts={printedFacts(entry)}
      note={[read.note, line && capitalised(packsProblem(read, line))].filter(Boolean).join(' ')}
      tag={<MatchTag entry={entry} />}
    >
      <div className={styles.item}>
        <Lookup
          id={`read-item-${id}`}
          data-cell="item"
          className={fieldInputClass}
          aria-label={`Item, line ${number}`}
          options={itemOptions}
          columns={PURCHASE_ITEM_COLUMNS}
          panelWidth={PANEL_PX}
          loading={itemsLoading}
          placeholder="Type the item's name or code"
          value={line?.product_id ?? ''}
          label={master?.name ?? line?.name ?? ''}
          onSelect={({ item }) => choose(item)}
          onRefresh={refreshLookups}
          onAddNew={name => addItem(id, name || read.description)}
          addNewLabel="New item"
        />
        {line ? (
          <span className={styles.facts}>{master && itemFacts(master, line.pieces_per_case)}</span>
        ) : (
          candidates.length > 0 && (
            <span className={styles.likely}>
              Likely:
              {candidates.slice(0, MOST_LIKELY).map(item => (
                <Button
                  key={item.id}
                  size="small"
                  onClick={() => {
                    // Choosing takes the buttons away, and the focus with them: it goes to the units.
                    flushSync(() => choose(item));
                    // flushSync has drawn the row with its line by now; without it the units cell
                    // would not be there yet to take the focus.
                    focusBillCell(id, 'units');
                  }}
                >
                  {item.name}
                  {item.id === read.item_id && <small>likeliest</small>}
                </Button>
              ))}
            </span>
          )
        )}
      </div>
      {line && <ReadLineFields read={read} line={line} number={number} context={context} />}
    </PrintedEntry>
  );
});

/** What the line is in the books with this item, made afresh from what was read. */
export function entryLine(
  { id, read }: ReadLineEntry,
  item: StockItem,
  { tax, gstRates, billDate }: Pick<ReadLinesContext, 'tax' | 'gstRates' | 'billDate'>,
) {
  // Only three fields of the context are asked for, so a caller that has no row context can still
  // make the same line.
  return lineFromRead(id, read, item, tax, gstRates, billDate);
}

/**
 * Compares product ids alone, so picking by hand the very item that was found shows the match's
 * label again and not "Chosen".
 */
function MatchTag({ entry: { line, found, match } }: { entry: ReadLineEntry }) {
  if (!line) return <DocTag tone="warn">{MATCH_LABELS.none}</DocTag>;
  return line.product_id === found ? (
    <DocTag tone="primary">{MATCH_LABELS[match]}</DocTag>
  ) : (
    <DocTag>Chosen</DocTag>
  );
}

function printedFacts({ read }: ReadLineEntry): string[] {
  const { product_code, hsn, printed_pack, printed_quantity, printed_free, printed_unit, printed_rate } =
    read;
  // A figure of 0 or less becomes false here and drops out when the parts are joined.
  const quantity = printed_quantity > 0 && `${formatGridQuantity(printed_quantity)} ${printed_unit}`;
  const free = printed_free > 0 && `+ ${formatGridQuantity(printed_free)} free`;
  const rate = printed_rate > 0 && `@ ${twoDecimals(printed_rate)}`;
  // Quantity, free and rate make a single fact: 10 in the unit BOX with 2 free at 45 reads like
  // "10 BOX + 2 free @ 45.00". With none of them above 0 the join gives an empty text, which the
  // last filter drops together with an empty code, HSN or pack.
  return [
    product_code && `Code ${product_code}`,
    hsn && `HSN ${hsn}`,
    printed_pack,
    [quantity, free, rate].filter(Boolean).join(' '),
  ].filter(fact => fact !== '');
}

/**
 * The stock on hand is said even at zero, where the '0' steps in if the format gives no text. An
 * MRP of 0, a case of one piece and an empty HSN are left out. The pieces come from the bill line,
 * not from the item.
 */
function itemFacts({ quantity_on_hand, mrp, hsn }: StockItem, pieces: number): string {
  return [
    `On hand ${formatGridQuantity(quantity_on_hand) || '0'}`,
    mrp > 0 && `MRP ${formatGridAmount(mrp)}`,
    pieces > 1 && `${formatGridQuantity(pieces)} per case`,
    hsn && `HSN ${hsn}`,
  ]
    .filter(Boolean)
    .join(' · ');
}
