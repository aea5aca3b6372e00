/*
 * Shows the stock statement by items, with optional grouping. It joins the route's search and a
 * patch bound to the same parser to StockStatement, and tells it through itemsOf which choices
 * show the items of a group.
 */
import { useSearchPatch } from '~/kit/report/report-search';
import { parseStockStatementSearch } from '../stock-statement-search';
import { AppReportsStockReportsStockStatementRoute as Route } from './route';
import { StockStatement } from './statement';
import { StatementChoices } from './statement-choices';

export function Screen() {
  const search = Route.useSearch();
  const patch = useSearchPatch(parseStockStatementSearch);
  return (
    <StockStatement
      title="Stock Statement"
      help={HELP}
      prefix="stock-statement"
      findPlaceholder="Item, company, page…"
      Choices={StatementChoices}
      search={search}
      patch={patch}
      itemsOf={({ value }) => {
        // A group without a value has no name to filter by, so it opens nothing.
        if (!value) return undefined;
        // Grouped by manufacturer, a group with the value 'X' gives `{ mfr: ['X'], at: '' }`;
        // under the other grouping the name goes to `tech`. StockStatement lays this over the
        // current search, so choices not named here stay.
        return { ...(search.group === 'manufacturer' ? { mfr: [value] } : { tech: [value] }), at: '' };
      }}
    />
  );
}

const HELP = (
  <>
    <p>
      Opening, receipts, issues and closing stock of every item for the period. Group by manufacturer or
      technical name to see their totals; tick Summary for one line per group.
    </p>
    <p>
      Click a column title to sort by it, and again to reverse. Shift+click another title to sort within it,
      for example Opening and then Item. From the keyboard, Tab to the titles, move with ← →, press Enter
      (Shift+Enter to add). Columns chooses the columns shown and printed.
    </p>
    <p>
      Every choice is kept in the page address, so a copied link opens the same report. F2 marks items; F10
      then prints only the marked items.
    </p>
  </>
);
