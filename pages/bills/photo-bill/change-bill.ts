import type { BillLine } from '@zarvo/bill-model/bill-line';
import type { ReadChargeEntry, ReadLineEntry } from '@zarvo/bill-model/bill-read/read-entries';
import type { PhotoBillFields } from '~/runtime/photo-bill/photo-bill';
import { updatePhotoBill } from '~/runtime/photo-bill/photo-bill-store';

// What the user changes of the photo bill.

export function patchFields(change: (fields: PhotoBillFields) => PhotoBillFields): void {
  updatePhotoBill(bill => (bill.fields ? { ...bill, fields: change(bill.fields) } : bill));
}

/** Of the printed lines and charges alike: their ids are counted on. */
type Entry = ReadLineEntry | ReadChargeEntry;

function changeEntry(id: string, change: <Kind extends Entry>(entry: Kind) => Kind): void {
  const changed = <Kind extends Entry>(entry: Kind) => (entry.id === id ? change(entry) : entry);
  updatePhotoBill(bill => ({
    ...bill,
    lines: bill.lines.map(changed),
    charges: bill.charges.map(changed),
  }));
}

export function toggleSkipped(id: string): void {
  changeEntry(id, entry => ({ ...entry, skipped: !entry.skipped }));
}

/** Null takes the choice of an item or charge back. */
export function setEntryLine(id: string, line: BillLine | null): void {
  changeEntry(id, entry => ({ ...entry, line }));
}

export function changeEntryLine(id: string, change: (line: BillLine) => BillLine): void {
  changeEntry(id, entry => (entry.line ? { ...entry, line: change(entry.line) } : entry));
}
