import { type DocColumn, type DocContext, documentCells } from './document-cells';
import { type DocLine, differ } from './document-lines';
import { docKind, isCharged } from './document-types';

/** Bills to a party with a GSTIN lead with figures before GST, those to others with what was paid. */
export const DOC_COLUMN_SETS = {
  b2b: columnKeys(
    'code item type narration ref godown cases units rate incl gross disc discAmt taxable',
    'gstPct tax cgst sgst igst amount batch mfg exp hsn excl',
    'agreed delivery goods cost costBasis allocation accounts',
  ),
  b2c: columnKeys(
    'code item type narration ref godown cases units rate disc discAmt amount',
    'gstPct batch mfg exp hsn taxable tax cgst sgst igst gross excl incl',
    'agreed delivery goods cost costBasis allocation accounts',
  ),
  note: columnKeys(
    'code item type narration ref cases units rate incl excl gross disc discAmt taxable',
    'gstPct tax cgst sgst igst amount batch mfg exp hsn',
    'agreed delivery goods cost costBasis allocation accounts',
  ),
  other: columnKeys(
    'code item type narration ref units rate hsn gross discAmt taxable',
    'gstPct tax cgst sgst igst amount accounts',
  ),
};

/** In this order columns go behind the expiry date, as far as it would be out of sight otherwise. */
const YIELDING = [
  columnKeys('code type narration incl'),
  columnKeys('tax cgst sgst igst'),
  ['mfg'],
  ['discAmt'],
  ['disc'],
  ['gross'],
];

function columnKeys(...rows: string[]): string[] {
  return rows.join(' ').split(' ');
}

/** The columns that this document fills, in the order of its kind. */
export function invoiceColumns(context: DocContext, lines: readonly DocLine[]): DocColumn[] {
  const kind = docKind(context.type);
  const columns = new Map(documentCells(context, lines).map(column => [column.key, column]));
  const always = ['item', 'amount'];
  if (kind === 'bill') always.push('units', 'rate', 'gstPct');
  if (kind === 'bill' && context.hasGstin) always.push('taxable');

  const viewKind = kind === 'bill' ? (context.hasGstin ? 'b2b' : 'b2c') : kind;
  return DOC_COLUMN_SETS[viewKind].flatMap(key => {
    const column = columns.get(key);
    if (!column) return [];
    const isFilled = lines.some(line => column.value(line) || column.note?.(line));
    const isShown = always.includes(key) || (isFilled && (key !== 'gross' || grossMatters(context, lines)));
    return isShown ? [{ ...column, yields: YIELDING.findIndex(keys => keys.includes(key)) + 1 }] : [];
  });
}

/** Gross only says something where discounts or typed totals part it from what was billed before GST. */
function grossMatters({ type, hasGstin }: DocContext, lines: readonly DocLine[]): boolean {
  const billed = isCharged(type, hasGstin) ? 'taxable_amount' : 'net_amount';
  return lines.some(
    ({ kind, line }) =>
      kind === 'item' && (differ(line.gross_amount, line[billed]) || line.calculation_mode === 'line_total'),
  );
}
