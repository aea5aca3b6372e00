/*
 * Writes the help of a monthly report: a paragraph of its own, then one on keys and columns that
 * differs only in what Enter opens.
 */
import type { MonthlyReport } from './route';

/**
 * A new kind of report does not compile until it has a paragraph here.
 */
const ABOUT: Readonly<Record<MonthlyReport, string>> = {
  customers:
    "Sales month by month, April to March, on credit and for cash, as far as they were made out to a customer's account. Customers stand under their areas or representatives. Include returns takes each month's returns off; Payment narrows to cash or credit bills, GST to customers with or without a GSTIN.",
  products:
    "Litres or kilograms sold month by month, April to March, of each product group or technical name. Include returns takes each month's returns off. Payment narrows to cash or credit bills, GST to customers with or without a GSTIN; either leaves out goods delivered and not yet billed. Goods counted in pieces have no litres or kilograms, and no part here.",
  purchases:
    'Units bought month by month, April to March, of each product, or litres and kilograms of each group, less what was returned; from one supplier or all. Goods counted in pieces stand under Product alone.',
  receipts:
    'What each customer paid month by month, April to March, in cash, through the bank or by journal. Customers stand under their areas or representatives.',
};

export function monthlyHelp(report: MonthlyReport) {
  // The rows of these two are customers' accounts, so Enter leads to a ledger; the rows of the
  // other two are goods, and it leads to the stock.
  const isOfCustomers = report === 'customers' || report === 'receipts';
  // The explicit `{' '}` keep the sentences apart, because JSX drops the white space around a line
  // break.
  return (
    <>
      <p>{ABOUT[report]}</p>
      <p>
        Click a column title to sort by it, and again to reverse; Shift+click sorts within it. Columns hides
        months, on paper too.{' '}
        {isOfCustomers
          ? "Enter opens the customer's ledger, and on an area or representative shows its customers alone."
          : 'Enter opens the stock.'}{' '}
        Every choice is kept in the page address, so a copied link opens the same report. F2 marks rows; F10
        then prints only the marked ones.
      </p>
    </>
  );
}
