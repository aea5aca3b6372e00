import { CHARGE_TYPE_OPTIONS, isChargeItem, salePrice } from '@zarvo/bill-model/item-line';
import { formatGridAmount, formatGridQuantity } from '~/entry/grid-formats';
import type { LookupColumn } from '~/kit/choose/lookup-rows';
import type { ItemOption } from '../../item-option';
import { StockFigure } from './stock-figure';

// The columns of the lists from which items and charges are chosen.

export const SALE_ITEM_COLUMNS = itemColumns('Rate', item => salePrice(item).included);
export const PURCHASE_ITEM_COLUMNS = itemColumns('Buy rate', item => item.purchase_price);

function itemColumns(
  title: string,
  priceOf: (item: ItemOption['item']) => number,
): LookupColumn<ItemOption>[] {
  return [
    { key: 'item', title: 'Item', width: 'minmax(14rem, 1fr)', render: ({ label }) => label },
    { key: 'code', title: 'Code', width: '5.5rem', render: ({ item }) => item.sku },
    { key: 'company', title: 'Company', width: '9rem', render: ({ item }) => item.company_name },
    figure('mrp', 'MRP', '5.5rem', ({ item }) => formatGridAmount(item.mrp)),
    figure('rate', title, '5.5rem', ({ item }) => formatGridAmount(priceOf(item))),
    figure('gst', 'GST', '3rem', ({ item }) => !isChargeItem(item) && percentText(item.gst_rate)),
    figure(
      'stock',
      'Stock',
      '5rem',
      ({ item }) => !isChargeItem(item) && <StockFigure quantity={item.quantity_on_hand} />,
    ),
  ];
}

export const CHARGE_COLUMNS: readonly LookupColumn<ItemOption>[] = [
  { key: 'charge', title: 'Charge', width: 'minmax(12rem, 1fr)', render: ({ label }) => label },
  {
    key: 'kind',
    title: 'Kind',
    width: '5.5rem',
    render: ({ item }) => CHARGE_TYPE_OPTIONS.find(({ value }) => value === item.entry_type)?.label,
  },
  figure('gst', 'GST', '3.5rem', ({ item }) => item.entry_type === 'ADDG' && percentText(item.gst_rate)),
  { key: 'account', title: 'Posts to', width: '12rem', render: ({ description }) => description },
];

function figure(
  key: string,
  title: string,
  width: string,
  render: LookupColumn<ItemOption>['render'],
): LookupColumn<ItemOption> {
  return { key, title, width, align: 'right', render };
}

function percentText(rate: number): string {
  return `${formatGridQuantity(rate) || '0'}%`;
}
