import type { SeedStockEntry, SeedStockItem } from '@zarvo/native-contract/books/reports/stock/seed-stock';
import { formatBatchDate } from '@zarvo/values/batch-dates';
import { formatDate } from '@zarvo/values/format';
import { roundSixDecimals } from '@zarvo/values/rounding';
import { summedView } from '~/kit/report/column-sums';
import { filledBy } from '~/kit/report/filled';
import type { ColumnTable } from '~/kit/report/list-columns';
import { type ReportLine, type ReportModelResult, reportLineMatcher } from '~/kit/report/report-view';
import type { SeedStockSearch } from './route';

interface SeedItem {
  category: string;
  /** How many litres or kilograms are in one unit. */
  quantity_conversion_factor: number;
}

export interface SeedStockView extends ReportModelResult<SeedStockLine> {
  /** The names of the items that would be here, had they a crop's name. */
  unnamed: string[];
}

export function buildSeedStockLines(
  rows: readonly SeedStockItem[],
  items: ReadonlyMap<string, SeedItem>,
  { category, units, q }: Pick<SeedStockSearch, 'category' | 'units' | 'q'>,
  table: ColumnTable<ReportLine>,
): SeedStockView {
  const chosen: SeedStockLine[] = [];
  const unnamed: string[] = [];
  for (const row of rows) {
    const item = items.get(row.item_id);
    if (category.length && !category.includes(item?.category ?? '')) continue;
    if (!row.technical_name) {
      unnamed.push(row.item_name);
      continue;
    }
    const factor = units === 'units' ? 1 : (item?.quantity_conversion_factor ?? 0);
    chosen.push(...seedStockLines(row, factor));
  }
  const lines = chosen.filter(reportLineMatcher(q));
  const ofLot = (key: 'lot' | 'mfg' | 'exp') => filledBy(chosen, lines, line => line[key] !== '');
  const filled = { lot: ofLot('lot'), mfg: ofLot('mfg'), exp: ofLot('exp') };
  return { ...summedView(lines, table), filled, unnamed };
}

function seedStockLines(item: SeedStockItem, factor: number): SeedStockLine[] {
  const lines = [new SeedStockLine(item, { date: '' }, 1, item.opening, factor)];
  let [date, count, opening] = ['', 1, item.opening];
  for (const entry of item.entries) {
    count = entry.date === date ? count + 1 : 1;
    date = entry.date;
    lines.push(new SeedStockLine(item, entry, count, opening, factor));
    opening = closingOf(opening, entry);
  }
  return lines;
}

function closingOf(opening: number, { inward = 0, outward = 0 }: SeedStockEntry): number {
  return roundSixDecimals(opening + inward - outward);
}

/**
 * A line of the list. It works out its texts and figures when they are asked for: of a year's hundred thousand few are
 * ever in view.
 */
export class SeedStockLine implements ReportLine {
  readonly kind = 'line';

  // Fields that are private to the engine of the language take several times as long to make.
  constructor(
    private readonly product: SeedStockItem,
    private readonly entry: SeedStockEntry,
    /** The line's number among those of its day. */
    private readonly count: number,
    private readonly opening: number,
    /** How many litres or kilograms are in one unit, where stocks are told in these; else 1. */
    private readonly factor: number,
  ) {}

  get id(): string {
    const id = `${this.item}:${this.entry.date}`;
    return this.count > 1 ? `${id}:${this.count}` : id;
  }

  get item(): string {
    return this.product.item_id;
  }

  get name(): string {
    return this.product.product_name.trim() || this.product.item_name.trim();
  }

  get crop(): string {
    return this.product.technical_name;
  }

  get lot(): string {
    return this.entry.batch ?? '';
  }

  get mfg(): string {
    return formatBatchDate(this.entry.manufactured ?? '');
  }

  get exp(): string {
    return formatBatchDate(this.entry.expiry ?? '');
  }

  get text() {
    const { date, account_name = this.product.account_name, invoice_number = '' } = this.entry;
    return {
      crop: this.crop,
      date: formatDate(date),
      supplier: account_name,
      lot: this.lot,
      mfg: this.mfg,
      exp: this.exp,
      packing: this.product.packing,
      reference: invoice_number,
      itemName: this.product.item_name,
    };
  }

  get figures() {
    const { packets = 0, grams = 0, kilograms = 0, inward = 0, outward = 0 } = this.entry;
    const converted = (units: number) => roundSixDecimals(units * this.factor);
    const closing = converted(closingOf(this.opening, this.entry));
    return {
      packets,
      grams,
      kgs: kilograms,
      opening: converted(this.opening),
      inward: converted(inward),
      outward: converted(outward),
      closing,
      belowZero: Number(closing < 0),
    };
  }
}
