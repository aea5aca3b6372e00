import { expect, test } from 'vitest';
import {
  atFoot,
  FIGURES,
  figuresOf,
  HEADING,
  LINES,
  read,
  SUMS,
  type TypedBill,
} from '../../testing/typed-bill';

// Where the taxes and the total stand at the foot of a bill, and what else stands there.

const WITH_TAX = ['Sr', 'Description', 'Qty', 'Rate', 'Taxable', 'IGST'];
const TAXED = LINES.map(([number = '', name = '', , quantity = '', rate = '', amount = '']) => {
  const tax = (Number(amount.replace(',', '')) * 0.05).toFixed(2);
  return [number, name, quantity, rate, amount, tax];
});

test.each<[string, TypedBill, number]>([
  [
    'behind their rates, and the total behind the number of units',
    {
      sums: [
        atFoot('', '20,051.00'),
        atFoot('Add : CGST', '@ 2.50 % 501.28'),
        atFoot('Add : SGST', '@ 2.50 % 501.28'),
        ['', 'Grand Total', '', '76.00 Units', '', '21,053.56'],
      ],
    },
    21053.56,
  ],
  [
    'by other spellings, with the currency before each amount',
    {
      sums: [
        atFoot('Sub Total', 'Rs. 20,051.00'),
        atFoot('C.GST', 'Rs. 501.28'),
        atFoot('S.GST', 'Rs. 501.28'),
        atFoot('Total', 'Rs. 21,053.56'),
      ],
    },
    21053.56,
  ],
  [
    'behind what they are counted on, under a total that has none of them',
    {
      sums: [
        atFoot('Total Amt', '20,051.00'),
        ['', 'CGST 2.5% on 20,051.00', '', '', '', '501.28'],
        ['', 'SGST 2.5% on 20,051.00', '', '', '', '501.28'],
        atFoot('G.Total', '21,053.56'),
      ],
    },
    21053.56,
  ],
  [
    'behind the value that they are counted on, and their rate',
    {
      sums: [
        atFoot('Sub Total', '20,051.00'),
        ['', 'Tax type', '', 'Taxable', 'Rate', 'Tax amount'],
        ['', 'SGST', '', '20,051.00', '2.5%', '501.28'],
        ['', 'CGST', '', '20,051.00', '2.5%', '501.28'],
        atFoot('Grand Total', '21,053.56'),
      ],
    },
    21053.56,
  ],
  [
    'under columns of their own',
    {
      heading: WITH_TAX,
      lines: TAXED,
      sums: [['', 'Total', '76', '', '20,051.00', '1,002.55'], atFoot('Invoice Value', '21,053.55')],
    },
    21053.55,
  ],
  [
    'there without their word, which stands higher',
    {
      heading: WITH_TAX,
      lines: TAXED,
      sums: [['', 'Total', '76'], atFoot('20,051.00', '1,002.55'), atFoot('Invoice Value', '21,053.55')],
    },
    21053.55,
  ],
  [
    'side by side, each under its words',
    {
      sums: [
        ['', 'Total', '', '76', '', '20,051.00'],
        ['', 'Taxable Value', 'Add : IGST', '', 'R/Of', 'Grand Total'],
        ['', '        20,051.00', '  1,002.55', '', '0.45', '21,054.00'],
      ],
    },
    21054,
  ],
  [
    'as close to each other as on e-invoices',
    {
      sums: [
        ['', "Tax'ble Amt  CGST Amt  SGST Amt  IGST Amt  Discount  Round off  Tot Inv. Amt"],
        ['', '     20,051.00      0.00      0.00  1,002.55      0.00       0.45     21,054.00'],
      ],
    },
    21054,
  ],
])('taxes are found %s', (_, foot, net) => {
  const { totals, charges, round_off: roundOff, checks } = read(foot);
  const added = totals.cgst + totals.sgst + totals.igst + roundOff;
  expect([totals.taxable, added.toFixed(2), totals.net]).toEqual([20051, (net - 20051).toFixed(2), net]);
  expect([charges, checks]).toEqual([[], []]);
});

test('a row of totals with its amount in words under it is all that a bill without taxes needs', () => {
  const row = ['', 'Total', '', '76', '20,951.00', '20,051.00'];
  const isRead = (...below: string[]) => read({ sums: [row, ['', ...below]] }).totals.net;
  expect([isRead('Rupees Twenty Thousand Fifty One Only'), isRead()]).toEqual([20051, 0]);
});

test.each([
  ['before', '922.30', '19,368.20', 5],
  ['after', '1,002.55', '19,448.45', 0],
])('what is taken off the whole bill, or added, is known to be so %s its taxes', (_, igst, net, rate) => {
  const sums = [
    atFoot('Less : Trade Discount', '2,005.10'),
    atFoot('Freight', '400.00'),
    atFoot('IGST', igst),
    atFoot('Grand Total', net),
  ];
  const lines = LINES.map(line => line.with(2, '5'));
  const { charges, checks } = read({ heading: HEADING.with(2, 'GST %'), lines, sums });
  expect(charges.map(({ kind, gst_rate }) => [kind, gst_rate])).toEqual([
    ['LESS', rate],
    [rate ? 'ADDG' : 'ADD', rate],
  ]);
  expect(checks).toEqual([]);
});

test('tax that is collected at source bears no GST, though the freight beside it does', () => {
  const sums = [
    atFoot('Freight', '400.00'),
    atFoot('IGST', '1,022.55'),
    atFoot('TCS 0.1%', '21.47'),
    atFoot('Grand Total', '21,495.02'),
  ];
  const { charges, checks } = read({
    heading: HEADING.with(2, 'GST %'),
    lines: LINES.map(line => line.with(2, '5')),
    sums,
  });
  expect(charges.map(({ kind, gst_rate }) => [kind, gst_rate])).toEqual([
    ['ADDG', 5],
    ['ADD', 0],
  ]);
  expect(checks).toEqual([]);
});

test('a total whose amount is missing under its words is not taken from what came before the taxes', () => {
  const sums = [
    ['', 'Total', '', '76', '', '20,051.00'],
    ['', 'Taxable Value', 'IGST', '', 'R/Off', 'Grand Total'],
    ['', '        20,051.00'],
  ];
  const { totals, checks } = read({
    heading: HEADING.with(2, 'GST %'),
    lines: LINES.map(line => line.with(2, '5')),
    sums,
  });
  expect([totals.net, checks]).toEqual([0, [expect.stringContaining("No photo shows the bill's total")]]);
});

test('the digit that a total lost between its commas is known by the other sums', () => {
  const { totals, checks } = read({ sums: [...SUMS.slice(0, -1), atFoot('Grand Total', '21,04.00')] });
  expect([totals.net, checks]).toEqual([21054, []]);
});

test('what a form says of nothing is no charge', () => {
  const sums = [...SUMS.slice(0, 1), atFoot('Discount', '0.00'), ...SUMS.slice(1)];
  expect(read({ sums })).toMatchObject({ charges: [], checks: [] });
});

test.each([[atFoot('Less', '3.55')], [['', '', '', '', '', '21,050/-']]])(
  'a few rupees that are taken off by hand, as by %j, are a round off',
  written => {
    const sums = [...SUMS.slice(0, 2), atFoot('Grand Total', '21,053.55'), written];
    expect(read({ sums })).toMatchObject({
      charges: [{ label: 'Round off', kind: 'LESS', amount: 3.55 }],
      totals: { net: 21050 },
      checks: [],
    });
  },
);

test('what the page before came to is no part of the first name', () => {
  const first = { lines: LINES.slice(0, 2), sums: [atFoot('Carried Over', '7,205.00')] };
  const second = {
    lines: [['', 'Brought Forward', '', '', '', '7,205.00'], ...LINES.slice(2)],
    sums: [atFoot('Grand Total', '20,051.00')],
  };
  const bill = read(first, second);
  expect(figuresOf(bill)).toEqual(FIGURES);
  expect(bill.lines.map(({ description }) => description)).toEqual(LINES.map(([, name]) => name));
  expect(bill.checks).toEqual([]);
});

test('the columns of a photo without headings are those of the one before, though its page is curled and lacks one', () => {
  const batches = ['KA4107', 'KA4138', 'KA4146', 'KA4120'];
  const free = ['1', '1', '', ''];
  const heading = ['Sr', 'Description', 'Batch', 'Free', 'Qty', 'Rate', 'Amount'];
  const lines = LINES.map((line, index) => line.toSpliced(2, 1, batches[index] ?? '', free[index] ?? ''));
  const places = [30, 80, 270, 340, 390, 440, 590];
  const curled = [30, 80, 320, 390, 440, 490, 590];
  const sums = [['', ...atFoot('Grand Total', '20,051.00')]];
  const bill = read(
    { heading, lines: lines.slice(0, 2), sums: [], places },
    { heading: [], lines: lines.slice(2), sums, places: curled, number: '' },
  );
  expect(figuresOf(bill)).toEqual(FIGURES);
  expect(bill.lines.map(({ batch, printed_free }) => [batch, printed_free])).toEqual(
    batches.map((batch, index) => [batch, Number(free[index])]),
  );
});

test('a total that was rounded by exactly 50 paise is that of the bill', () => {
  const sums = [
    atFoot('Taxable Value', '20,051.00'),
    atFoot('IGST', '1,002.50'),
    atFoot('Total', '21,054.00'),
  ];
  expect(read({ sums })).toMatchObject({ round_off: 0.5, totals: { net: 21054 }, checks: [] });
});

test('fees and sacks are charges of the grain market', () => {
  const sums = [
    atFoot('Market Fee', '200.51'),
    atFoot('Bardana', '120.00'),
    atFoot('Bill Amount', '20,371.51'),
  ];
  expect(read({ sums })).toMatchObject({
    charges: [
      { label: 'Market Fee', kind: 'ADD', amount: 200.51 },
      { label: 'Bardana', kind: 'ADD', amount: 120 },
    ],
    checks: [],
  });
});

test('rupees and paise in two columns are one amount', () => {
  const inTwo = (line: string[]) => [...line.slice(0, -1), ...(line.at(-1) ?? '').split('.')];
  const bill = read({
    heading: [...HEADING.slice(0, -1), 'Rs.', 'Ps.'],
    lines: LINES.map(inTwo),
    sums: SUMS.map(inTwo),
    places: [30, 80, 330, 410, 490, 590, 650],
  });
  expect(figuresOf(bill)).toEqual(FIGURES);
  expect(bill).toMatchObject({ totals: { taxable: 20051, igst: 1002.55, net: 21054 }, checks: [] });
});
