/**
 * Picks the wording of a bill-wise report from its kind and from whether bills or returns are
 * shown. The table is a Record over the kinds, so a kind added to the union doesn't compile until
 * it has titles for both.
 */
export type BillWiseKind = 'sales' | 'purchases' | 'daily';

export interface BillWiseTitles {
  title: string;
  print: string;
  party: string;
  dayTotal: string;
}

/**
 * Both sides of the daily entry point to this one object, so an edit here changes both.
 */
const DAILY_TITLES: BillWiseTitles = {
  title: 'Daily Sales',
  print: 'DAILY SALES',
  party: 'Party Name',
  dayTotal: 'Total Day Sales',
};

const TITLES: Readonly<Record<BillWiseKind, { bills: BillWiseTitles; returns: BillWiseTitles }>> = {
  sales: {
    bills: {
      title: 'Bill wise Analysis [Sales]',
      print: 'DAILY SALES STATEMENT',
      party: 'Customer Name',
      dayTotal: 'Total Day Sales',
    },
    returns: {
      title: 'Bill wise Sales Returns',
      print: 'DAILY SALES RETURNS STATEMENT',
      party: 'Customer Name',
      dayTotal: 'Total Day Returns',
    },
  },
  purchases: {
    bills: {
      title: 'Bill wise Analysis [Purchases]',
      print: 'DAILY PURCHASE ANALYSIS',
      party: 'Supplier Name',
      dayTotal: 'Total Day Purchases',
    },
    returns: {
      title: 'Bill wise Purchase Returns',
      print: 'DAILY PURCHASE RETURNS ANALYSIS',
      party: 'Supplier Name',
      dayTotal: 'Total Day Returns',
    },
  },
  // The daily detail has no returns.
  daily: { bills: DAILY_TITLES, returns: DAILY_TITLES },
};

/**
 * Returns the shared entry, not a copy, so callers must not write to it. ('purchases', true) gives
 * 'Bill wise Purchase Returns'.
 */
export function billWiseTitles(kind: BillWiseKind, returns: boolean): BillWiseTitles {
  return TITLES[kind][returns ? 'returns' : 'bills'];
}
