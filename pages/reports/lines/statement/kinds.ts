import type { BillLineKind } from '@zarvo/native-contract/books/reports/lines/bill-lines';

export const billLineGroupOptions = [
  { value: '', label: 'None' },
  { value: 'item', label: 'Item' },
  { value: 'party', label: 'Party' },
  { value: 'manufacturer', label: 'Manufacturer' },
] as const;

export type BillLineGrouping = (typeof billLineGroupOptions)[number]['value'];

/** What one of the statements is about. A column whose title is missing is left out. */
export interface BillLineStatementKind {
  key: BillLineKind | 'movement';
  title: string;
  printTitle: string;
  /** The kinds of bill whose lines are listed; those of one day stand in this order. */
  kinds: readonly BillLineKind[];
  partyTitle: string;
  /** The choice that stands at the head of the paper. */
  keyLine: 'item' | 'party' | 'account';
  rateTitle?: string;
  priceTitle: string;
  amountTitle: string;
  valueTitle?: string;
  /** Customers can be chosen by their places, too. */
  places: boolean;
  /** The list can be narrowed to cash or credit bills, and to registered customers or others. */
  saleBills: boolean;
  defaults: { group: BillLineGrouping; summary: boolean };
}

const BY_ITEM = { group: 'item', summary: true } as const;
const BY_PARTY = { group: 'party', summary: false } as const;

export const salesStatementKind: BillLineStatementKind = {
  key: 'sales',
  title: 'Sales Statement',
  printTitle: 'PRODUCT WISE SALES STATEMENT',
  kinds: ['sales'],
  partyTitle: 'Customer',
  keyLine: 'item',
  rateTitle: 'Net rate',
  priceTitle: 'Sale rate',
  amountTitle: 'Net value',
  valueTitle: 'Sale value',
  places: true,
  saleBills: true,
  defaults: BY_ITEM,
};

export const purchaseStatementKind: BillLineStatementKind = {
  key: 'purchases',
  title: 'Purchase Statement',
  printTitle: 'PRODUCT WISE PURCHASE STATEMENT',
  kinds: ['purchases'],
  partyTitle: 'Supplier',
  keyLine: 'item',
  rateTitle: 'Net price',
  priceTitle: 'Pur. price',
  amountTitle: 'Value',
  valueTitle: 'Pur. value',
  places: false,
  saleBills: false,
  defaults: BY_ITEM,
};

export const salesReturnsStatementKind: BillLineStatementKind = {
  key: 'sales-returns',
  title: 'Sales Returns Statement',
  printTitle: 'SALES RETURN STATEMENT',
  kinds: ['sales-returns'],
  partyTitle: 'Customer',
  keyLine: 'party',
  priceTitle: 'Price',
  amountTitle: 'Amount',
  places: false,
  saleBills: true,
  defaults: BY_PARTY,
};

export const purchaseReturnsStatementKind: BillLineStatementKind = {
  key: 'purchase-returns',
  title: 'Purchase Returns Statement',
  printTitle: 'PURCHASE RETURN STATEMENT',
  kinds: ['purchase-returns'],
  partyTitle: 'Supplier',
  keyLine: 'party',
  priceTitle: 'Price',
  amountTitle: 'Amount',
  places: false,
  saleBills: false,
  defaults: BY_PARTY,
};

export const movementKind: BillLineStatementKind = {
  key: 'movement',
  title: 'Account Wise Stock Movement',
  printTitle: 'ACCOUNT WISE STOCK MOVEMENT',
  kinds: ['purchases', 'sales-returns', 'sales', 'purchase-returns'],
  partyTitle: 'Party',
  keyLine: 'account',
  priceTitle: 'Price',
  amountTitle: 'Amount',
  places: false,
  saleBills: false,
  defaults: BY_ITEM,
};
