import { packTokens } from '@zarvo/bill-model/bill-read/measures';
import { isRoundOff } from '@zarvo/bill-model/bill-read/round-off';
import type { ReadCharge } from '@zarvo/native-contract/books/bill-reads/bill-reads';
import type { PrintedBill, PrintedCharge } from '@zarvo/native-contract/control/bill-reads';
import { type BooksDatabase, rows } from '@zarvo/service/database';
import type { Supplier } from './supplier';

/** A charge of the books, or an item that the supplier's bills had before. */
interface Billable {
  id: string;
  entry_type: 'ITEM' | 'ADD' | 'ADDG' | 'LESS';
  name: string;
}

const ROUND_OFF = 'Round off';

/** The bill's charges as the supplier's earlier bills have them, and its round off where the books have a charge for it. */
export function matchCharges(
  database: BooksDatabase,
  { charges, round_off }: PrintedBill,
  { billed }: Supplier,
): ReadCharge[] {
  const known = rows<Billable>(database, BILLABLES, JSON.stringify([...billed.keys()]));
  const matched = charges.map(charge => matchCharge(charge, known, billed));
  if (!round_off || charges.some(({ label }) => isRoundOff(label))) return matched;
  const rounded: PrintedCharge = {
    label: ROUND_OFF,
    kind: round_off > 0 ? 'ADD' : 'LESS',
    amount: Math.abs(round_off),
    gst_rate: 0,
    note: '',
  };
  const roundOff = matchCharge(rounded, known, billed);
  return roundOff.charge_id ? [...matched, roundOff] : matched;
}

const BILLABLES = `
  SELECT item.id, entry_type, coalesce(product.name, item.name) AS name
  FROM stock item LEFT JOIN stock_groups product ON product.id = item."group"
  WHERE entry_type <> 'ITEM' OR item.id IN (SELECT value FROM json_each(?))`;

/** By its name; else the only one of its kind that the supplier has ever charged. */
function matchCharge(
  charge: PrintedCharge,
  known: readonly Billable[],
  billed: ReadonlyMap<string, number>,
): ReadCharge {
  const words = tellingWords(charge.label);
  const alike = known
    .map(entry => ({
      entry,
      shared: sharedWords(words, tellingWords(entry.name)),
      count: billed.get(entry.id) ?? 0,
    }))
    .filter(({ entry, shared, count }) => shared > 0 && mayStandFor(entry, charge, count))
    .sort(
      (a, b) =>
        Number(b.entry.entry_type === charge.kind) - Number(a.entry.entry_type === charge.kind) ||
        b.shared - a.shared ||
        b.count - a.count,
    );
  const earlier = known.filter(
    ({ id, entry_type, name }) => entry_type === charge.kind && billed.has(id) && !isRoundOff(name),
  );
  const found = alike[0]?.entry ?? (earlier.length === 1 ? earlier[0] : undefined);
  const isItem = found?.entry_type === 'ITEM';
  return { ...charge, charge_id: isItem ? '' : (found?.id ?? ''), item_id: isItem ? found.id : '' };
}

/** What takes off never stands for what adds. Beside its own kind only what his bills had before is trusted. */
function mayStandFor({ entry_type }: Billable, { kind }: PrintedCharge, count: number): boolean {
  if (entry_type === kind) return true;
  return count > 0 && entry_type !== 'LESS' && kind !== 'LESS';
}

const SAY_NOTHING = new Set('ADD LESS OFF AMOUNT CHARGE CHARGES EXPENSE EXPENSES INWARD OUTWARD'.split(' '));

function tellingWords(name: string): string[] {
  return packTokens(name).filter(word => /^[A-Z]{3,}$/.test(word) && !SAY_NOTHING.has(word));
}

/** ROUNDING and ROUNDED are Round, too. */
function sharedWords(printed: readonly string[], known: readonly string[]): number {
  return printed.filter(word => known.some(other => word.startsWith(other) || other.startsWith(word))).length;
}
