import {
  type RegisterItem as ItemInBooks,
  type RegisterEntry,
  stockAfter,
} from '@zarvo/native-contract/books/reports/stock/stock-registers';
import { formatBatchDate } from '@zarvo/values/batch-dates';
import { formatDate } from '@zarvo/values/format';
import { onceEach } from '@zarvo/values/once-each';
import { compareText } from '@zarvo/values/text-order';
import { rowMatcher } from '~/kit/choose/fuzzy-search';
import { sumColumns } from '~/kit/report/column-sums';
import { filledBy } from '~/kit/report/filled';
import type { ColumnTable } from '~/kit/report/list-columns';
import type { ListLine, ReportGroup, ReportModelResult, ReportRow } from '~/kit/report/report-view';
import { type StockFigures, stockFiguresOf } from '../stock-figures';
import { type RegisterTextKey, registerTextKeys, type StockRegisterSearch } from './route';

export interface RegisterItem extends ListLine {
  kind: 'item';
  name: string;
  company: string;
  technical: string;
  page: string;
  registration: string;
  registrationDate: string;
  manufacturerName: string;
  manufacturerCode: string;
  figures: Readonly<StockFigures>;
  days: readonly RegisterDay[];
}

const TEXTS: Readonly<Record<RegisterTextKey, (entry: RegisterEntry, item: ItemInBooks) => string>> = {
  // The manufacturer stands only beside goods that came from somebody.
  manufacturer: (entry, item) =>
    TEXTS.party(entry, item) && (item.manufacturer_short_name.trim() || manufacturerName(item)),
  party: ({ party_name = '' }) => party_name.trim(),
  reference: ({ reference = '', document_date = '' }) =>
    [reference.trim(), formatDate(document_date)].filter(Boolean).join(' - '),
  batch: ({ batch_number = '' }) => batch_number.trim(),
  manufactured: ({ manufactured = '' }) => formatBatchDate(manufactured),
  expiry: ({ expiry = '' }) => formatBatchDate(expiry),
  saleReference: ({ sale_reference = '' }) => sale_reference.trim(),
  remarks: ({ remarks = '' }) => remarks,
};

/** Most shops note only the company of a product, which then counts as its manufacturer. */
function manufacturerName({ manufacturer_name, company_name }: ItemInBooks): string {
  return manufacturer_name.trim() || company_name.trim();
}

/**
 * The line of a day, or of one bill in it; an item's first one tells what was there before. Its texts and figures are
 * worked out when they are asked for: of a year's hundred thousand lines few are ever in view.
 */
export class RegisterDay implements ListLine {
  readonly kind = 'day';

  // Fields that are private to the engine of the language take several times as long to make.
  constructor(
    private readonly item: ItemInBooks,
    private readonly entry: RegisterEntry,
    /** The line's number among those of its item. */
    readonly serial: number,
    private readonly opening: number,
  ) {}

  get id(): string {
    return `${this.partOf}:${this.serial}`;
  }

  get partOf(): string {
    return this.item.item_id;
  }

  get date(): string {
    return this.entry.date;
  }

  get invoiceId(): string {
    return this.entry.invoice_id ?? '';
  }

  get figures(): Readonly<StockFigures> {
    return registerFigures(this.opening, this.entry);
  }

  text(key: RegisterTextKey): string {
    return TEXTS[key](this.entry, this.item);
  }
}

/** The row of an item's total, which only paper has. */
export interface RegisterItemTotal extends ListLine {
  kind: 'itemTotal';
  partOf: string;
  figures: Readonly<StockFigures>;
}

export type RegisterLine = RegisterItem | RegisterDay | RegisterItemTotal;

/** The figures that add up, which are those of what moved in the period. What stood there at its ends doesn't. */
export const registerMovements = [
  'purchases',
  'salesReturns',
  'inward',
  'sales',
  'purchaseReturns',
  'damage',
  'outward',
] as const;

const matcher = rowMatcher(({ name, company, technical, page }: RegisterItem) => [
  name,
  company,
  technical,
  page,
]);

type RegisterChoices = Pick<StockRegisterSearch, 'technical' | 'order' | 'q'>;

export function buildStockRegister(
  rows: readonly ItemInBooks[],
  { technical, order, q }: RegisterChoices,
  table: ColumnTable<RegisterLine>,
): ReportModelResult<RegisterLine> {
  const items = rows
    .map(registerItem)
    .filter(item => !technical || item.technical !== '')
    .filter(matcher(q));
  if (technical) items.sort((a, b) => compareText(a.technical, b.technical) || compareText(a.name, b.name));
  if (order === 'company') items.sort(byCompany);
  return {
    rows: listed(items, order === 'company'),
    lines: items,
    totals: sumColumns(table, items),
    count: items.length,
    filled: Object.fromEntries(registerTextKeys.map(key => [key, filledBy(rows, rows, fills(key))])),
  };
}

/** Whether an item's entries have such a text. */
function fills(key: RegisterTextKey): (item: ItemInBooks) => boolean {
  return item => item.entries.some(entry => TEXTS[key](entry, item) !== '');
}

/** Compares items by their company; those without one come last. */
function byCompany(a: RegisterItem, b: RegisterItem): number {
  return (
    Number(!a.company) - Number(!b.company) ||
    compareText(a.company, b.company) ||
    compareText(a.name, b.name)
  );
}

/** The items with their days, and with `byCompany` under the names of their companies. */
function listed(items: readonly RegisterItem[], byCompany: boolean): ReportRow<RegisterLine>[] {
  const counts = new Map<string, number>();
  for (const { company } of items) counts.set(company, (counts.get(company) ?? 0) + 1);
  const rows: ReportRow<RegisterLine>[] = [];
  let last: string | undefined;
  for (const item of items) {
    const { company } = item;
    if (byCompany && company !== last) rows.push(companyHead(company, counts.get(company) ?? 0));
    last = company;
    rows.push(item);
    for (const day of item.days) rows.push(day);
  }
  return rows;
}

function companyHead(company: string, count: number): ReportGroup {
  const label = company || '(No manufacturer)';
  return { kind: 'group', id: `company:${company}`, label, value: company, note: '', count, figures: {} };
}

const registerItem = onceEach((item: ItemInBooks): RegisterItem => {
  const days = [new RegisterDay(item, { date: '' }, 1, item.opening_stock)];
  const moved = { purchases: 0, sales_returns: 0, sales: 0, purchase_returns: 0, leakage: 0 };
  let left = item.opening_stock;
  for (const entry of item.entries) {
    days.push(new RegisterDay(item, entry, days.length + 1, left));
    left = stockAfter(left, entry);
    moved.purchases += entry.purchases ?? 0;
    moved.sales_returns += entry.sales_returns ?? 0;
    moved.sales += entry.sales ?? 0;
    moved.purchase_returns += entry.purchase_returns ?? 0;
    moved.leakage += entry.leakage ?? 0;
  }
  return {
    kind: 'item',
    id: item.item_id,
    name: item.item_name.trim(),
    company: item.company_name.trim(),
    technical: item.technical_name.trim(),
    page: item.register_page.trim(),
    registration: item.cib_registration_number.trim(),
    registrationDate: item.cib_registration_date.trim(),
    manufacturerName: manufacturerName(item),
    manufacturerCode: item.manufacturer_short_name.trim(),
    figures: registerFigures(item.opening_stock, moved),
    days,
  };
});

function registerFigures(opening_stock: number, moved: Omit<RegisterEntry, 'date'>): Readonly<StockFigures> {
  const { purchases = 0, sales_returns = 0, sales = 0, purchase_returns = 0, leakage = 0 } = moved;
  const quantities = { purchases, sales_returns, sales, purchase_returns, leakage };
  return stockFiguresOf({ opening_stock, ...quantities, closing_stock: stockAfter(opening_stock, moved) }, 1);
}
