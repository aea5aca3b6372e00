import type { SeedStockRow } from '@zarvo/native-contract/books/reports/stock/seed-stock';
import { formatBatchDate } from '@zarvo/values/batch-dates';
import { formatDate } from '@zarvo/values/format';
import { roundSixDecimals } from '@zarvo/values/rounding';
import { sumFigures } from '~/kit/figures/sum-figures';
import {
  plainView,
  type ReportLine,
  type ReportModelResult,
  reportLineMatcher,
} from '~/kit/report/report-view';
import type { SeedStockSearch } from './route';

/** What stood there at either end of a line doesn't add up. */
const SUM_KEYS = ['packets', 'grams', 'kgs', 'inward', 'outward'] as const;

interface SeedItem {
  category: string;
  /** Litres or kilograms in one unit. */
  quantity_conversion_factor: number;
}

export function buildSeedStockLines(
  rows: readonly SeedStockRow[],
  items: ReadonlyMap<string, SeedItem>,
  { category, units, q }: Pick<SeedStockSearch, 'category' | 'units' | 'q'>,
): ReportModelResult {
  const isFound = q ? reportLineMatcher(q) : () => true;
  const counts = new Map<string, number>();
  const lines = rows
    .filter(row => !category.length || category.includes(items.get(row.item_id)?.category ?? ''))
    .map(row => {
      const id = `${row.item_id}:${row.date}`;
      const count = (counts.get(id) ?? 0) + 1;
      counts.set(id, count);
      const factor = units === 'units' ? 1 : (items.get(row.item_id)?.quantity_conversion_factor ?? 0);
      return seedStockLine(row, count > 1 ? `${id}:${count}` : id, factor);
    })
    .filter(isFound);
  return plainView(lines, sumFigures(lines, SUM_KEYS));
}

function seedStockLine(row: SeedStockRow, id: string, factor: number): ReportLine {
  const converted = (units: number) => roundSixDecimals(units * factor);
  return {
    kind: 'line',
    id,
    item: row.item_id,
    name: row.product_name.trim() || row.item_name.trim(),
    text: {
      crop: row.technical_name,
      date: formatDate(row.date),
      supplier: row.account_name,
      lot: row.batch,
      mfg: formatBatchDate(row.manufactured),
      exp: formatBatchDate(row.expiry),
      packing: row.packing,
      reference: row.invoice_number === 'Opening' ? '' : row.invoice_number,
      itemName: row.item_name,
    },
    figures: {
      packets: row.packets,
      grams: row.grams,
      kgs: row.kilograms,
      opening: converted(row.opening),
      inward: converted(row.inward),
      outward: converted(row.outward),
      closing: converted(row.closing),
    },
  };
}
