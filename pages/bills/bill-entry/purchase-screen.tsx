import { BillEntry } from './bill-entry';

/** A new purchase, or a sales return. */
export function Screen() {
  return <BillEntry direction="inward" />;
}
