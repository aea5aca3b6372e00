/*
 * Turns a statement kind into the help for its screen: one paragraph picked by the kind's key,
 * then two that are the same for each statement. The texts tell of grouping, sorting, opening and
 * marking, none of which is done here, so a change to that behaviour needs its words changed here
 * too.
 */
import type { BillLineStatementKind } from './kinds';

/**
 * Record over the kind's key makes the compiler ask for a text as soon as a key is added, so the
 * lookup in statementHelp needs no fallback.
 */
const ABOUT: Readonly<Record<BillLineStatementKind['key'], string>> = {
  sales:
    'Every sale of the chosen items for the period: bill, customer, place, units, the net rate and the sale rate. The item lines show the average rates and the net and sale values. Goods that went with a delivery note and wait for their bill are among them, unless you tick Billed goods only. Choose places to see only those customers.',
  purchases:
    'Every purchase of the chosen items for the period: bill, supplier, batch, units, the net price and the agreed purchase price. Goods received and not yet billed show at their recorded cost.',
  'purchase-returns': 'Items returned to suppliers in the period, grouped by supplier.',
  'sales-returns':
    "Items returned by customers in the period, grouped by customer. Returned from sales pairs each dealer's or farmer's return with the sale it came from.",
  movement: 'Purchases, sales and returns of every item with one account in the period.',
};

export function statementHelp({ key }: BillLineStatementKind) {
  return (
    <>
      <p>{ABOUT[key]}</p>
      <p>
        Group by item, party or manufacturer; tick Summary for one line per group. Enter on a line opens its
        bill; on a group it lists that group's bills.
      </p>
      <p>
        Click a column title to sort by it, and again to reverse; Shift+click sorts within it. Columns chooses
        the columns shown and printed. Every choice is kept in the page address, so a copied link opens the
        same report. F2 marks lines; F10 then prints only the marked lines.
      </p>
    </>
  );
}
