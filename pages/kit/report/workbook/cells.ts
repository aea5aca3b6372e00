import type { CellObject } from 'write-excel-file/universal';

// Printed texts become typed cells again, so that a workbook's figures add up and its dates sort.

const FIGURE = /^\(?\s*([-−+]?)\s*₹?\s*(\d[\d,]*)(\.\d+)?\)?\s*(Dr|Cr|%)?$/;
const DATE = /^(\d{2})[-/.](\d{2})[-/.](\d{4})$/;

/** 2,500.00 Cr becomes −2500 in a format that shows Dr and Cr. */
export function figureCell(text: string): CellObject | null {
  const trimmed = text.trim();
  if (!trimmed) return null;
  const match = FIGURE.exec(trimmed);
  if (!match) return { value: trimmed, type: String, align: 'right' };
  const [, sign, whole = '', decimals = '', suffix] = match;
  const amount = Number(whole.replaceAll(',', '') + decimals);
  const negative = (sign && sign !== '+') || suffix === 'Cr' || /^\(.*\)$/.test(trimmed);
  const value = negative && amount ? -amount : amount;
  return { value, type: Number, format: figureFormat(decimals.length - 1, suffix, sign === '+' ? '+' : '') };
}

function figureFormat(decimals: number, suffix: string | undefined, plus: string): string {
  const plain = decimals > 0 ? `#,##0.${'0'.repeat(decimals)}` : '#,##0';
  if (suffix === '%') return `${plus}${plain}"%"`;
  return suffix ? `${plain} "Dr";${plain} "Cr";${plain}` : `${plus}${plain};-${plain}`;
}

/** 01-04-2024 becomes that day. */
export function textCell(text: string): CellObject | null {
  if (!text.trim()) return null;
  const [, day, month, year] = DATE.exec(text.trim()) ?? [];
  const date = new Date(`${year}-${month}-${day}T00:00:00Z`);
  // A day such as 31-02 would run over into the next month.
  const exists = !Number.isNaN(date.getTime()) && date.getUTCDate() === Number(day);
  return exists ? { value: date, type: Date, format: 'dd-mm-yyyy' } : { value: text, type: String };
}
