import type {
  RatedDocumentRow,
  RegisterRate,
} from '@zarvo/native-contract/books/documents/document-register';
import { groupBy } from '@zarvo/values/group-by';
import { roundToPaise } from '@zarvo/values/rounding';
import { compareCodeOrder, compareText } from '@zarvo/values/text-order';

// The bills of each day by their rates of GST, to be checked against the papers.

export const checkListFigures = [
  { key: 'gross', title: 'Gross Amt' },
  { key: 'discount', title: 'Discount' },
  { key: 'taxable', title: 'Taxable' },
  { key: 'cgst', title: 'CGST' },
  { key: 'sgst', title: 'SGST' },
  { key: 'igst', title: 'IGST' },
  { key: 'others', title: 'Oth.Chg' },
  { key: 'value', title: 'Inv.Value' },
] as const;
export type CheckListFigure = (typeof checkListFigures)[number]['key'];

export interface CheckListLine extends Record<CheckListFigure, number> {
  key: string;
  /** The day as YYYY-MM-DD. */
  day: string;
  /** The line is the heading of a day, with the sums of its lines. */
  heading: boolean;
  number: string;
  party: string;
  gstin: string;
  /** The GST rate; null where the bill names none. */
  rate: number | null;
}

/** One line for each rate of the bill; what its lines don't explain stands with the largest of them. */
export function billRateLines(row: RatedDocumentRow): CheckListLine[] {
  const rates = [...row.rates].sort((a, b) => a.rate - b.rate);
  const parts = rates.length
    ? rates.map(part => ({ part, rate: part.rate }))
    : [{ part: undiscounted(row), rate: null }];
  const taxed = parts.reduce((sum, { part }) => sum + withGst(part), 0);
  const rest = roundToPaise(row.net - taxed);
  const most = Math.max(...parts.map(({ part }) => part.taxable));
  const largest = parts.find(({ part }) => part.taxable === most);
  return parts.map(entry => {
    const { part, rate } = entry;
    const others = entry === largest ? rest : 0;
    const { gross, discount, taxable, cgst, sgst, igst } = part;
    return {
      key: rate === null ? row.id : `${row.id}:${rate}`,
      day: row.received || row.date,
      heading: false,
      number: row.number,
      party: row.party,
      gstin: row.gstin,
      rate,
      gross,
      discount,
      taxable,
      cgst,
      sgst,
      igst,
      others,
      value: roundToPaise(withGst(part) + others),
    };
  });
}

/** Only what has a rate can have a discount. */
function undiscounted({ taxable, cgst, sgst, igst }: RatedDocumentRow): Omit<RegisterRate, 'rate'> {
  return { gross: taxable, discount: 0, taxable, cgst, sgst, igst };
}

function withGst({ taxable, cgst, sgst, igst }: Omit<RegisterRate, 'rate'>): number {
  return taxable + cgst + sgst + igst;
}

/** Each day's heading and then its lines, or with `summary` one line for each rate of the day. */
export function buildCheckListRows(bills: readonly RatedDocumentRow[], summary: boolean): CheckListLine[] {
  const ordered = bills
    .map(bill => ({ bill, day: bill.received || bill.date }))
    .sort(
      (a, b) =>
        compareCodeOrder(a.day, b.day) ||
        compareText(a.bill.number, b.bill.number) ||
        compareCodeOrder(a.bill.id, b.bill.id),
    );
  const days = groupBy(
    ordered.flatMap(({ bill }) => billRateLines(bill)),
    line => line.day,
  );
  return [...days].flatMap(([day, lines]) => [
    sumLines(lines, { key: `day:${day}`, day, heading: true, rate: null }),
    ...(summary ? ratesOfDay(day, lines) : lines),
  ]);
}

function ratesOfDay(day: string, lines: readonly CheckListLine[]): CheckListLine[] {
  return [...groupBy(lines, line => line.rate)]
    .sort(([a], [b]) => (a ?? -1) - (b ?? -1))
    .map(([rate, same]) => sumLines(same, { key: `${day}:${rate ?? ''}`, day, heading: false, rate }));
}

export function sumLines(
  lines: readonly CheckListLine[],
  about: Pick<CheckListLine, 'key' | 'day' | 'heading' | 'rate'>,
): CheckListLine {
  const sum = (key: CheckListFigure) => roundToPaise(lines.reduce((total, line) => total + line[key], 0));
  return {
    ...about,
    number: '',
    party: '',
    gstin: '',
    gross: sum('gross'),
    discount: sum('discount'),
    taxable: sum('taxable'),
    cgst: sum('cgst'),
    sgst: sum('sgst'),
    igst: sum('igst'),
    others: sum('others'),
    value: sum('value'),
  };
}
