import { BillEntry } from './bill-entry';

/** A new sale, or a purchase return. */
export function Screen() {
  return <BillEntry direction="outward" />;
}
