import { setLineUnits } from '@zarvo/bill-model/line-changes';
import { createRoot } from 'react-dom/client';
import '~/app/page.css';
import { billSheet, GridPage } from '~/bills/testing/grid-page';
import { startPageKeys } from '~/kit/keyboard/page-keys';
import { stockItem } from '~/stock/testing/stock-item';

// A bill's lines over a large shop's items, which note how long each key took until its frame was drawn.

declare global {
  interface Window {
    billGridBench: {
      readonly keyTimesMs: number[];
      /** Puts so many lines on the bill. */
      readonly fill: (lines: number) => void;
      /** Item and units of each line, as the bill has them. */
      readonly typed: () => readonly string[];
    };
  }
}

const ITEM_COUNT = 5_000;
const BRANDS = 'Urea DAP Potash Neem Zinc Sulphur Boron Humic Copper Magnesium Calcium Seaweed'.split(' ');

const items = Array.from({ length: ITEM_COUNT }, (_, index) => {
  const batch = (number: string, closing_stock: number, expiry_date: string) => ({
    id: `${index}-${number}`,
    number,
    manufacturing_date: '2026-01-01',
    expiry_date,
    opening_stock: 0,
    closing_stock,
  });
  return stockItem({
    id: `item${index}`,
    name: `${BRANDS[index % BRANDS.length]} ${index} ${((index % 7) + 1) * 5} kg`,
    sku: `S${1000 + index}`,
    gst_rate: [5, 12, 18][index % 3] ?? 5,
    sale_price: 100 + (index % 400),
    mrp: 120 + (index % 400),
    quantity_on_hand: 120,
    pieces_per_case: index % 3 ? 0 : 12,
    batches: [batch('A7', 100, '2027-12-31'), ...(index % 4 ? [] : [batch('B8', 20, '2026-06-30')])],
  });
});

const sheet = billSheet('SIN', '37ABCDE1234F1Z5');
const keyTimesMs: number[] = [];
window.billGridBench = {
  keyTimesMs,
  fill: count => {
    for (const item of items.slice(0, count)) {
      const id = sheet.bill().lines.at(-1)?.id ?? '';
      sheet.pickItem(id, item);
      sheet.updateLine(id, line => setLineUnits(line, 3, sheet.bill().tax));
    }
  },
  typed: () => sheet.bill().lines.map(({ sku, quantity }) => `${sku} ${quantity}`),
};

const frameEnd = new MessageChannel();
let pressedAt = 0;
window.addEventListener(
  'keydown',
  event => {
    pressedAt = event.timeStamp;
    requestAnimationFrame(() => frameEnd.port2.postMessage(null));
  },
  { capture: true },
);
// A message sent within a frame arrives once the frame has been drawn.
frameEnd.port1.onmessage = () => keyTimesMs.push(performance.now() - pressedAt);

startPageKeys();
const root = document.createElement('div');
document.body.append(root);
createRoot(root).render(<GridPage sheet={sheet} items={items} />);
