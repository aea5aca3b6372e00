/*
 * Sets up the report of who bought each batch of one item. `read` asks for the item's sales and
 * turns them into lines, `order` sorts these by village or by customer, and `levels` cuts the
 * sorted lines into groups. All three depend on the same two texts, `villageOf` and `partyOf`, and
 * the order has to follow the groups.
 */
import { getBatchSales } from '@zarvo/native-contract/books/reports/lines/stock-transactions';
import { batchLabel } from '@zarvo/values/batch-dates';
import { booksQuery } from '~/runtime/books/call-books';
import type { StockTransactionReportConfig } from './config';
import { compareBlankLast, type StockTransactionLine, stockTransactionLines } from './model';
import { batchSalesChoices, batchSalesViews } from './search';
import { codeColumn, dateColumn, labelColumn, quantityColumn } from './transaction-columns';

/** The village of a line's customer. Those of the shop's own town come from none. */
function villageOf({ text: { area = '' } }: StockTransactionLine): string {
  return area === '* City' || area === '* CITY' ? '' : area;
}

const partyOf = ({ text }: StockTransactionLine) => text.party ?? '';

/**
 * Lines with a blank text go to the end, so customers without a village come after the named
 * villages.
 */
const byVillage = compareBlankLast(villageOf);
const byParty = compareBlankLast(partyOf);
const byBatch = compareBlankLast(({ text }) => text.batch ?? '');
const byDate = compareBlankLast(({ text }) => text.date ?? '');

export const batchSalesConfig: StockTransactionReportConfig = {
  title: 'Batch wise Sales',
  help: "Who bought each batch of a product: choose the product, then every sale of the batches recorded in the period, village by village or customer by customer, with the date, bill, units and batch. A batch found in the period includes all its sales. The product's sales without a batch, its No batch, are those of the period; Batch No batch lists only them.",
  choices: batchSalesChoices,
  // The item is added to the query here, since the common query has no field for it. Nothing is
  // asked until the inner function is called.
  read:
    ({ item }, query) =>
    async asking => {
      const { data } = await booksQuery(getBatchSales, { query: { ...query, item } }).queryFn(asking);
      return stockTransactionLines(data.rows);
    },
  printTitle: () => 'BATCH NUMBER WISE SALES',
  printLines: ({ item_name }) => [
    `Product Name : ${item_name}`,
    'All sales of the batches that were sold in these dates',
  ],
  category: false,
  item: true,
  batch: true,
  views: { label: 'Print', options: batchSalesViews },
  saleBills: true,
  // By village, each line names its customer. Otherwise the group's heading already does, and the
  // column stays empty on the lines.
  table: ({ view }) => {
    const isByVillage = view === 'village';
    const title = isByVillage ? 'Customer' : 'Customer / village';
    return {
      party: labelColumn(
        title,
        'Customer Name',
        () => '',
        line => (isByVillage ? (line.text.party ?? '') : ''),
      ),
      date: dateColumn(),
      reference: codeColumn('Bill', 'Inv.No', '9rem'),
      quantity: quantityColumn('Units'),
      batch: { ...codeColumn('Batch', 'Batch No.', '8rem'), text: line => batchLabel(line.text.batch) },
    };
  },
  levels: ({ view }) => [
    view === 'village'
      ? { key: villageOf, label: line => villageOf(line) || '(No village)' }
      : {
          // The zero character keeps the two texts apart: without it, "AB" with "C" and "A" with
          // "BC" would make one group.
          key: line => `${partyOf(line)}\0${villageOf(line)}`,
          // Blank parts are dropped, so a customer without a village gets no trailing comma.
          label: line => [partyOf(line), villageOf(line)].filter(Boolean).join(', '),
        },
  ],
  order: ({ view }) => {
    // The text that groups the lines is compared first, which keeps a group's lines together;
    // batch and then date decide only between lines of one customer and village.
    const [first, second] = view === 'village' ? [byVillage, byParty] : [byParty, byVillage];
    return (a, b) => first(a, b) || second(a, b) || byBatch(a, b) || byDate(a, b);
  },
};
