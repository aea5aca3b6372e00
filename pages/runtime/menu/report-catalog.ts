/**
 * Holds the catalogue of reports as plain data: categories, the reports in each and, where a
 * report needs one, a small menu of its own. buildMenuPads looks a category up by its title and
 * turns its reports into the entries of a numbered pad, so the letters, order and titles here
 * shape the menu, the search over it and the match of an address to its pad. The types have no
 * mark for writing, so reports stay in a menu that can only be read. The shared entry for reports
 * beyond the free letters is made by buildMenuPads and isn't part of this data.
 */
interface ReportAction {
  /**
   * A letter or digit from MENU_KEY_ORDER, different for each action of the report. Sorting goes
   * by the place in that string, so digits come after letters, and a key it lacks, such as 0,
   * would get -1 and come first. Gaps do no harm: Department Reports uses 1, 3, 4 and 5, and
   * Appendix B is found as 5N3.
   */
  key: string;
  /**
   * The search puts this behind the title of the report, as in "5N4 Department Reports: Form N",
   * so it needn't repeat what the report is called.
   */
  title: string;
  /**
   * Counts as an address of the pad, since padForPath looks through actions as well as entries.
   * Where a report has just one action, this address takes the place of the report's own.
   */
  to: string;
}

/**
 * The shape fits MenuEntry but for the optional key, so reportPad can spread a report into an
 * entry and has only the letter to supply. The search uses the heading of an entry but not that of
 * an action, so a report that ends up under the shared entry isn't found by it. One with a heading
 * therefore needs a fixed key, as Customer Outstanding has with B.
 */
interface ReportCatalogEntry {
  /**
   * The search shows it behind the digit of the pad and the letter of the report, as in "4P Bank
   * Book". Different categories may use the same title, as Analytical and Special Reports both do
   * with Purchase Analysis: the search merges items only when the address and the title with its
   * keys are both equal.
   */
  title: string;
  /**
   * The address doesn't have to agree with the category. Batch wise Stock St. is listed under
   * Special Reports with an address in stock-reports, and padForPath answers pad 7 for it, because
   * it compares addresses under /reports/ with the entries and not with the name in the path.
   * Addresses below this one match as well, as gstr-1/b2b does for GSTR-1. If two pads listed the
   * same address, the earlier pad would win.
   */
  to: string;
  /** Another name by which the report is found. */
  heading?: string;
  /** The report's letter in its menu; one without gets a letter that is free. */
  key?: string;
  /**
   * With two or more, the report keeps its own address and gets a menu sorted by key; with one, it
   * opens that action directly; an empty list counts as none. A report with actions needs a fixed
   * key: without one it could be moved under the shared entry, where its actions would lie one
   * level deeper than the search and padForPath look.
   */
  actions?: readonly ReportAction[];
}

/**
 * A category is found by its title, so the order of the categories doesn't affect the pads: GST
 * Reports stands first in the catalogue and still becomes pad 9. If two had the same title, only
 * the first would reach the menu.
 */
export interface ReportCategory {
  /**
   * Has to equal the title that buildMenuPads asks for, such as "Stock Reports" for pad 5, down to
   * spaces and capitals. If it doesn't, that pad finds no reports, and a pad without entries is
   * left out of the menu without an error.
   */
  title: string;
  /**
   * The order matters for reports without a key, which take the free letters from the front.
   * Special Reports leaves L, P, Q, U, V, W, X, Y and Z for 17 of them: the first eight get L to
   * Y, the other nine share Z with keys A to I. A keyless report put before Book Debits would push
   * that from L to P and shift the others; one added at the end there moves none. Fixed keys must
   * differ within a category, or two entries would have the same code.
   */
  reports: readonly ReportCatalogEntry[];
}

/** Every report that is offered, in the order in which lists show them. */
export const reportCatalog: readonly ReportCategory[] = [
  {
    title: 'GST Reports',
    reports: [
      { key: 'A', title: 'GSTR-3B', to: '/reports/gst-reports/gstr-3b' },
      { key: 'B', title: 'GSTR-1', to: '/reports/gst-reports/gstr-1' },
      { key: 'C', title: 'GSTR-2', to: '/reports/gst-reports/gstr-2' },
      { key: 'I', title: 'GST Sales/Purchase Details', to: '/reports/gst-reports/sales-purchase-details' },
      { key: 'E', title: 'HSN Stock Statement', to: '/reports/gst-reports/hsn-stock' },
      { key: 'G', title: 'TCS / TDS Statement', to: '/reports/gst-reports/tds-tcs' },
      { key: 'F', title: 'Invoice Series Status', to: '/reports/financial-reports/invoice-series-status' },
      { key: 'H', title: 'GST Monthly Totals', to: '/reports/financial-reports/gst-sale-purchase-summary' },
      { title: 'GST E-Invoice Export', to: '/reports/financial-reports/einvoice-excluded' },
    ],
  },
  {
    title: 'Financial Reports',
    reports: [
      { key: 'K', title: 'Ledger', to: '/reports/financial-reports/ledger' },
      { key: 'D', title: 'A/c Copy', to: '/reports/financial-reports/account-copy' },
      { key: 'T', title: 'Cash Day Book', to: '/reports/financial-reports/day-book' },
      { key: 'B', title: 'Cash Book', to: '/reports/financial-reports/cash-book' },
      { title: 'Bank Book', to: '/reports/financial-reports/bank-book' },
      { key: 'C', title: 'Journal', to: '/reports/financial-reports/journal-book' },
      { key: 'E', title: 'Trial Balance', to: '/reports/financial-reports/trial-balance' },
      { key: 'F', title: 'Trading Account', to: '/reports/financial-reports/trading-account' },
      { key: 'G', title: 'Profit & Loss Statement', to: '/reports/financial-reports/profit-and-loss' },
      { key: 'H', title: 'Balance Sheet', to: '/reports/financial-reports/balance-sheet' },
      { key: 'N', title: 'Receipts/Payments List', to: '/reports/financial-reports/receipts-payments' },
      { key: 'O', title: 'A/c Position', to: '/reports/financial-reports/account-position' },
      { key: 'J', title: 'Multi Ledger', to: '/reports/financial-reports/multi-ledger' },
      { key: 'M', title: 'Consolidated Ledger', to: '/reports/financial-reports/consolidated-ledger' },
      { title: 'Consolidated Interest', to: '/reports/financial-reports/consolidated-interest' },
      {
        title: 'Consolidated Outstanding',
        to: '/reports/financial-reports/consolidated-outstanding-interest',
      },
      { key: 'L', title: 'Cash Balance Breakup', to: '/reports/financial-reports/cash-balance-breakup' },
      { key: 'R', title: 'Category wise Ledger', to: '/reports/financial-reports/category-wise-ledger' },
      { key: 'S', title: 'Sales Ledger', to: '/reports/financial-reports/sales-ledger' },
      { key: 'U', title: 'Bills Day Book', to: '/reports/financial-reports/bills-day-book' },
      { key: 'A', title: '4 Col Day Book', to: '/reports/financial-reports/four-column-day-book' },
      { key: 'I', title: 'Balance Sheet (Grouped)', to: '/reports/financial-reports/balance-sheet-grouped' },
    ],
  },
  {
    title: 'Stock Reports',
    reports: [
      { key: 'A', title: 'Stock Ledger', to: '/reports/stock-reports/ledger' },
      { key: 'B', title: 'Stock Board', to: '/reports/stock-reports/stock-board' },
      { key: 'C', title: 'Stock Statement', to: '/reports/stock-reports/stock-statement' },
      { key: 'E', title: 'Sales Statement', to: '/reports/stock-reports/sales-statement' },
      { key: 'F', title: 'Purchase Statement', to: '/reports/stock-reports/purchase-statement' },
      { key: 'G', title: 'Group Wise Stock Statement', to: '/reports/stock-reports/group-statement' },
      { key: 'H', title: 'Stock Daily Movement', to: '/reports/stock-reports/daily-movement' },
      {
        key: 'N',
        title: 'Department Reports',
        to: '/reports/stock-reports/form-x',
        actions: [
          { key: '1', title: 'Form X', to: '/reports/stock-reports/form-x' },
          { key: '3', title: 'Appendix B', to: '/reports/stock-reports/appendix-b' },
          { key: '4', title: 'Form N', to: '/reports/stock-reports/form-n' },
          { key: '5', title: 'Stock St.', to: '/reports/stock-reports/department-stock' },
        ],
      },
      { key: 'O', title: 'Retail Stock Register', to: '/reports/stock-reports/fertiliser-retail-register' },
      { key: 'P', title: 'Sale Ara', to: '/reports/stock-reports/sale-ara' },
      { key: 'T', title: 'Batch wise Sales', to: '/reports/stock-reports/batch-sales' },
      { key: 'U', title: 'Stock Register', to: '/reports/stock-reports/retail-register' },
      { key: 'V', title: 'Stock Verification', to: '/reports/stock-reports/rate-verification' },
      {
        key: 'W',
        title: 'Dealer wise Purchases / Sales',
        to: '/reports/stock-reports/dealer-purchases-sales',
      },
      {
        key: 'L',
        title: 'Purchase Returns Statement',
        to: '/reports/stock-reports/purchase-returns-statement',
      },
      { key: 'M', title: 'Sales Returns Statement', to: '/reports/stock-reports/sales-returns-statement' },
      { key: 'D', title: 'Bank Stock Statement', to: '/reports/stock-reports/bank-stock' },
      { key: 'I', title: 'Packing Wise Stock', to: '/reports/stock-reports/packing-stock' },
      { key: 'J', title: 'Tech. Stock Statement', to: '/reports/stock-reports/tech-stock-statement' },
      { key: 'K', title: 'Stock Statement (Values)', to: '/reports/stock-reports/stock-values' },
      { key: 'R', title: 'Stock Statement with Source', to: '/reports/stock-reports/stock-with-source' },
      { key: 'S', title: 'Fert. Stock Statement', to: '/reports/stock-reports/fertilizer-stock' },
      { key: 'X', title: 'Group Wise Net Purchases', to: '/reports/stock-reports/net-purchases' },
      { title: 'Fertilizer Stock & Sales Register', to: '/reports/stock-reports/fertilizer-register' },
      { title: 'Godown Stock Board', to: '/reports/stock-reports/godown-stock' },
      { title: 'Wholesale / Retail Stock Movement', to: '/reports/stock-reports/fertilizer-pools' },
      { key: 'Q', title: 'Closing Stock Statement', to: '/reports/stock-reports/closing-stock-statement' },
      { title: 'Closing Stock Valuation', to: '/reports/stock-reports/closing-stock-valuation' },
      { title: 'Account Wise Stock Movement', to: '/reports/stock-reports/account-wise-stock-movement' },
    ],
  },
  {
    title: 'Analytical Reports',
    reports: [
      { key: 'A', title: 'Day to Day Sales', to: '/reports/analytical-reports/day-to-day-sales' },
      { key: 'H', title: 'Day to Day Purchases', to: '/reports/analytical-reports/day-to-day-purchases' },
      { key: 'B', title: 'Sales Analysis', to: '/reports/analytical-reports/sales-analysis' },
      { key: 'I', title: 'Purchase Analysis', to: '/reports/analytical-reports/purchase-analysis' },
      { key: 'C', title: 'Bill wise Analysis [Sales]', to: '/reports/analytical-reports/bill-wise-sales' },
      {
        key: 'J',
        title: 'Bill wise Analysis [Purchases]',
        to: '/reports/analytical-reports/bill-wise-purchases',
      },
      { key: 'D', title: 'Product Group Wise Sales', to: '/reports/analytical-reports/product-group-sales' },
      {
        key: 'K',
        title: 'Product Group Wise Purchases',
        to: '/reports/analytical-reports/product-group-purchases',
      },
      {
        key: 'E',
        title: 'Customer vs Product Sales',
        to: '/reports/analytical-reports/customer-vs-product-sales',
      },
      {
        key: 'F',
        title: 'Product vs Customer Sales',
        to: '/reports/analytical-reports/product-vs-customer-sales',
      },
      {
        key: 'N',
        title: 'Pur.Analysis ( Disc. )',
        to: '/reports/analytical-reports/purchase-discount-analysis',
      },
      {
        key: 'L',
        title: 'Supplier vs Product Purchases',
        to: '/reports/analytical-reports/supplier-vs-product-purchases',
      },
      {
        key: 'M',
        title: 'Product vs Supplier Purchases',
        to: '/reports/analytical-reports/product-vs-supplier-purchases',
      },
      { key: 'G', title: 'Daily Sales', to: '/reports/analytical-reports/daily-sales-detail' },
    ],
  },
  {
    title: 'Special Reports',
    reports: [
      { key: 'N', title: 'Daily Stock Statement', to: '/reports/special-reports/daily-stock-statement' },
      { key: 'S', title: 'Batch wise Stock St.', to: '/reports/stock-reports/batch-wise-stock' },
      {
        key: 'A',
        title: 'Creditors/Debtors St.',
        to: '/reports/special-reports/creditors-debtors-statement',
      },
      {
        key: 'B',
        title: 'Customer Outstanding',
        heading: 'Outstanding',
        to: '/reports/special-reports/customer-outstanding-statement',
      },
      { title: 'Book Debits', to: '/reports/special-reports/book-debits' },
      { title: 'Out.St. [A/c Grp]', to: '/reports/special-reports/outstanding-account-group' },
      { title: 'Out.St. [Grp/Sl.Man]', to: '/reports/special-reports/outstanding-representative' },
      { title: 'Out.St. Detailed', to: '/reports/special-reports/outstanding-detailed' },
      { title: 'Supplier Outstanding', to: '/reports/special-reports/supplier-outstanding-statement' },
      { title: 'Category wise Out.St.', to: '/reports/special-reports/outstanding-category' },
      { key: 'G', title: 'Bill Ageing St.', to: '/reports/special-reports/bill-ageing' },
      {
        key: 'H',
        title: 'Cust. Vs Product Group Sales',
        to: '/reports/analytical-reports/party-product-group-turnover',
      },
      { title: 'C.D. Statement', to: '/reports/special-reports/cash-discount' },
      { title: 'Out.St. with Interest', to: '/reports/special-reports/outstanding-interest' },
      { title: 'Purchase Due Dates', to: '/reports/special-reports/purchase-due-dates' },
      { key: 'I', title: 'Tech/Group Monthly Sales', to: '/reports/special-reports/product-monthly-sales' },
      {
        key: 'J',
        title: 'Prd. Vs Monthly Purchases',
        to: '/reports/special-reports/product-monthly-purchases',
      },
      { key: 'M', title: 'Cust. Monthly Sales', to: '/reports/special-reports/customer-monthly-sales' },
      { title: 'Sales Register', to: '/reports/special-reports/sales-register' },
      { title: 'Purchase Register', to: '/reports/special-reports/purchase-register' },
      { title: 'Rep. Wise Sales', to: '/reports/special-reports/representative-sales' },
      { title: 'Comp. Wise Turnovers', to: '/reports/analytical-reports/company-turnover' },
      { title: 'Group wise BatSales', to: '/reports/analytical-reports/group-batch-sales' },
      { key: 'O', title: 'Company wise Analysis', to: '/reports/analytical-reports/company-analysis' },
      { title: 'Receipts [Month Wise]', to: '/reports/special-reports/monthly-receipts' },
      { key: 'R', title: 'Near Expiry Stocks', to: '/reports/special-reports/near-expiry-stocks' },
      { title: 'A/c Confirmation', to: '/reports/special-reports/account-confirmation' },
      { key: 'C', title: 'Cust./Supp. Analysis', to: '/reports/special-reports/account-summary' },
      { key: 'D', title: 'Rate Difference St.', to: '/reports/special-reports/rate-difference' },
      { key: 'E', title: 'Pending DC List', to: '/reports/special-reports/pending-delivery-notes' },
      {
        key: 'F',
        title: 'Pur/Sales Analysis',
        to: '/reports/analytical-reports/party-product-price-analysis',
      },
      { key: 'K', title: 'Purchase Analysis', to: '/reports/analytical-reports/supplier-purchase-analysis' },
      { key: 'T', title: 'Extra Discounts', to: '/reports/analytical-reports/extra-discounts' },
      { title: 'Seed Stock Register', to: '/reports/special-reports/seed-stock' },
    ],
  },
];
