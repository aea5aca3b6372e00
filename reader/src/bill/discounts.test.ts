import { expect, test } from 'vitest';
import { atFoot, FIGURES, HEADING, LINES, read } from '../../testing/typed-bill';

// What is taken off a line, wherever and however its bill prints it.

test('what is taken off a line under it is its discount, and freight stays a charge', () => {
  const off = [
    ['Less : Trade Discount 4 %', '(-)120.00'],
    [],
    ['Trade Discount @ 5%', '(-)372.30'],
    ['Discount', '(-)100.00'],
  ];
  const lines = LINES.flatMap((line, index) => {
    const [label = '', amount = ''] = off[index] ?? [];
    return label ? [line, ['', label, '', '', '', amount]] : [line];
  });
  const sums = [
    ['', '', '', '', 'Freight', '200.00'],
    ['', '', '', '', 'Grand Total', '19,658.70'],
  ];
  const bill = read({ lines, sums });
  expect(
    bill.lines.map(({ gross, discounts, taxable }) => [gross, discounts.map(({ value }) => value), taxable]),
  ).toEqual([
    [3000, [4], 2880],
    [4205, [], 4205],
    [7446, [5], 7073.7],
    [5400, [100], 5300],
  ]);
  expect(bill).toMatchObject({ charges: [{ label: 'Freight', amount: 200 }], checks: [] });
});

test('a scheme in percent is a discount, and brings no free goods', () => {
  const amounts = ['2,880.00', '4,036.80', '7,148.16', '5,184.00'];
  const lines = LINES.map((line, index) => line.with(2, '4').with(5, amounts[index] ?? ''));
  const bill = read({
    heading: HEADING.with(2, 'Sch%'),
    lines,
    sums: [['', '', '', '', 'Total', '19,248.96']],
  });
  expect(bill.lines.map(line => [line.discounts, line.printed_free])).toEqual(
    LINES.map(() => [[{ type: 'percent', value: 4 }], 0]),
  );
});

test('what is taken off each unit is a discount of the line', () => {
  const amounts = ['2,940.00', '4,155.00', '7,326.00', '5,250.00'];
  const lines = LINES.map((line, index) => line.with(2, '5.00').with(5, amounts[index] ?? ''));
  const bill = read({
    heading: HEADING.with(2, 'Disc/Unit'),
    lines,
    sums: [['', '', '', '', 'Total', '19,671.00']],
  });
  expect(bill.lines.map(({ discounts, note }) => [discounts, note])).toEqual(
    FIGURES.map(([quantity = 0]) => [[{ type: 'amount', value: 5 * quantity }], '']),
  );
});

test.each([
  [
    ['Dis1%', 'Dis2%', 'Dis3%'],
    ['5', '3', '2'],
    [5, 3, 2],
    ['2,709.21', '3,797.41', '6,724.26', '4,876.58'],
  ],
  [
    ['Sch Amt', 'CD Amt', 'Gross Amt'],
    ['50.00', '20.00', ''],
    [50, 20],
    ['2,930.00', '4,135.00', '7,376.00', '5,330.00'],
  ],
  [['Disc%', '', ''], ['5+1', '', ''], [5.95], ['2,821.50', '3,954.80', '7,002.96', '5,078.70']],
  [['Disc%', '', ''], ['40+10+5', '', ''], [48.7], ['1,539.00', '2,157.17', '3,819.80', '2,770.20']],
])('the discounts %j are taken off one after the other', (headings, cells, values, amounts) => {
  const lines = LINES.map((line, index) => [
    ...line.slice(0, 2),
    ...line.slice(3, 5),
    ...cells,
    amounts[index] ?? '',
  ]);
  const heading = ['Sr', 'Description', 'Qty', 'Rate', ...headings, 'Net'];
  const bill = read({ heading, lines, sums: [], places: [30, 80, 330, 380, 450, 510, 570, 640] });
  expect(bill.lines.map(({ discounts, note }) => [discounts.map(({ value }) => value), note])).toEqual(
    LINES.map(() => [values, '']),
  );
});

test('discounts of the lines may be taken off at the foot alone', () => {
  const percents = ['4', '0', '5', '10'];
  const lines = LINES.map((line, index) => line.with(2, percents[index] ?? ''));
  const sums = [
    atFoot('Sub Total', '20,051.00'),
    atFoot('Less Discount', '1,032.30'),
    atFoot('Net Amount', '19,018.70'),
  ];
  const bill = read({ heading: HEADING.with(2, 'Dis%'), lines, sums });
  expect(bill.lines.map(({ gross, taxable }) => [gross, taxable])).toEqual([
    [3000, 2880],
    [4205, 4205],
    [7446, 7073.7],
    [5400, 4860],
  ]);
  expect(bill).toMatchObject({ charges: [], totals: { net: 19018.7 }, checks: [] });
});
