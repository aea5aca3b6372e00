import { formatFixedAmount, formatReportQuantity, formatThreeDecimals } from '~/kit/figures/formats';
import type { MonthlyReport, MonthlySearch } from './route';

interface MonthlyReportKind {
  title: string;
  printTitle(rows: MonthlySearch['rows']): string;
  /** What the rows are called: the title of their column, and the noun for several. */
  rowTitle(rows: MonthlySearch['rows']): string;
  things(rows: MonthlySearch['rows']): string;
  /** The figures are rupees, and stand under the customers' areas or representatives; otherwise they are quantities. */
  money: boolean;
}

const CUSTOMERS = { rowTitle: () => 'Customer', things: () => 'customers', money: true };

export const monthlyReportKinds: Readonly<Record<MonthlyReport, MonthlyReportKind>> = {
  customers: {
    ...CUSTOMERS,
    title: 'Customer Monthly Sales',
    printTitle: () => 'CUSTOMER WISE MONTHLY SALES',
  },
  receipts: { ...CUSTOMERS, title: 'Monthly Receipts', printTitle: () => 'MONTH WISE RECEIPTS' },
  products: {
    title: 'Tech/Group Monthly Sales',
    printTitle: rows =>
      rows === 'technical' ? 'TECHNICAL WISE MONTHLY SALES' : 'PRODUCT GROUP WISE SALES ANALYSIS',
    rowTitle: rows => (rows === 'technical' ? 'Technical name' : 'Product group'),
    things: rows => (rows === 'technical' ? 'technical names' : 'product groups'),
    money: false,
  },
  purchases: {
    title: 'Product Monthly Purchases',
    printTitle: () => 'PRODUCT WISE PURCHASE ANALYSIS',
    rowTitle: rows => (rows === 'group' ? 'Group' : 'Product'),
    things: rows => (rows === 'group' ? 'product groups' : 'products'),
    money: false,
  },
};

/** How figures are written. Rupees have two decimals, litres and kilograms three, and units are mostly whole. */
export function monthlyFormat(
  report: MonthlyReport,
  rows: MonthlySearch['rows'],
): (figure: number) => string {
  if (monthlyReportKinds[report].money) return formatFixedAmount;
  return rows === 'item' ? formatReportQuantity : formatThreeDecimals;
}

/** The unit of the figures; nothing for rupees. */
export function monthlyUnitNote(report: MonthlyReport, rows: MonthlySearch['rows']): string {
  if (monthlyReportKinds[report].money) return '';
  return rows === 'item' ? 'Quantities in units' : 'All Qty. in Lt/Kgs Only';
}

/** Said of an empty list. Goods counted in pieces have no part in one of litres and kilograms. */
export function nothingMonthly(report: MonthlyReport, rows: MonthlySearch['rows'], where: string): string {
  const hasAll = monthlyReportKinds[report].money || rows === 'item';
  return `Nothing recorded${hasAll ? '' : ' in litres or kilograms'} for ${where}.`;
}
