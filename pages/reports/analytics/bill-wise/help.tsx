/*
 * Holds the help text of the bill reports: a paragraph for the kind at hand, then one on sorting,
 * opening, marking and printing that they share.
 */
import type { BillWiseKind } from './titles';

/**
 * Keyed by kind, so a new kind does not compile until it has a text. The texts name the filters
 * that are offered and which amount counts, so they have to change along with the fields and the
 * model.
 */
const ABOUT: Readonly<Record<BillWiseKind, string>> = {
  sales:
    'The bills of the period under their days, each with its item lines and their GST: charges such as freight are left out, so that the days agree with what was sold of the products. Of a category, only its own lines count. Payment narrows to cash or credit bills, GST to customers with or without a GSTIN, Series to some of the bill books.',
  purchases:
    "The suppliers' bills of the period under the days on which the books took them, each with its recorded total. Of a category, the bills with a line of it are listed. Series narrows to some of the books.",
  daily:
    'Wholesale or retail sales of one category under their days, each with the party it was billed to and its recorded total. Payment narrows to cash or credit bills, GST to customers with or without a GSTIN.',
};

export function billWiseHelp(kind: BillWiseKind) {
  return (
    <>
      <p>{ABOUT[kind]}</p>
      <p>
        Click a column title to sort the bills of each day by it, and again to reverse. Enter opens a bill.
        Every choice is kept in the page address, so a copied link opens the same report. F2 marks bills; F10
        then prints only the marked ones, each day with their total.
      </p>
    </>
  );
}
