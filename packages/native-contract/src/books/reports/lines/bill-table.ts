import type { Columns } from '../../columns';

// A year has 100,000 lines on bills: what those of a bill have in common is sent once.

interface Numbered {
  /** The number that the books gave the bill. */
  entry: number;
}

/** Bills with their lines: both stand in the order of the bills, and a bill may be without a line. */
export interface BillTable<Bill, Line> {
  bills: Columns<Bill & Numbered>;
  lines: Columns<Line & Numbered>;
}

/** For each line where its bill stands. */
export function placesOfBills({ bills, lines }: BillTable<unknown, unknown>): Uint32Array {
  const places = new Uint32Array(lines.entry.length);
  let bill = 0;
  for (let line = 0; line < places.length; line += 1) {
    while (bills.entry[bill] !== lines.entry[line]) {
      if (bill >= bills.entry.length) throw new Error('A line without its bill');
      bill += 1;
    }
    places[line] = bill;
  }
  return places;
}
