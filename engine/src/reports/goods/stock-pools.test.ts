/*
 * Checks the pool movement and godown board reports through the same addresses that a client
 * reads. Each test starts from a fresh shop with one fertiliser, posts transfers of it and
 * compares only the rows of that product, so other goods in the sample don't matter.
 */
import type {
  GodownBoardRow,
  PoolMovementRow,
} from '@zarvo/native-contract/books/reports/goods/stock-pool-report';
import { value } from '@zarvo/service/database';
import { expect, test } from 'vitest';
import { sampleShop } from '../../../testing/sample-shop';

const DAY = '2025-09-12';
const NEXT = '2025-09-13';

/** A fertiliser of which 30 units lie in no godown and no pool when the year begins. */
function shopWithFertiliser() {
  const shop = sampleShop();
  const { books, database } = shop;
  // The packing must be in kg, since the tonnes expected below are worked out from it. The order
  // by id settles which product is taken if several fit.
  const product = String(
    value(
      database,
      `SELECT item.id FROM stock item JOIN stock_groups product ON product.id = item."group"
       JOIN item_categories category ON category.id = product.category
       JOIN packings packing ON packing.id = item.packing
       WHERE category.name = 'FERTILIZERS' AND packing.unit = 'kg' ORDER BY item.id`,
    ),
  );
  const kilograms = Number(
    value(
      database,
      'SELECT quantity FROM packings WHERE id = (SELECT packing FROM stock WHERE id = ?)',
      product,
    ),
  );
  // The places are spread last and so replace the empty defaults; a test names only the ends that
  // matter to it.
  const transfer = (transfer_date: string, quantity: number, places: object) =>
    books.write('POST', 'stock-pools/transfers', {
      ...{ product, transfer_date, quantity, from_location: '', to_location: '' },
      ...{ from_channel: '', to_channel: '', reference: '', narration: '', ...places },
    });
  const rowsOf = async <Row extends { item_id: string }>(address: string): Promise<Row[]> =>
    (await books.read(address)).data.rows.filter((row: Row) => row.item_id === product);
  return { ...shop, product, kilograms, transfer, rowsOf };
}

test('a pool opens with what came into it before, and tells its transfers apart from its bills', async () => {
  const { books, kilograms, transfer, rowsOf } = shopWithFertiliser();
  // This lies before the period, so its 20 units become the opening. The 5 that leave on DAY count
  // as transfer_out and not as outward, which leaves 15.
  await transfer('2025-08-01', 20, { to_channel: 'wholesale' });
  await transfer(DAY, 5, { from_channel: 'wholesale', to_channel: 'retail' });
  const address = `stock-reports/fertilizer-pools?start_date=${DAY}&end_date=${NEXT}&order_by=page`;
  const movement = async (choices: string) => (await rowsOf<PoolMovementRow>(`${address}&${choices}`))[0];
  expect(await movement('channel=wholesale&unit=units')).toMatchObject({
    ...{ opening: 20, inward: 0, transfer_in: 0, total: 20, outward: 0, transfer_out: 5, closing: 15 },
  });
  // With a packing of 50 kg, 5 units would be 5 * 50 / 1000 = 0.25 tonnes.
  expect(await movement('channel=retail&unit=tonnes')).toMatchObject({
    ...{ opening: 0, transfer_in: (5 * kilograms) / 1000, closing: (5 * kilograms) / 1000 },
  });
  const { notes } = (await books.read(`${address}&channel=retail&unit=units`)).data;
  expect(notes).toHaveLength(1);
});

test('the godown board shows what lay where before the bills of the day', async () => {
  const { books, product, stock, transfer, rowsOf } = shopWithFertiliser();
  const { data: store } = await books.write('POST', 'stock-pools/locations', { name: 'Store', code: '' });
  await transfer(DAY, 8, { to_location: store.id });
  const board = async (day: string, location = '') =>
    (await rowsOf<GodownBoardRow>(`stock-reports/godown?as_on_date=${day}&location=${location}`)).map(row => [
      row.location_name,
      row.quantity,
    ]);
  // The transfer of DAY shows only on the board of NEXT: a stock of 30 is then 22 without a godown
  // and 8 in the store. Places with a quantity of zero have no row, hence the empty list and the
  // filter.
  const all = stock(product);
  expect(await board(DAY)).toEqual(all ? [['', all]] : []);
  expect(await board(NEXT)).toEqual(
    [
      ['', all - 8],
      ['Store', 8],
    ].filter(([, quantity]) => quantity),
  );
  expect(await board(NEXT, store.id)).toEqual([['Store', 8]]);
});
