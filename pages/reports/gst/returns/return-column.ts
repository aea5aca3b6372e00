import { roundToPaise } from '@zarvo/values/rounding';

export type ReturnCell = string | number;

export interface ReturnColumn {
  /** The column's name in the portal's file. */
  key: string;
  title: string;
  kind: 'text' | 'code' | 'date' | 'money' | 'qty' | 'rate' | 'count';
  /** The column is summed. */
  total: boolean;
  /** The column is for the portal alone: it says the same on every line. */
  fixed: boolean;
  /** The column is for people alone, and not in the portal's file. */
  screen?: true;
}

/** A line of a return's table; it opens its bill, when it stands for one. */
export interface GstReturnLine {
  id: string;
  invoiceId: string;
  cells: Readonly<Record<string, ReturnCell>>;
}

const fixedReturnColumns = [
  'reverse_charge',
  'applicable_rate',
  'invoice_type',
  'ecommerce_gstin',
  'ecommerce',
  'cess',
  'type',
  'pre_gst',
  'supply_type',
];

const numericReturnKinds: readonly ReturnColumn['kind'][] = ['money', 'qty', 'rate', 'count'];

export function returnColumn(
  key: string,
  title: string,
  kind: ReturnColumn['kind'],
  total = false,
): ReturnColumn {
  return { key, title, kind, total, fixed: fixedReturnColumns.includes(key) };
}

export function isNumericReturnColumn({ kind }: Pick<ReturnColumn, 'kind'>): boolean {
  return numericReturnKinds.includes(kind);
}

/** The day on which a document came; empty where it is the document's own date. */
export function distinctReceivedDate({ date, posting_date }: { date: string; posting_date: string }): string {
  return posting_date === date ? '' : posting_date;
}

export function absoluteAmount(amount: number): number {
  return Math.abs(roundToPaise(amount));
}

/** A spreadsheet would take a text that begins so for a formula, and run what somebody wrote for a name. */
const FORMULA = /^[=+\-@\t\r]/;

/** The table as the portal reads it: plain figures, and numbers of bills as they are, also those that begin with "=". */
export function gstReturnCsv(columns: readonly ReturnColumn[], lines: readonly GstReturnLine[]): string {
  const written = columns.filter(({ screen }) => !screen);
  const quoted = ({ key, kind }: ReturnColumn, cells: GstReturnLine['cells']) => {
    const text = String(cells[key] ?? '').replaceAll('"', '""');
    return `"${kind === 'text' && FORMULA.test(text) ? "'" : ''}${text}"`;
  };
  return [
    written.map(({ key }) => key).join(','),
    ...lines.map(({ cells }) => written.map(column => quoted(column, cells)).join(',')),
  ].join('\r\n');
}
