/*
 * Holds the choices of the four reports that set parties against products: their views, orders,
 * sort keys and starting search. The types are derived from the constant lists, so a new option
 * widens its type by itself. A report's side, party or product, decides which orders it offers and
 * how it opens.
 */
import { saleBillFilterDefaults } from '~/kit/filters/sale-bill-filters';
import { reportSearchDefaults } from '~/runtime/search/report-choices';

// Four reports set parties against products: from the party's side or the product's, for sales or purchases.

export const partyProductKinds = {
  'customer-products': { trade: 'sales', side: 'party' },
  'supplier-products': { trade: 'purchases', side: 'party' },
  'product-customers': { trade: 'sales', side: 'product' },
  'product-suppliers': { trade: 'purchases', side: 'product' },
} as const;

export type PartyProductKind = keyof typeof partyProductKinds;

/**
 * The sort keys below take these in as well, and the column tables pick from them by side and
 * view.
 */
export const partyProductFigureKeys = [
  'qty',
  'returned',
  'net',
  'ltkg',
  'price',
  'amount',
  'netAmount',
] as const;

export const partyProductSortKeys = [
  'item',
  'party',
  'product',
  'area',
  'phone',
  'batch',
  'invoice',
  'date',
  'type',
  ...partyProductFigureKeys,
] as const;

export const partyProductHideable = ['serial', 'type', 'area', 'phone', 'batch', 'ltkg', 'price'] as const;

const detailOrSummary = [
  { value: 'detail', label: 'Detailed' },
  { value: 'summary', label: 'Summary' },
] as const;

/**
 * Only the customers' report can sum up by product group.
 */
export const partyProductViewOptions = {
  'customer-products': [...detailOrSummary, { value: 'group', label: 'Groups' }],
  'supplier-products': detailOrSummary,
  'product-customers': detailOrSummary,
  'product-suppliers': detailOrSummary,
} as const;

/**
 * This is the union over the four kinds, so it lets `group` through for kinds that don't offer it.
 */
export type PartyProductView = (typeof partyProductViewOptions)[PartyProductKind][number]['value'];

export const partyProductWhoOptions = [
  { value: 'both', label: 'Both' },
  { value: 'customer', label: 'Customers' },
  { value: 'farmer', label: 'Farmers' },
] as const;

export type PartyProductWho = (typeof partyProductWhoOptions)[number]['value'];

export const partyProductOrderOptions = {
  party: [
    { value: 'product', label: 'Product wise' },
    { value: 'invoice', label: 'Invoice wise' },
  ],
  product: [
    { value: 'area', label: 'Village wise' },
    { value: 'party', label: 'Party wise' },
    { value: 'date', label: 'Date wise' },
  ],
} as const;

/**
 * Joins the orders of both sides. Code that reads an order must look at the side too, as the type
 * alone doesn't rule out `area` for a party's report.
 */
export type PartyProductOrder = (typeof partyProductOrderOptions)['party' | 'product'][number]['value'];

/**
 * Gives the search with which a kind opens. For `product-suppliers` that is a summary by area
 * without returns; for `supplier-products` it is every line by product, returns included. The keys
 * written here come after the spread defaults and win over any of the same name.
 */
export function partyProductSearchDefaults(kind: PartyProductKind) {
  const ofParty = partyProductKinds[kind].side === 'party';
  return {
    ...reportSearchDefaults,
    ...saleBillFilterDefaults,
    party: '',
    product: '',
    items: [] as string[],
    view: ofParty ? 'detail' : 'summary',
    returns: ofParty,
    billed: false,
    who: 'both',
    order: ofParty ? 'product' : 'area',
  } as const;
}
