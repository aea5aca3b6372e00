import type {
  RegisterEntry,
  RegisterOpening,
  RegisterRow,
} from '@zarvo/native-contract/books/reports/stock/stock-registers';
import { formatBatchDate } from '@zarvo/values/batch-dates';
import { formatDate } from '@zarvo/values/format';
import { compareText } from '@zarvo/values/text-order';
import { rowMatcher } from '~/kit/choose/fuzzy-search';
import { sumFigures } from '~/kit/figures/sum-figures';
import type { ListLine, ReportGroup, ReportModelResult, ReportRow } from '~/kit/report/report-view';
import { stockFigureKeys } from '../stock-choices';
import { type StockFigures, stockFiguresOf } from '../stock-figures';
import type { RegisterTextKey, StockRegisterSearch } from './route';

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
}

/** A day, or one bill of it; the first of an item tells what was there before. */
export interface RegisterDay extends ListLine {
  kind: 'day';
  partOf: string;
  /** Among its item's own lines. */
  serial: number;
  date: string;
  invoiceId: string;
  texts: Readonly<Record<RegisterTextKey, string>>;
  figures: Readonly<StockFigures>;
}

/** On paper only. */
export interface RegisterItemTotal extends ListLine {
  kind: 'itemTotal';
  partOf: string;
  figures: Readonly<StockFigures>;
}

export type RegisterLine = RegisterItem | RegisterDay | RegisterItemTotal;

export interface StockRegisterView extends ReportModelResult<RegisterLine> {
  /** The texts that some line of the answer has: the columns of others would stand empty. */
  filled: ReadonlySet<string>;
}

/** What moved in the period adds up; what stood there at its ends doesn't. */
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
  rows: readonly RegisterRow[],
  { technical, order, q }: RegisterChoices,
): StockRegisterView {
  const days = new Map<string, RegisterDay[]>();
  const openings: RegisterOpening[] = [];
  const filled = new Set<string>();
  for (const row of rows) {
    if ('item_name' in row) {
      openings.push(row);
      days.set(row.item_id, []);
    }
    const ofItem = days.get(row.item_id);
    const code = openings.at(-1)?.manufacturer_short_name.trim() ?? '';
    const day = registerDay(row, (ofItem?.length ?? 0) + 1, code);
    for (const [key, text] of Object.entries(day.texts)) if (text) filled.add(key);
    ofItem?.push(day);
  }
  const isFound = q ? matcher(q) : () => true;
  const items = openings
    .map(opening => registerItem(opening, days.get(opening.item_id) ?? []))
    .filter(item => (!technical || item.technical !== '') && isFound(item));
  if (technical) items.sort((a, b) => compareText(a.technical, b.technical) || compareText(a.name, b.name));
  if (order === 'company') items.sort(byCompany);

  const list = items.flatMap((item): ReportRow<RegisterLine>[] => [item, ...(days.get(item.id) ?? [])]);
  return {
    rows: order === 'company' ? withCompanies(list, items) : list,
    lines: items,
    totals: sumFigures(items, stockFigureKeys),
    count: items.length,
    filled,
  };
}

/** Those that nobody is named for come last. */
function byCompany(a: RegisterItem, b: RegisterItem): number {
  return (
    Number(!a.company) - Number(!b.company) ||
    compareText(a.company, b.company) ||
    compareText(a.name, b.name)
  );
}

function withCompanies(
  rows: readonly ReportRow<RegisterLine>[],
  items: readonly RegisterItem[],
): ReportRow<RegisterLine>[] {
  let last: string | undefined;
  return rows.flatMap(row => {
    if (row.kind !== 'item' || row.company === last) return [row];
    last = row.company;
    const count = items.filter(({ company }) => company === row.company).length;
    return [companyHead(row.company, count), row];
  });
}

function companyHead(company: string, count: number): ReportGroup {
  const label = company || '(No manufacturer)';
  return { kind: 'group', id: `company:${company}`, label, value: company, note: '', count, figures: {} };
}

function registerItem(opening: RegisterOpening, days: readonly RegisterDay[]): RegisterItem {
  const figures = { ...stockFiguresOf(opening, 1), ...sumFigures(days, registerMovements) };
  return {
    kind: 'item',
    id: opening.item_id,
    name: opening.item_name.trim(),
    company: opening.company_name.trim(),
    technical: opening.technical_name.trim(),
    page: opening.register_page.trim(),
    registration: opening.cib_registration_number.trim(),
    registrationDate: opening.cib_registration_date.trim(),
    manufacturerName: opening.manufacturer_name.trim(),
    manufacturerCode: opening.manufacturer_short_name.trim(),
    figures: {
      ...figures,
      total: figures.opening + figures.inward,
      closing: days.at(-1)?.figures.closing ?? figures.closing,
    },
  };
}

function registerDay(row: RegisterEntry, serial: number, manufacturerCode: string): RegisterDay {
  const party = row.party_name.trim();
  return {
    kind: 'day',
    id: `${row.item_id}:${serial}`,
    partOf: row.item_id,
    serial,
    date: row.date,
    invoiceId: row.invoice_id,
    texts: {
      // Only what came from somebody came from its manufacturer.
      manufacturer: party && manufacturerCode,
      party,
      reference: [row.reference.trim(), formatDate(row.document_date)].filter(Boolean).join(' - '),
      batch: row.batch_number.trim(),
      manufactured: formatBatchDate(row.manufactured),
      expiry: formatBatchDate(row.expiry),
      saleReference: row.sale_reference.trim(),
      remarks: row.remarks,
    },
    figures: stockFiguresOf(row, 1),
  };
}
