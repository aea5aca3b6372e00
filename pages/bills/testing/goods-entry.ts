import type { ListedInventoryMovement } from '@zarvo/native-contract/books/goods-movements/inventory-movements';

/** Ten units that came without their bill. */
export function goodsEntry(changes: Partial<ListedInventoryMovement> = {}): ListedInventoryMovement {
  return {
    id: 'goods',
    product: 'item',
    stock_batch: '',
    party_account: '',
    party_name: '',
    movement_type: 'receipt',
    business_purpose: '',
    movement_date: '2026-05-02',
    quantity_change: 10,
    reference: '',
    document_reference: '',
    narration: '',
    item_name: '',
    sku: '',
    batch_number: '',
    manufactured: '',
    expiry: '',
    unit_cost: 0,
    quoted_unit_price: 0,
    price_tax_basis: 'exclusive',
    quantity_conversion_factor: 0,
    converted_unit: '',
    conversion_precision: 3,
    case_quantity: 0,
    pieces_per_case: 0,
    conversion_basis: 'units',
    pending_quantity: 10,
    allocated_quantity: 0,
    invoice_allocations: [],
    ...changes,
  };
}
