/*
 * Holds the fixed data by which the kinds of outstanding statement differ: headings, party
 * choices, grouping, balance filters and the first sort order. A kind leads to its entry in
 * outstandingVariants, and the value of a chosen party leads on to account types in
 * outstandingPartyTypes. The two tables are tied by plain strings alone, so a party value has to
 * be spelt the same in both. Nothing is computed from a user's input and no state is kept.
 */
import { DEALER_TYPES, SUNDRY_TYPES } from '@zarvo/values/party-types';

/** The eight statements of what is outstanding, which one screen shows. */
export type OutstandingKind =
  'customer' | 'supplier' | 'representative' | 'category' | 'detail' | 'group' | 'creditors' | 'book-debits';

/**
 * Read-only, so that the lists made with "as const" fit. Value is any string by default, as for
 * parties, and can be narrowed, as for balances.
 */
type Options<Value extends string = string> = readonly { value: Value; label: string }[];

/**
 * The shared list of balance options offers the first three; 'unsecured' is added by the creditors
 * entry alone.
 */
export type OutstandingBalance = 'all' | 'debit' | 'credit' | 'unsecured';

/**
 * A property that is left out reads as undefined, so code that uses an entry has to cope with its
 * absence: 'detail', for one, has no parties, no balances and no summary.
 */
interface OutstandingVariant {
  title: string;
  printTitle: string;
  /** The statement tells of one day, from the start of the year. */
  asOn?: boolean;
  /** The label of the field that chooses the parties. */
  partyLabel?: string;
  /**
   * The compiler doesn't check these values against outstandingPartyTypes. A misspelt one would
   * find no types there and so act like 'all'.
   */
  parties?: Options;
  /** What the accounts are grouped by; without it they stand in one list. */
  groupTitle?: string;
  balances?: Options<OutstandingBalance>;
  /** The statement can show the closing balances alone. */
  summary?: boolean;
  /**
   * One sort key, or several joined by commas in order of weight, as in 'date,name'.
   */
  defaultSort: string;
}

/**
 * Without "as const" each value would widen to string and no longer fit
 * Options<OutstandingBalance>.
 */
export const outstandingBalanceOptions = [
  { value: 'all', label: 'Both' },
  { value: 'debit', label: 'Debit' },
  { value: 'credit', label: 'Credit' },
] as const;
export const outstandingGroupByOptions = [
  { value: 'area', label: 'Area' },
  { value: 'representative', label: 'Representative' },
] as const;
export const outstandingViewOptions = [
  { value: 'accounts', label: 'Accounts' },
  { value: 'monthly', label: 'Month wise' },
] as const;
export const outstandingAgedOptions = [
  { value: 'both', label: 'Above and below' },
  { value: 'below', label: 'Below only' },
] as const;
export const outstandingBasisOptions = [
  { value: 'type', label: 'A/c type' },
  { value: 'group', label: 'A/c group (Trade Debtors)' },
] as const;
export const bookDebitsSides = [
  { value: 'debit', label: 'Debtors' },
  { value: 'credit', label: 'Creditors' },
] as const;

/**
 * Shared by 'customer' and 'category', so a change here shows in both statements.
 */
const CUSTOMER_CHOICES = [
  { value: 'all', label: '* All' },
  { value: 'farmer', label: 'Farmer' },
  { value: 'customer', label: 'Customer' },
];

/**
 * The Record type demands an entry for each kind, so a new kind doesn't compile until it is
 * described here.
 */
export const outstandingVariants: Record<OutstandingKind, OutstandingVariant> = {
  customer: {
    title: 'Customer Outstanding',
    printTitle: 'CUSTOMERS OUTSTANDING St.',
    parties: CUSTOMER_CHOICES,
    groupTitle: 'Area',
    balances: outstandingBalanceOptions,
    summary: true,
    defaultSort: 'name',
  },
  supplier: {
    title: 'Supplier Outstanding',
    printTitle: 'SUPPLIERS OUTSTANDING St.',
    parties: [
      { value: 'all', label: '* All' },
      { value: 'supplier', label: 'Supplier' },
      { value: 'mixed', label: 'Customer - Supplier' },
    ],
    groupTitle: 'Area',
    balances: outstandingBalanceOptions,
    summary: true,
    defaultSort: 'name',
  },
  representative: {
    title: 'Out.St. [Grp/Sl.Man]',
    printTitle: 'CUSTOMER OUTSTANDING STATEMENT',
    partyLabel: 'A/c type',
    parties: [
      { value: 'dealer', label: 'Dealer' },
      { value: 'farmer', label: 'Farmer' },
    ],
    groupTitle: 'Representative',
    summary: true,
    defaultSort: 'name',
  },
  category: {
    title: 'Category wise Out.St.',
    printTitle: '[ CATEGORY WISE OUT-STANDING ]',
    parties: CUSTOMER_CHOICES,
    groupTitle: 'Area',
    balances: outstandingBalanceOptions,
    summary: true,
    defaultSort: 'name',
  },
  detail: {
    title: 'Out.St. Detailed',
    printTitle: 'DETAILED CUSTOMERS OUTSTANDING St.',
    groupTitle: 'Area',
    defaultSort: 'name',
  },
  group: {
    title: 'Out.St. [A/c Grp]',
    printTitle: 'OUTSTANDING STATEMENT',
    asOn: true,
    groupTitle: 'A/c group',
    defaultSort: 'name',
  },
  creditors: {
    title: 'Creditors/Debtors St.',
    printTitle: 'CREDITORS / DEBTORS STATEMENT',
    asOn: true,
    partyLabel: 'Parties',
    parties: [
      { value: 'all', label: 'Both' },
      { value: 'trade', label: 'Trade' },
      { value: 'farmer', label: 'Others (farmers)' },
    ],
    balances: [...outstandingBalanceOptions, { value: 'unsecured', label: 'Unsecured loans' }],
    defaultSort: 'name',
  },
  'book-debits': {
    title: 'Book Debits',
    printTitle: 'BOOK DEBITS STATEMENT',
    asOn: true,
    defaultSort: 'date,name',
  },
};

/** The account types that a choice of parties keeps; all where none are named. */
export const outstandingPartyTypes: Readonly<Record<string, readonly string[]>> = {
  farmer: ['Farmer'],
  customer: DEALER_TYPES,
  dealer: DEALER_TYPES,
  supplier: ['Supplier'],
  mixed: ['Customer - Supplier'],
  trade: SUNDRY_TYPES,
};
