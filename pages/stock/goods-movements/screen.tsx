import {
  createInventoryMovement,
  listInventoryMovements,
  removeInventoryMovement,
  updateInventoryMovement,
} from '@zarvo/native-contract/books/goods-movements/inventory-movements';
import { counted, formatDate } from '@zarvo/values/format';
import { useRef } from 'react';
import { formatReportQuantity } from '~/kit/figures/formats';
import { focusWhen } from '~/kit/keyboard/focus-rules';
import { useSearchPatch } from '~/kit/report/report-search';
import { booksQuery, callBooks } from '~/runtime/books/call-books';
import { keyText } from '~/runtime/keyboard/key-text';
import { useOpenBill } from '~/runtime/navigation/open-bill';
import { workingYear } from '~/runtime/working-date';
import type { EntryWork } from '../entry-register';
import { PeriodRegister } from '../period-register';
import { parseStockEntriesSearch } from '../stock-entries-search';
import { askBilledGoods } from './billed-goods';
import { goodsColumns } from './columns';
import styles from './columns.module.css';
import { GoodsFields } from './goods-fields';
import { blankReceipt, type GoodsEntry, goodsToSend, goodsView } from './model';
import { AppStockGoodsMovementsRoute as Route } from './route';

export function Screen() {
  const search = Route.useSearch();
  const patch = useSearchPatch(parseStockEntriesSearch);
  const showBill = useOpenBill();
  const current = useRef<GoodsEntry>(undefined);
  const openBill = async () => {
    const entry = current.current;
    const [bill] = entry?.invoice_allocations ?? [];
    if (!entry || !bill) return;
    await patch({ at: entry.id });
    showBill(bill.invoice_id);
  };

  return (
    <PeriodRegister
      title="Goods In / Out (D.C.)"
      help={<Help />}
      prefix="goods"
      search={search}
      entriesOf={query => booksQuery(listInventoryMovements, { query })}
      viewOf={goodsView}
      findPlaceholder="Product, party, D.C. no…"
      table={goodsColumns}
      dateOf={({ movement_date }) => movement_date}
      emptyText="No goods in or out in this period."
      addHint={`(${keyText('new')} receives goods)`}
      status={({ count, totals: { in: received = 0, out = 0, unbilledIn = 0, unbilledOut = 0 } }) => (
        <>
          <span>
            {counted(count, 'entry')} · in {formatReportQuantity(received)} · out {formatReportQuantity(out)}
          </span>
          <span className={unbilledIn || unbilledOut ? styles.unbilled : undefined}>
            unbilled: in {formatReportQuantity(unbilledIn)} · out {formatReportQuantity(unbilledOut)}
          </span>
        </>
      )}
      jumpText={entry => entry.item_name}
      keys={{ details: { run: () => void openBill(), label: 'Open bill', when: focusWhen.list } }}
      onActiveChange={entry => {
        current.current = entry;
      }}
      blank={blankReceipt}
      work={WORK}
    />
  );
}

const WORK: Omit<EntryWork<GoodsEntry>, 'blank'> = {
  addLabel: 'Receive goods',
  titleOf: ({ id, movement_type }) => {
    if (!id) return 'Receive goods';
    return `Change goods ${movement_type === 'receipt' ? 'in' : 'out'}`;
  },
  fields: (entry, change) => <GoodsFields entry={entry} onChange={change} />,
  canSave: entry => entry.quantity_change !== 0,
  save: async (entry, laid_over) => {
    const body = goodsToSend(entry);
    const { id } = entry;
    if (!id) return { id: (await callBooks(createInventoryMovement, { body })).data };
    const edit = { parameters: { id }, body: { ...body, laid_over } };
    return { id, ...(await callBooks(updateInventoryMovement, edit)) };
  },
  askDoubts: askBilledGoods,
  savedText: 'Saved',
  keptBecause: ({ allocated_quantity, invoice_allocations }) => {
    if (allocated_quantity <= 0) return '';
    const bills = invoice_allocations.map(({ invoice_number }) => invoice_number).join(', ');
    return `Billed on ${bills}: remove it from the bill first (${keyText('details')} opens the bill).`;
  },
  deleteQuestion: entry => {
    const { movement_type, quantity_change, item_name, movement_date } = entry;
    const way = movement_type === 'receipt' ? 'received' : 'sent';
    const quantity = formatReportQuantity(Math.abs(quantity_change));
    const goods = `the goods ${way} — ${quantity} ${item_name} on ${formatDate(movement_date)}`;
    return `Delete ${goods}? ${isOfLastYear(entry) ? 'The opening stock stays as it is.' : 'Its stock is reversed.'}`;
  },
  remove: ({ id }) => callBooks(removeInventoryMovement, { parameters: { id } }),
  removedText: entry => (isOfLastYear(entry) ? 'Deleted; the stock stays' : 'Deleted; the stock is back'),
};

/** Whether the goods came or went last year. They only wait for their bill: this year has opened with their stock. */
function isOfLastYear({ movement_date }: GoodsEntry): boolean {
  return movement_date < workingYear().start;
}

function Help() {
  return (
    <>
      <p>
        Goods received or sent before billing (delivery challans). Receipts add stock at once; the goods are
        billed later from the purchase bill, which takes them from here. Unbilled is what no bill has taken
        yet.
      </p>
      <p>
        {keyText('new')} receives goods on the line above the register; Enter changes the entry under the
        cursor; {keyText('details')} opens the bill that took it; {keyText('delete')} deletes an entry no bill
        has taken. Batch is No batch for goods without one, a batch the item has, or New batch… to type a new
        batch's number with its manufacturing and expiry dates (DD/MM/YYYY). Type cases and packs per case
        when the case count sets the weight or volume.
      </p>
    </>
  );
}
