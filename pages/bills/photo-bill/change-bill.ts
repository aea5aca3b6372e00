import type { BillLine } from '@zarvo/bill-model/bill-line';
import type { ReadChargeEntry, ReadLineEntry } from '@zarvo/bill-model/bill-read/read-entries';
import type { PhotoBillFields } from '~/runtime/photo-bill/photo-bill';
import { updatePhotoBill } from '~/runtime/photo-bill/photo-bill-store';

// The changes that the user makes to the photo bill.

export function patchFields(change: (fields: PhotoBillFields) => PhotoBillFields): void {
  updatePhotoBill(bill => (bill.fields ? { ...bill, fields: change(bill.fields) } : bill));
}

/** A printed line or charge: both have their ids from one count. */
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

/** Sets what a printed line or charge is in the books; null takes the choice back. */
export function setEntryLine(id: string, line: BillLine | null): void {
  changeEntry(id, entry => ({ ...entry, line }));
}

export function changeEntryLine(id: string, change: (line: BillLine) => BillLine): void {
  changeEntry(id, entry => (entry.line ? { ...entry, line: change(entry.line) } : entry));
}
