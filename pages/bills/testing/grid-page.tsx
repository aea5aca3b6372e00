/*
 * Shows the grid of bill lines on a small page of its own for tests. billSheet makes the sheet
 * that holds the bill, and GridPage subscribes to it, so a change made through the sheet draws the
 * grid again with new totals, open goods and units left. Items and godown stock come in as props,
 * and further values of the bill's state can be replaced through more.
 */
import { QueryClient, QueryClientProvider } from '@tanstack/react-query';
import { billColumns, defaultBillColumns } from '@zarvo/bill-model/bill-columns';
import { billTotals } from '@zarvo/bill-model/bill-totals';
import { godownStockMap } from '@zarvo/bill-model/line-godowns';
import { withSharedBatches } from '@zarvo/bill-model/shared-batches';
import type { ReturnBillLine } from '@zarvo/native-contract/books/bills/bill-lookups';
import type { BillType } from '@zarvo/native-contract/books/document-fields';
import type { StockItem } from '@zarvo/native-contract/books/items/items';
import type { GodownStock } from '@zarvo/native-contract/books/stock-pools/stock-pools';
import { useLayoutEffect, useMemo, useState, useSyncExternalStore } from 'react';
import { handleFormKeyDown } from '~/kit/keyboard/enter-navigation';
import type { BillLinesState } from '../bill-entry/bill';
import { newBill } from '../bill-entry/bill-draft-value';
import { BillSheet } from '../bill-entry/bill-sheet';
import { findOpenGoods } from '../bill-entry/goods-doubts';
import { BillGrid, useBillLayout } from '../bill-entry/grid/bill-grid';
import { unitsLeftOf } from '../bill-entry/use-bill-items';
import { itemOption } from '../item-option';

// The grid of lines with a bill of its own, for tests: the lines change as they do on the entry screen, and the books
// are these lists.

export interface GridPageProps {
  sheet: BillSheet;
  items: readonly StockItem[];
  godownStock?: GodownStock;
  /** The keys of the columns to show, in place of those that are shown at first. */
  columns?: readonly string[];
  /**
   * Laid over the finished state last, so what is given here replaces what the page worked out.
   */
  more?: Partial<BillLinesState>;
}

const GST_RATES = [0, 5, 12, 18, 28];
/**
 * These empty values are made once, so the grid gets the same objects at each render and sees no
 * change where there is none.
 */
const NO_UNITS = new Map<string, number>();
const NO_GOODS = new Map<string, never>();
const NOTHING: readonly never[] = [];
/**
 * Shared by all pages of a test file. Without retries a failed request shows its error at once.
 */
const queries = new QueryClient({ defaultOptions: { queries: { retry: false } } });

/** A bill to a party with or without a GSTIN. */
export function billSheet(
  docType: BillType,
  gstin = '',
  returnLines: readonly ReturnBillLine[] = [],
): BillSheet {
  const bill = newBill(false);
  const party = { ...bill.invoice.party, gstin, state_code: '37' };
  const sheet = new BillSheet({ ...bill, invoice: { ...bill.invoice, party } }, NO_UNITS, () => undefined);
  // The sheet learns the kind of bill, the company's state and the lines for returns before the
  // fill, which then runs with these facts in place.
  sheet.know({ docType, companyState: '37', returnLines });
  sheet.fill(before => ({ ...before }));
  return sheet;
}

export function GridPage({ sheet, items, godownStock, columns: chosen, more }: GridPageProps) {
  // React calls these functions without their sheet, so they must not depend on this. bill() has
  // to return the same object until something changes, or React would render without end.
  const { invoice, lines, tax } = useSyncExternalStore(sheet.subscribe, sheet.bill);
  const batchCopies = useSyncExternalStore(sheet.subscribe, sheet.batchCopies);
  const { docType } = sheet.facts();
  // Read at the first render only: later changes of the columns prop do nothing, and from then on
  // the grid itself adds and removes keys.
  const [shown, setShown] = useState<ReadonlySet<string>>(new Set(chosen ?? defaultBillColumns(docType)));
  // Kept between renders because the effect and the columns below depend on it; a new object each
  // time would run both again. Without stock it stays undefined, and the grid is told that there
  // are no godowns.
  const godowns = useMemo(
    () => godownStock && { stock: godownStock, map: godownStockMap(godownStock) },
    [godownStock],
  );
  // A layout effect, so the sheet knows the godowns before the browser paints.
  useLayoutEffect(() => sheet.know({ godowns }), [sheet, godowns]);
  const columns = useMemo(
    () => billColumns(docType, tax, shown, godowns !== undefined),
    [docType, tax, shown, godowns],
  );
  const layout = useBillLayout(columns);
  const lists = useMemo(() => {
    const options = items.map(itemOption);
    return {
      masters: new Map(items.map(item => [item.id, item])),
      itemOptions: options,
      chargeOptions: options.filter(({ item }) => item.entry_type !== 'ITEM'),
    };
  }, [items]);
  // The open goods are found with the waiting goods from more, if there are any, so that the two
  // lists agree.
  const bill: BillLinesState = {
    sheet,
    docType,
    tax,
    invoice,
    lines,
    totals: billTotals(lines, tax),
    stray: NOTHING,
    batchCopies,
    submitting: false,
    ...lists,
    itemElsewhere: () => '',
    itemsLoading: false,
    waitingGoods: NO_GOODS,
    openGoods: findOpenGoods(lines, more?.waitingGoods ?? NO_GOODS),
    savedId: '',
    typeMissing: false,
    gstRates: GST_RATES,
    multiKey: '',
    allowedCategories: NOTHING,
    categories: NO_NAMES,
    unitsLeft: unitsLeftOf(lines, lists.masters, NO_UNITS),
    refreshLookups: doNothing,
    addNew: doNothing,
    ...more,
  };
  return (
    <QueryClientProvider client={queries}>
      <main id="main-content" tabIndex={-1}>
        <form onKeyDown={handleFormKeyDown}>
          <input aria-label="Party" />
          <BillGrid
            bill={bill}
            dated={withSharedBatches(lines, docType)}
            columns={columns}
            layout={layout}
            shown={shown}
            onShownChange={(key, isShown) =>
              setShown(
                before => new Set(isShown ? [...before, key] : [...before].filter(other => other !== key)),
              )
            }
            onActiveLine={doNothing}
            godowns={godowns}
          />
          <p>Totals</p>
        </form>
      </main>
    </QueryClientProvider>
  );
}

/**
 * These two stand below their use, which works because GridPage reads them when it renders, after
 * the whole module has run.
 */
const NO_NAMES = {};
const doNothing = () => undefined;
