import type {
  GstReturnRegister,
  RegisteredBill,
} from '@zarvo/native-contract/books/reports/gst/gst-return-register';
import { isRegistered } from '@zarvo/values/gstin';
import { roundToPaise } from '@zarvo/values/rounding';
import { compareText } from '@zarvo/values/text-order';
import { rowMatcher } from '~/kit/choose/fuzzy-search';
import type { Figures } from '~/kit/figures/sum-figures';
import { parseSortSpec, type SortKey } from '~/runtime/search/sort-keys';
import { type GstReturnLine, isNumericReturnColumn, type ReturnColumn } from './return-column';
import type { GstReturnSearch, GstReturnType } from './route';
import { type ReturnAnswer, returnSectionTable, type SectionTable } from './section-table';

interface DealerCount {
  bills: number;
  invoiceValue: number;
  taxable: number;
}

/** How many bills there are from buyers or suppliers with a GSTIN, and from all others. */
export interface ReturnDealerCounts {
  gstn: DealerCount;
  others: DealerCount;
}

export interface GstReturnSection extends SectionTable {
  totals: Figures;
  dealers: ReturnDealerCounts;
}

export const NO_REGISTER: GstReturnRegister = {
  b2b_export: [],
  details: [],
  b2cs: [],
  exempt: [],
  hsn: [],
  cdnr_export: [],
  missing_hsn: [],
  parties: [],
  summary: [],
};

/** Finds lines also by the columns that only the portal reads: "regular" finds every bill of B2B. */
const lineMatcher = rowMatcher(({ cells }: GstReturnLine) =>
  Object.values(cells).filter(cell => typeof cell === 'string'),
);

export function buildReturnSection(
  type: GstReturnType,
  register: ReturnAnswer | undefined,
  { view, q, sort }: Pick<GstReturnSearch, 'view' | 'q' | 'sort'>,
): GstReturnSection {
  const answer: ReturnAnswer = register ?? NO_REGISTER;
  const table = returnSectionTable(type, view, answer);
  const keys = table.columns.map(({ key }) => key);
  const found = table.lines.filter(lineMatcher(q));
  const lines = sortReturnLines(found, parseSortSpec(sort, keys), table.columns);
  return {
    ...table,
    lines,
    totals: sumReturnLines(table.columns, lines),
    dealers: countReturnDealers(type, answer),
  };
}

export function sortReturnLines(
  lines: readonly GstReturnLine[],
  sort: readonly SortKey[],
  columns: readonly ReturnColumn[],
): readonly GstReturnLine[] {
  if (!sort.length) return lines;
  const numeric = new Set(columns.filter(isNumericReturnColumn).map(({ key }) => key));
  return lines.toSorted((a, b) => {
    for (const { key, desc } of sort) {
      const [left = '', right = ''] = [a.cells[key], b.cells[key]];
      const difference = numeric.has(key)
        ? Number(left) - Number(right)
        : compareText(String(left), String(right));
      if (difference) return desc ? -difference : difference;
    }
    return 0;
  });
}

/** The sums of the lines. A note's own value stands at each of its rates, and counts once. */
export function sumReturnLines(columns: readonly ReturnColumn[], lines: readonly GstReturnLine[]): Figures {
  const isNotes = columns.some(({ key }) => key === 'note_type');
  const notes = new Map(lines.map(line => [line.invoiceId, line]));
  const summed = columns.filter(({ total }) => total);
  return Object.fromEntries(
    summed.map(({ key }) => {
      const counted = isNotes && key === 'value' ? [...notes.values()] : lines;
      return [key, roundToPaise(counted.reduce((sum, { cells }) => sum + Number(cells[key] ?? 0), 0))];
    }),
  );
}

/** Counts the dealers of the whole return, whichever table is on the screen. */
function countReturnDealers(
  type: GstReturnType,
  { b2b_export, summary, details }: GstReturnRegister,
): ReturnDealerCounts {
  const gstn = countBills(b2b_export);
  if (type === 'gstr2') {
    // A supplier without a GSTIN charges no tax. His bills are exempt, and the summary has all that is exempt in one
    // sum: so they are counted from the details.
    const others = details.filter(({ gstin }) => !isRegistered(gstin));
    const { bills } = countBills(others.filter(row => PURCHASES.includes(row.invoice_type)));
    return { gstn, others: { ...countBills(others), bills } };
  }
  const others = summary.filter(({ section }) => ['b2cl', 'b2cs', 'cdnur'].includes(section));
  return {
    gstn,
    others: {
      bills: others
        .filter(({ section }) => section !== 'cdnur')
        .reduce((count, { invoice_count }) => count + invoice_count, 0),
      invoiceValue: sum(others.map(({ value }) => value)),
      taxable: sum(others.map(({ taxable }) => taxable)),
    },
  };
}

/** The kinds that count as bills. The others are returns and notes, which change the amounts alone. */
const PURCHASES: readonly string[] = ['PIN', 'OPN'];

/** Counts each bill once, however many rates it has. */
function countBills(rates: readonly RegisteredBill[]): DealerCount {
  const bills = new Map(rates.map(({ invoice_id, invoice_value }) => [invoice_id, invoice_value]));
  return {
    bills: bills.size,
    invoiceValue: sum([...bills.values()]),
    taxable: sum(rates.map(({ taxable }) => taxable)),
  };
}

function sum(amounts: readonly number[]): number {
  return amounts.reduce((total, amount) => roundToPaise(total + amount), 0);
}
