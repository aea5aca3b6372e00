/*
 * Gives the help text of a register: one paragraph that depends on its kind, then two about
 * sorting, columns, marks and printing that the kinds share. The texts restate rules kept
 * elsewhere, such as the grouping in `buildRegister` and the totals on last lines, so a change
 * there has to be followed here.
 */
import type { RegisterKind } from './search';

const ABOUT: Readonly<Record<RegisterKind, string>> = {
  sales:
    "Every item line of the category's bills in the period: credit customers under their names by area, then the cash bills. The amount is units × the net rate; each bill's total shows on its last line. Payment narrows to cash or credit bills, GST to customers with or without a GSTIN, Area to customers from there, however they paid.",
  purchases:
    'Units and value of each product bought from each supplier in the period: suppliers by area, their products by company with the company total on its last line.',
  representative:
    'Sales, returns and net of each product sold to the customers of one representative in the period. Litres / kg shows product groups. Product summary gives one line per product. Payment narrows to cash or credit bills and GST to customers with or without a GSTIN; either leaves out goods delivered and not yet billed.',
};

export function registerHelp(kind: RegisterKind) {
  // Enter leads to a bill in the sales register alone, because the lines of the other kinds gather
  // goods by product.
  return (
    <>
      <p>{ABOUT[kind]}</p>
      <p>
        Click a column title to sort by it, and again to reverse; Shift+click sorts within it. Columns chooses
        the columns shown and printed. Enter on a line opens its {kind === 'sales' ? 'bill' : 'stock ledger'}.
      </p>
      <p>
        Every choice is kept in the page address, so a copied link opens the same report. F2 marks lines; F10
        then prints only the marked lines.
      </p>
    </>
  );
}
