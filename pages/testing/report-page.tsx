/*
 * Draws the stock report screen over made-up rows and lets a driver measure it through
 * `window.reportBench`. The rows are ready when the script has run, but the screen starts empty
 * and loading until `answer` hands them over. A change of sorting goes through `patch` into the
 * search state, from which the view is built anew. `timeToFrameMs` looks only at the drawn page:
 * it compares the rows before an action with those after each frame.
 */
import { QueryClient, QueryClientProvider } from '@tanstack/react-query';
import { useMemo, useState } from 'react';
import { createRoot } from 'react-dom/client';
import '~/app/page.css';
import { formatReportAmount, formatReportQuantity } from '~/kit/figures/formats';
import { type ColumnTable, figureColumn, textColumn } from '~/kit/report/list-columns';
import type { SearchPatch } from '~/kit/report/report-search';
import type { ReportLine } from '~/kit/report/report-view';
import { StockVariantScreen } from '~/kit/report/stock-variant-screen';
import { buildVariantView } from '~/kit/report/variant-view';
import { type ReportSearchCommon, reportSearchDefaults } from '~/runtime/search/report-choices';

// A report over 100,000 made-up batches on the common shell; what it is measured by stands in `reportBench`.

declare global {
  interface Window {
    readonly reportBench: {
      /** Brings the rows, as the engine's answer does. */
      answer: () => void;
      /** Runs the action; the answer is the time until the frame with other rows is drawn. */
      timeToFrameMs: (action: () => void) => Promise<number>;
    };
  }
}

const COUNT = 100_000;
const BRANDS = 'Urea DAP Potash Neem Zinc Sulphur Boron Humic Copper Magnesium Calcium Seaweed'.split(' ');
const MAKERS = 'Zuari Coromandel Deepak Nagarjuna Godavari Krishna Sagar'.split(' ');
const TEXTS = { maker: 'Maker', batch: 'Batch', expiry: 'Expiry' };
const QUANTITIES = { opening: 'Opening', inward: 'Inward', outward: 'Outward', closing: 'Closing' };
/**
 * Each column of the table can be sorted by, the item first.
 */
const SORT_KEYS = ['item', ...Object.keys(TEXTS), ...Object.keys(QUANTITIES), 'value', 'rate'];

/** Numbers that look drawn by chance and are the same each time. */
function drawn(place: number, below: number): number {
  // The largest product, for place 99,999, is about 2.7e14 and so still an exact integer in a
  // double. `below` must be above zero, else the result is NaN. For place 0 and 900 the remainder
  // is 61.
  return ((place + 1) * 2_654_435_761) % below;
}

function makeLine(place: number): ReportLine {
  const [opening, inward] = [drawn(place, 900), drawn(place, 701)];
  // One more than the stock at hand is the bound, so outward can take all of it but closing never
  // falls below zero. It also keeps the bound above zero when both are 0. Place 0 has opening 61
  // and inward 420, so the bound is 482, outward 65 and closing 416.
  const outward = drawn(place, opening + inward + 1);
  // Drawn in hundredths, so a rate has two decimals at most: from 0 to 2,499.99.
  const rate = drawn(place, 250_000) / 100;
  const name = `${BRANDS[drawn(place, BRANDS.length)]} ${drawn(place, 9_973)} ${(drawn(place, 40) + 1) * 5} kg`;
  const day = String(drawn(place, 28) + 1).padStart(2, '0');
  const month = String(drawn(place, 12) + 1).padStart(2, '0');
  return {
    kind: 'line',
    id: `batch${place}`,
    item: `item${place}`,
    name,
    text: {
      maker: MAKERS[drawn(place, MAKERS.length)] ?? '',
      batch: `B${drawn(place, 99_991)}`,
      expiry: `${day}/${month}/${2026 + drawn(place, 4)}`,
    },
    figures: {
      opening,
      inward,
      outward,
      closing: opening + inward - outward,
      rate,
      value: Math.round((opening + inward - outward) * rate * 100) / 100,
    },
  };
}

/**
 * The keys here are those of `text` and `figures` in a line, and those in `SORT_KEYS`. Rates are
 * not summed, as a total of them would mean nothing.
 */
const TABLE: ColumnTable<ReportLine> = {
  item: { title: 'Item', width: 'minmax(14rem, 1fr)', fill: true, text: line => line.name },
  ...Object.fromEntries(Object.entries(TEXTS).map(([key, title]) => [key, textColumn(title, '7rem')])),
  ...Object.fromEntries(
    Object.entries(QUANTITIES).map(([key, title]) => [key, figureColumn(title, formatReportQuantity)]),
  ),
  rate: figureColumn('Rate', formatReportAmount, { summed: false }),
  value: figureColumn('Value', formatReportAmount, { width: '9rem' }),
};
const NO_LINES: ReportLine[] = [];
/**
 * Made while the script loads, so that making them is not part of a measured time.
 */
const answered = Array.from({ length: COUNT }, (_, place) => makeLine(place));
const byMaker = { of: (line: ReportLine) => line.text.maker ?? '', label: (value: string) => value };
/**
 * Does nothing until `Report` has rendered once and put its own setter here.
 */
let bringAnswer = (): void => undefined;

function Report() {
  const [lines, setLines] = useState(NO_LINES);
  const [search, setSearch] = useState(reportSearchDefaults);
  const { sort } = search;
  bringAnswer = () => setLines(answered);
  // A patch may be partial or worked out from the current search; what it leaves out stays as it
  // was.
  const patch: SearchPatch<ReportSearchCommon> = async changes =>
    setSearch(current => ({ ...current, ...(typeof changes === 'function' ? changes(current) : changes) }));

  // Read while rendering, and a new hash alone renders nothing: open the page with `#grouped` to
  // measure groups.
  const grouped = location.hash === '#grouped';
  // Only new lines, sorting or grouping build the view again; other changes to the search reuse
  // it.
  const view = useMemo(
    () =>
      buildVariantView(lines, {
        sort,
        sortKeys: SORT_KEYS,
        table: TABLE,
        group: grouped ? byMaker : undefined,
      }),
    [lines, sort, grouped],
  );
  return (
    <StockVariantScreen
      title="Batches"
      help="Made-up batches."
      prefix="batches"
      search={search}
      patch={patch}
      fields={null}
      things="batches"
      table={TABLE}
      view={view}
      sortKeys={SORT_KEYS}
      loading={!lines.length}
      emptyText="None."
      prints={() => [{}]}
    />
  );
}

/** The current row, and the one in the middle of the list; empty while none is drawn there. */
function shownRows(): string {
  // The ending matches both `grid` and `treegrid`.
  const grid = document.querySelector('[role$=grid]');
  const box = grid?.parentElement?.getBoundingClientRect();
  const middle =
    box && document.elementFromPoint(box.left + 99, box.top + box.height / 2)?.closest('[role=row]');
  // With the current row in the text, a key that moves it counts as a change even if the list does
  // not scroll.
  return middle ? `${grid?.getAttribute('aria-activedescendant')} ${middle.textContent}` : '';
}

/**
 * There is one channel for all measurements, so they must follow each other: a second one started
 * early would take over the handler, and the first would never resolve.
 */
const frameEnd = new MessageChannel();
Object.assign(window, {
  reportBench: {
    // Looks the function up at the call, since each render replaces it.
    answer: () => bringAnswer(),
    timeToFrameMs: (action: () => void) =>
      new Promise<number>(resolve => {
        const before = shownRows();
        const start = performance.now();
        // A message sent within a frame arrives once the frame has been drawn.
        const awaitFrame = () => requestAnimationFrame(() => frameEnd.port2.postMessage(null));
        frameEnd.port1.onmessage = () => {
          // Taken before the rows are read, as finding them can force a layout that is no part of
          // the frame.
          const time = performance.now() - start;
          // An empty or unchanged list waits for another frame, so a loading state is not taken
          // for the answer. The action must therefore change the rows shown, or the promise stays
          // open.
          if (['', before].includes(shownRows())) awaitFrame();
          else resolve(time);
        };
        // Asked for before the action, so the first frame after it is already watched.
        awaitFrame();
        action();
      }),
  },
});

const root = document.createElement('main');
root.id = 'main-content';
document.body.append(root);
createRoot(root).render(
  <QueryClientProvider client={new QueryClient({ defaultOptions: { queries: { retry: false } } })}>
    <Report />
  </QueryClientProvider>,
);
