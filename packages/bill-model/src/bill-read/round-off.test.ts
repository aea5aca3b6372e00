/*
 * Checks that a round off makes a bill meet its printed total to the paisa. A helper matches a
 * sample bill of 1,050, settles its charges against the given total and works out the net again.
 * The tests cover growing, turning, dropping and adding a round off, books with a single charge
 * for both ways, and the cases in which the charges must come back as the same array.
 */
import type { ReadCharge } from '@zarvo/native-contract/books/bill-reads/bill-reads';
import { expect, test } from 'vitest';
import { billTotals } from '../bill-totals';
import { setChargeAmount } from '../line-changes';
import { matchBillRead } from './read-lines';
import { withPrintedTotal } from './round-off';
import { sampleRead, sampleReadCharge, sampleReadLine, sampleStockItem } from './sample-read';

const TAX = { hasGstin: true, isIgst: false };
const ITEM = sampleStockItem();
const UP = sampleStockItem({ id: 'up', name: 'Round off +', entry_type: 'ADD', gst_rate: 0 });
const DOWN = sampleStockItem({ id: 'down', name: 'Round off -', entry_type: 'LESS', gst_rate: 0 });

/** A bill of 10 bags at 100 with GST of 5%, 1,050 in all, and what its charges are for a printed total. */
function settled(net: number, printed: Partial<ReadCharge>[], items = [ITEM, UP, DOWN]) {
  const read = sampleRead({ lines: [sampleReadLine()], charges: printed.map(sampleReadCharge) });
  const { lines, charges } = matchBillRead(read, items, TAX, [0, 5], '');
  const changed = withPrintedTotal({ lines, charges }, net, items, TAX);
  // Entries without a line or left out don't count towards the net, the same rule the settling
  // itself uses.
  const kept = [...lines, ...changed].flatMap(({ line, skipped }) => (line && !skipped ? [line] : []));
  return { lines, charges, changed, net: billTotals(kept, TAX).net };
}

test.each<[string, number, Partial<ReadCharge>[], object[]]>([
  [
    'more than was printed',
    1050.42,
    [{ label: 'Round off', amount: 0.4, charge_id: 'up' }],
    [{ line: { product_id: 'up', unit_price: 0.42 } }],
  ],
  [
    'the other way',
    1049.98,
    [{ label: 'Round off', amount: 0.01, charge_id: 'up' }],
    [{ line: { product_id: 'down', unit_price: 0.02 } }],
  ],
  [
    'none, where the lines make the total',
    1050,
    [{ label: 'Round off', amount: 0.02, charge_id: 'up' }],
    [{ skipped: true }],
  ],
  [
    'one that is printed nowhere',
    1049.97,
    [],
    [{ read: { kind: 'LESS', amount: 0.03 }, line: { product_id: 'down' } }],
  ],
])('the round off takes up what the printed total asks for: %s', (_, net, printed, expected) => {
  const found = settled(net, printed);
  expect(found.changed).toMatchObject(expected);
  expect(found.net).toBe(net);
});

// With no LESS charge to choose, the ADD one has to carry a negative amount.
test('books with one round off for both ways take less from it', () => {
  expect(settled(1049.97, [], [ITEM, UP])).toMatchObject({
    net: 1049.97,
    changed: [{ line: { unit_price: -0.03 } }],
  });
});

test('a bill further off, one that lacks an item, and a typed amount stay as they are', () => {
  const printed = [{ label: 'Round off', amount: 0.4, charge_id: 'up' }];
  // The bill comes to 1050.40, and a gap of 0.06 is too wide to be rounding.
  const far = settled(1050.46, printed);
  expect(far.changed).toBe(far.charges);

  // Without its line the bill is just the 0.40 charge, only 0.02 short of the 0.42 asked for. The
  // gap would pass, so it is the open line that must stop it.
  const { lines, charges } = far;
  const open = lines.map(entry => ({ ...entry, line: null }));
  expect(withPrintedTotal({ lines: open, charges }, 0.42, [ITEM, UP, DOWN], TAX)).toBe(charges);

  // An amount of 0.41 no longer equals the 0.40 printed, which marks it as the user's own, though
  // the gap is just 0.01.
  const typed = charges.map(entry => ({
    ...entry,
    line: entry.line && setChargeAmount(entry.line, 0.41, TAX),
  }));
  expect(withPrintedTotal({ lines, charges: typed }, 1050.42, [ITEM, UP, DOWN], TAX)).toBe(typed);
});
