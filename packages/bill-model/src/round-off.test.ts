import { expect, test } from 'vitest';
import { billTotals } from './bill-totals';
import { setChargeAmount, setLineUnits } from './line-changes';
import { findRoundOffDoubts } from './round-off';
import { sampleLine } from './sample-bill';

test('a corrected bill that still has its old round off is asked about', () => {
  const tax = { hasGstin: false, isIgst: false };
  const goods = sampleLine({ quantity: 3, included_unit_price: 33.25 }, tax);
  const charge = sampleLine({ id: '2', line_type: 'ADD', name: 'Round Off (Add)' }, tax);
  const lines = [goods, setChargeAmount(charge, 0.25, tax)];
  const doubts = (bill: typeof lines) => findRoundOffDoubts(bill, billTotals(bill, tax));
  expect(doubts(lines)).toEqual([]);
  const corrected = [setLineUnits(goods, 2, tax), ...lines.slice(1)];
  expect(doubts(corrected)).toMatchObject([
    { text: expect.stringContaining('comes to ₹66.75'), at: 'amount', line: '2' },
  ]);
  expect(doubts([goods])).toEqual([]);
});
