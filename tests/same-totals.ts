// What several reports of the catalogue tell of the sample year, each in a column of its own.

/** The end of a report's address, where needed with its first choice, and the column's title on paper. */
export type PrintedColumn = readonly [report: string, column: string];

/**
 * Each key names one figure, and the columns below it should all end in that figure, whatever they
 * are called on paper. A report may stand under several keys with different columns:
 * `godown-stock` gives units in 'Op.Stock' and litres and kilograms in 'In Lt/Kg'. Titles have to
 * be spelled as they are printed, since `printedTotals` uses the printed heading as its key.
 */
export const SAME_TOTALS: Readonly<Record<string, readonly PrintedColumn[]>> = {
  'sales with GST': [
    ['special-reports/sales-register', 'Amount'],
    ['bill-wise-sales', 'Bill Value'],
    ['day-to-day-sales', 'Total Sales'],
    ['sales-analysis', 'Net Amount'],
    ['sale-ara', 'Amount'],
    ['sales-purchase-details', 'Total Amt'],
  ],
  'sales less returns': [
    ['representative-sales', 'Net Value'],
    ['party-product-price-analysis', 'Amount'],
  ],
  'litres and kilograms sold': [
    ['representative-sales', 'Net Qty. in Lt/Kg'],
    ['party-product-price-analysis', 'LT/KG'],
    ['product-monthly-sales', 'TOTAL'],
  ],
  'units of an item sold': [
    ['stock-reports/ledger', 'Sales Qty'],
    ['batch-sales', 'Units'],
    ['product-vs-customer-sales', 'Units'],
  ],
  'purchase bills': [
    ['bill-wise-purchases', 'Bill Value'],
    ['day-to-day-purchases', 'Total Purchases'],
    ['dealer-purchases-sales', 'Purchase Value'],
  ],
  'goods bought': [
    ['special-reports/purchase-register', 'Amount'],
    ['purchase-analysis', 'Net Amount'],
    ['purchase-statement', 'Value'],
  ],
  'units in stock': [
    ['stock-statement', 'Cl.Stock'],
    ['department-stock', 'Cl.Stock'],
    ['closing-stock-statement', 'Cl.Stock'],
    ['closing-stock-valuation', 'Cl.Stock'],
    ['fertilizer-register', 'Closing (Bags)'],
    ['godown-stock', 'Op.Stock'],
    ['stock-board', 'Opening Stock'],
  ],
  // The statement prints its values under its quantities.
  'the worth of the stock with GST': [
    ['closing-stock-valuation', 'Stk.Value'],
    ['closing-stock-statement', 'Stk.Value'],
    ['stock-values', 'Cl.Stock'],
  ],
  'litres and kilograms in stock': [
    ['stock-statement?group=technical', 'Cl.Stock'],
    ['group-statement', 'Cl.Stock'],
    ['godown-stock', 'In Lt/Kg'],
    ['stock-board', 'Lts/Kgs'],
  ],
  'balances in debit': [
    ['trial-balance', 'Debit'],
    ['trial-balance?option=detailed', 'Cl. Debit'],
    ['outstanding-account-group', 'Debit'],
    ['accounts', 'Debit'],
  ],
  'what customers owe': [
    ['customer-outstanding-statement', 'Cl.Debit'],
    ['outstanding-category', 'Cl.Debit'],
    ['creditors-debtors-statement', 'Amount'],
  ],
  "a customer's balance": [
    ['financial-reports/ledger', 'Balance'],
    ['account-copy', 'Balance'],
    ['account-summary', 'BALANCE'],
    ['account-position', 'Debit'],
  ],
  'money in the bank': [
    ['bank-book', 'Debit'],
    ['ledger?account=@bank', 'Balance'],
  ],
  'cash in hand': [
    ['cash-book', 'Debit'],
    ['cash-balance-breakup', 'Closing'],
    ['financial-reports/day-book', 'Receipts'],
    ['four-column-day-book', 'Receipts'],
  ],
};

/** Runs in a page: the last total of each column of a printed report, by the column's title. */
export function printedTotals(html: string): Record<string, number> {
  // The parsed document is separate from the page, and scripts in it don't run.
  const paper = new DOMParser().parseFromString(html, 'text/html');
  // Titles are found by position, so this counts on one heading cell for each column.
  const titles = [...paper.querySelectorAll('thead th')].map(title => title.textContent);
  const totals: Record<string, number> = {};
  // Only a part of the class is compared, so `_total_1ab2c` matches whatever follows the name.
  for (const row of paper.querySelectorAll('tr[class*=_total_]')) {
    // Counts columns, not cells, as a cell may span several.
    let place = 0;
    for (const cell of row.querySelectorAll('td')) {
      // Takes a figure only if nothing or ` Dr` follows it: `1,250.00 Dr` gives `1,250.00`, while
      // `1,250.00 Cr`, a label or an empty cell gives nothing.
      const figure = /^−?[\d,.]+(?= Dr$|$)/.exec(cell.textContent)?.[0];
      // `−1,250.50` becomes -1250.5: the commas go, and the typographic minus turns into the
      // hyphen that `Number` can read. A later total row overwrites an earlier one under the same
      // title.
      if (figure) totals[titles[place] ?? ''] = Number(figure.replaceAll(',', '').replace('−', '-'));
      // After a label across three columns the place is 3, which is the fourth title.
      place += cell.colSpan;
    }
  }
  return totals;
}
