/*
 * Gives tests the fields of a goods movement that brings in a new batch of the first sample item,
 * on the day asked for.
 */
import type { InventoryMovement } from '@zarvo/native-contract/books/goods-movements/inventory-movements';
import type { SampleShop } from './sample-shop';

/** Ten units that came with a delivery note and without a bill. */
export function goodsReceipt(
  { masters }: Pick<SampleShop, 'masters'> & Partial<SampleShop>,
  day: string,
): InventoryMovement {
  // The empty id and stock_batch name no existing record; the batch is told by its number and
  // dates. The supplier is a name without an account, and with no items in the masters the product
  // is empty.
  return {
    ...{ id: '', product: masters.items[0]?.id ?? '', stock_batch: '', party_name: 'Coastal Agencies' },
    ...{ party_account: '', movement_type: 'receipt', business_purpose: 'purchase', movement_date: day },
    ...{
      quantity_change: 10,
      reference: '',
      document_reference: 'DC 7',
      narration: '',
      item_name: '',
      sku: '',
    },
    ...{ batch_number: 'NEW1', manufactured: '01/06/2025', expiry: '2027-05-31', unit_cost: 0 },
    ...{ quoted_unit_price: 0, price_tax_basis: 'unspecified', quantity_conversion_factor: 0 },
    ...{ converted_unit: '', conversion_precision: 3, case_quantity: 1, pieces_per_case: 10 },
    conversion_basis: 'units',
  };
}
