/*
 * Builds the column tables of two lists: an item's stock entries with the places they are assigned
 * to, and its transfers between places. Both builders take the loaded godowns, because a row
 * carries only godown ids and the names are looked up when a cell's text is made. The entry table
 * relies on `quantityToPlace` for what is still unassigned, the transfer table on `placeText` to
 * join a godown and a pool.
 */
import { godownName } from '@zarvo/bill-model/line-godowns';
import type { Godown, StockTransfer } from '@zarvo/native-contract/books/stock-pools/stock-pools';
import { formatDate } from '@zarvo/values/format';
import { formatReportQuantity } from '~/kit/figures/formats';
import type { ColumnTable } from '~/kit/report/list-columns';
import styles from './godowns.module.css';
import { type EntryLine, placeText, poolLabel, quantityToPlace, stockSourceTypeLabels } from './model';

export function entryColumns(godowns: readonly Godown[]): ColumnTable<EntryLine> {
  // A part that has a godown shows only the godown's name; its pool is shown just when `location`
  // is empty.
  const place = ({ location, trade_channel }: EntryLine['allocations'][number]) =>
    location ? godownName(godowns, location) : poolLabel(trade_channel);
  return {
    date: { title: 'Date', width: '6.5rem', text: ({ date }) => formatDate(date) || 'Opening' },
    entry: {
      title: 'Entry',
      width: '8.5rem',
      text: ({ source_type }) => stockSourceTypeLabels[source_type],
    },
    reference: {
      title: 'Reference',
      width: 'minmax(12rem, 1fr)',
      fill: true,
      text: ({ reference }) => reference,
    },
    change: {
      title: 'Stock change',
      width: '8rem',
      figure: ({ quantity }) => quantity,
      format: formatReportQuantity,
      redBelowZero: true,
      phone: 'main',
    },
    pool: { title: 'W/R', width: '6.5rem', text: ({ trade_channel }) => poolLabel(trade_channel) },
    godowns: {
      title: 'Godowns',
      width: 'minmax(10rem, 1fr)',
      text: ({ allocations }) =>
        allocations.map(part => `${place(part)} ${formatReportQuantity(part.quantity)}`).join(', '),
    },
    left: {
      title: 'Not assigned',
      width: '7.5rem',
      // Worked out from the allocations that the entry itself carries, so lines being typed in an
      // editor don't count here.
      figure: entry => quantityToPlace(entry, entry.allocations),
      format: formatReportQuantity,
      summed: false,
      redBelowZero: true,
      // Zero gets no class, and a negative figure is left to `redBelowZero`.
      cellClass: entry => (quantityToPlace(entry, entry.allocations) > 0 ? styles.left : undefined),
    },
  };
}

export function transferColumns(godowns: readonly Godown[]): ColumnTable<StockTransfer> {
  // An empty id comes back as it is, and `placeText` drops it, so a side without a godown shows
  // just its pool.
  const godown = (id: string) => id && godownName(godowns, id);
  return {
    date: { title: 'Date', width: '6.5rem', text: ({ transfer_date }) => formatDate(transfer_date) },
    reference: { title: 'Reference', width: '8rem', text: ({ reference }) => reference },
    quantity: {
      title: 'Units',
      width: '7rem',
      figure: ({ quantity }) => quantity,
      format: formatReportQuantity,
      bold: true,
      phone: 'main',
    },
    from: {
      title: 'From',
      width: 'minmax(10rem, 1fr)',
      fill: true,
      text: ({ from_location, from_channel }) => placeText(godown(from_location), from_channel),
    },
    to: {
      title: 'To',
      width: 'minmax(10rem, 1fr)',
      text: ({ to_location, to_channel }) => placeText(godown(to_location), to_channel),
    },
    note: { title: 'Note', width: 'minmax(10rem, 1fr)', muted: true, text: ({ narration }) => narration },
  };
}
