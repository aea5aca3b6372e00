import { expect, test } from 'vitest';
import { FIGURES, figuresOf, HEADING, LINES, read, SUMS, type TypedBill } from '../../testing/typed-bill';

test.each([
  ['in the heading of the quantities', 'Qty (MT)', 'Rate', '12', 'MT'],
  ['as one for liquids and powders', 'Qty (Ltr/Kg)', 'Rate', '12', 'L/KG'],
  ['beside the quantity', 'Qty (MT)', 'Rate', '12 Bags', 'Bags'],
  ['in the heading of the rates alone', 'Qty', 'Rate/Case', '12', 'Case'],
  ['in both headings', 'Bags', 'Rate/MT', '12', 'Bags'],
])('what a quantity is counted in stands %s', (_, quantity, rate, printed, unit) => {
  const heading = ['Sr', 'Description', 'HSN', quantity, rate, 'Amount'];
  const lines = LINES.map(line => (line[3] === '12' ? line.with(3, printed) : line));
  const [first] = read({ heading, lines }).lines;
  expect([first?.printed_quantity, first?.printed_unit]).toEqual([12, unit]);
});

test('the heading of the quantities, right behind the names, may stand over their units', () => {
  const lines = LINES.map(line => line.toSpliced(2, 2, line[3] ?? '', 'Nos'));
  const heading = HEADING.with(2, '');
  const places = [30, 80, 390, 408, 490, 590];
  expect(figuresOf(read({ heading, lines, places }))).toEqual(FIGURES);
});

test('what a quantity is counted in stands in the second line of a heading, beside a rate of GST', () => {
  const second = ['', '', '', '(M.T.)', '(Rs.)', '2.5%'];
  const [first] = read({ lines: [second, ...LINES] }).lines;
  expect([first?.printed_quantity, first?.printed_unit]).toEqual([12, 'MT']);
});

test('freight at the foot bears GST where the tax of the lines leaves some', () => {
  const sums = [
    ['', '', '', '', '', '20,051.00'],
    ['', '', '', '', 'Freight', '700.00'],
    ['', '', '', '', 'IGST', '3,735.18'],
    ['', '', '', '', 'Grand Total', '24,486.18'],
  ];
  const lines = LINES.map(line => line.with(2, '18'));
  const { charges, totals, checks } = read({ heading: HEADING.with(2, 'GST %'), lines, sums });
  expect(charges).toMatchObject([{ kind: 'ADDG', amount: 700, gst_rate: 18 }]);
  expect([totals.taxable, checks]).toEqual([20751, []]);
});

const WITH_GST = ['3,150.00', '4,415.25', '8,786.28', '6,372.00'];

const RATES_WITH_GST = ['262.50', '441.53', '366.10', '212.40'];

const GST = ['5', '5', '18', '18'];

const cellsOf = (column: number, cells: string[]) =>
  LINES.map((line, index) => line.with(2, GST[index] ?? '').with(column, cells[index] ?? ''));

const TAXED_SUMS = [
  ['', '', '', '', 'Taxable Value', '20,051.00'],
  ['', '', '', '', 'IGST', '2,672.53'],
  ['', '', '', '', 'Round Off', '0.47'],
  ['', '', '', '', 'Grand Total', '22,724.00'],
];

test.each<[string, TypedBill]>([
  ['amounts alone', { lines: cellsOf(5, WITH_GST), sums: TAXED_SUMS }],
  ['amounts alone, and no sum tells it', { lines: cellsOf(5, WITH_GST), sums: TAXED_SUMS.slice(2) }],
  [
    'amounts alone, and no column',
    { lines: cellsOf(5, WITH_GST).map(line => line.with(2, '')), sums: TAXED_SUMS },
  ],
  [
    'amount of the only line',
    { lines: cellsOf(5, WITH_GST).slice(0, 1), sums: [['', '', '', '', 'Total', '3,150.00']] },
  ],
])('quantities stay as they are printed where GST is in the %s', (_, unusual) => {
  const heading = ['Sr', 'Description', 'GST %', 'Qty', 'Rate', 'Amount'];
  const { lines, checks } = read({ heading, ...unusual });
  expect(lines.map(line => [line.printed_quantity, line.printed_rate, line.gst_rate, line.taxable])).toEqual(
    FIGURES.slice(0, lines.length).map(([quantity = 0, rate = 0], index) => [
      quantity,
      rate,
      Number(GST[index]),
      quantity * rate,
    ]),
  );
  expect([lines.map(({ note }) => note).join(''), checks]).toEqual(['', []]);
});

test('rates with GST beside amounts without it are told as such', () => {
  const heading = ['Sr', 'Description', 'GST %', 'Qty', 'Rate', 'Taxable'];
  const { lines, checks } = read({ heading, lines: cellsOf(4, RATES_WITH_GST), sums: TAXED_SUMS });
  expect(
    lines.map(line => [line.printed_quantity, line.printed_rate, line.rate_includes_tax, line.note]),
  ).toEqual(FIGURES.map(([quantity], index) => [quantity, Number(RATES_WITH_GST[index]), true, '']));
  expect(checks).toEqual([]);
});

test('a quantity that makes the amount once GST is added is never mended', () => {
  const lines = LINES.with(2, ['3', 'Mancozeb 75% WP 1 KG', '38089290', '40', '310.25', '13,030.50']);
  const [, , line] = read({ lines, sums: SUMS.slice(-1) }).lines;
  expect(line).toMatchObject({ printed_quantity: 40, note: expect.stringContaining("doesn't add up") });
});

test('GST is inside the rates where the total has none besides, and the paper shows some', () => {
  const total = ['', '', '', '', 'Grand Total', '20,051.00'];
  const table = [['GST %', '', 'Taxable', 'CGST', 'SGST'], ['5%', '', '7,0'], ['18%']];
  const isInside = (sums: string[][]) => read({ sums }).lines.map(line => line.rate_includes_tax);
  expect(isInside([total, ...table])).toEqual([true, true, true, true]);
  expect(isInside([total])).toEqual([false, false, false, false]);
});

// The last of the goods is sold by the litre.
test.each([
  [
    ['KG', '', 'KG', 'L'],
    ['KG', 'KG', 'KG', 'L'],
  ],
  [
    ['KG', 'KG', 'KG', ''],
    ['KG', 'KG', 'KG', 'Unclear on the photo: unit.'],
  ],
])('of the units %j one was overlooked: %j', (units, found) => {
  const heading = ['Sr', 'Description', 'UOM', 'Qty', 'Rate', 'Amount'];
  const { lines } = read({ heading, lines: LINES.map((line, index) => line.with(2, units[index] ?? '')) });
  expect(lines.map(({ printed_unit, note }) => note || printed_unit)).toEqual(found);
});

test.each([
  ['Nos.', ['40', '50'], 'L/KG'],
  ['Nos.', ['7', '7'], ''],
  ['MRP', ['560.00', '170.00'], 'L/KG'],
  ['MRP', ['1,990.00', '170.00'], ''],
])('quantities are litres and kilograms where %s %j says so', (title, cells, unit) => {
  const lines = [
    ['1', 'Imidacloprid 17.8% SL 250 ML', '', '10.000', '1,274.56', '12,745.60'],
    ['2', 'Acetamiprid 20% SP 100 GM', '', '5.000', '966.10', '4,830.50'],
  ];
  const bill = read({
    heading: ['Sr', 'Description', title, 'Qty', 'Rate', 'Amount'],
    lines: lines.map((line, index) => line.with(2, cells[index] ?? '')),
    sums: [],
  });
  expect(bill.lines.map(line => line.printed_unit)).toEqual([unit, unit]);
});

test.each([
  ['2 Ctn 5 Nos', ['1 Ctn 2 Nos', '1 Ctn', '2 Ctn 4 Nos', '3 Ctn'], ['250.00', '420.50', '310.25', '180.00']],
  [
    '20 Nos (2 Ctn)',
    ['12 Nos (2 Ctn)', '10 Nos (1 Ctn)', '24 Nos (3 Ctn)', '30 Nos (3 Ctn)'],
    ['1,500.00', '4,205.00', '2,482.00', '1,800.00'],
  ],
  [
    '2 Ctn 6 Nos (in each)',
    ['2 Ctn 6 Nos', '1 Ctn 10 Nos', '2 Ctn 12 Nos', '3 Ctn 10 Nos'],
    ['250.00', '420.50', '310.25', '180.00'],
  ],
])('pieces are found where cases stand beside them, as in %s', (_, quantities, rates) => {
  const lines = LINES.map((line, index) => line.with(3, quantities[index] ?? '').with(4, rates[index] ?? ''));
  const bill = read({ lines, places: [30, 80, 300, 380, 500, 590] });
  expect(bill.lines.map(line => [line.printed_quantity, line.printed_unit, line.rate, line.note])).toEqual(
    FIGURES.map(([quantity, rate]) => [quantity, 'Nos', rate, '']),
  );
});

test('bags at a rate for the tonne stay bags', () => {
  const heading = ['Sr', 'Description', 'HSN', 'Bags', 'Rate/MT', 'Amount'];
  const lines = [
    ['1', 'DAP 18-46-0 50 KG', '31053000', '85', '26,879.00', '1,14,235.75'],
    ['2', 'Urea 46% N 45 KG', '31021010', '20', '5,922.00', '5,329.80'],
  ];
  const bill = read({ heading, lines, sums: [['', '', '', '', 'Total', '1,19,565.55']] });
  expect(figuresOf(bill)).toEqual([
    [85, 26879],
    [20, 5922],
  ]);
  expect(bill.lines.map(({ printed_unit, rate, gross }) => [printed_unit, rate, gross])).toEqual([
    ['Bags', 1343.95, 114235.75],
    ['Bags', 266.49, 5329.8],
  ]);
});

test.each([
  ['per', '120', '10 PCS', [120, '', 19100, '']],
  ['UOM', '120', '10 PCS', [120, '', 19100, '']],
  // 10 would make the amount, too.
  ['', '120', '10 PCS', [0, '', 19100, expect.stringMatching(/^120 × /)]],
])('pieces at a rate for the dozen, which is told under "%s", are no dozens', (title, many, few, found) => {
  const heading = ['Sr', 'Description', 'Qty', 'Rate', title, 'Amount'];
  const lines = [
    ['1', 'Butt Hinge 4"', many, '1,910.00', title && 'DOZ', '19,100.00'],
    ['2', 'Godown Lock 65 MM', few, '394.00', title && 'PCS', '3,940.00'],
  ];
  const bill = read({ heading, lines, sums: [['', '', '', '', 'Total', '23,040.00']] });
  expect(bill.lines.map(line => [line.printed_quantity, line.printed_unit, line.gross, line.note])).toEqual([
    found,
    [10, 'PCS', 3940, ''],
  ]);
});

const NOBODY_TELLS = 'Unclear on the photo: unit.';

// Of packs of one litre there are as many as there are litres.
test.each([
  ['nobody bills a part of a pack', '500 5 1 50', 'GM KG LTR KG', ['', '', '', ''], '500GM'],
  ['nobody can tell', '6 5 1 15', 'KG KG LTR KG', ['KG?', 'KG?', 'LTR', 'KG?'], '6KG'],
  ['no pack holds tonnes', '50 50 50 50', 'MT MT MT MT', ['MT', 'MT', 'MT', 'MT'], '50'],
  ['cases count as well', '20 10 20 10', 'CTN CTN CTN CTN', ['CTN', 'CTN', 'CTN', 'CTN'], '20'],
  [
    'a bottle of 100 ML is a tenth',
    '0.1 0.5 1 2.5',
    'LTR LTR LTR LTR',
    ['LTR?', 'LTR?', 'LTR', 'LTR?'],
    '0.1LTR',
  ],
  ['only a part of it is left', '20 10 20 10', 'CTN C CTN PCS', ['CTN', 'CTN?', 'CTN', 'PCS'], '20'],
  ['24 and 30 KG may be loose rests', '6 5 7 40', 'KG KG KG KG', ['KG?', 'KG?', 'KG?', 'KG?'], '6KG'],
])('a unit beside a bare size may be that of the quantity: %s', (_, sizes, units, found, pack) => {
  const heading = ['Sr', 'Description', 'Size', 'UOM', 'Qty', 'Rate', 'Amount'];
  const lines = LINES.map((line, index) => [
    `${index + 1}`,
    `Goods ${'ABCD'[index]}`,
    sizes.split(' ')[index] ?? '',
    units.split(' ')[index] ?? '',
    ...line.slice(3),
  ]);
  const bill = read({ heading, lines, places: [30, 80, 300, 350, 410, 490, 590] });
  expect(bill.lines.map(line => [line.printed_unit + (line.unit_unclear ? '?' : ''), line.note])).toEqual(
    found.map(unit => [unit, unit.endsWith('?') ? NOBODY_TELLS : '']),
  );
  expect(bill.lines[0]?.printed_pack).toBe(pack);
});

test('what the sizes on one photo tell of their unit holds for the whole bill', () => {
  const heading = ['Sr', 'Description', 'Size', 'UOM', 'Qty', 'Rate', 'Amount'];
  const places = [30, 80, 300, 350, 410, 490, 590];
  const [first = [], second = [], ...others] = LINES.map((line, index) =>
    line.toSpliced(2, 1, ['500', '250', '6', '15'][index] ?? '', index > 1 ? 'KG' : 'GM'),
  );
  const bill = read(
    { heading, lines: [first, second], sums: [], places },
    { heading, lines: others, places },
  );
  expect(bill.lines.map(line => [line.printed_pack, line.printed_unit, line.note])).toEqual([
    ['500GM', '', ''],
    ['250GM', '', ''],
    ['6KG', '', ''],
    ['15KG', '', ''],
  ]);
});

test.each([
  ['all are weighed', 'of 6 KG', '6', 'KG', ''],
  ['it may be half a bag', 'of 50 KG', '50', 'KG', NOBODY_TELLS],
])('where one quantity beside bare sizes is no whole number, %s %s', (_, __, size, unit, note) => {
  const heading = ['Sr', 'Description', 'Size', 'UOM', 'Qty', 'Rate', 'Amount'];
  const weighed = LINES.with(1, ['2', 'Zinc Sulphate', '', '10.5', '420.50', '4,415.25']);
  const lines = weighed.map(line => line.toSpliced(2, 1, size, 'KG'));
  const bill = read({ heading, lines, places: [30, 80, 300, 350, 410, 490, 590] });
  expect(bill.lines.map(line => [line.printed_unit, line.note])).toEqual(LINES.map(() => [unit, note]));
});

test('cases and loose pieces in two columns are put together', () => {
  const heading = ['Sr', 'Description', 'CS', 'PCS', 'Rate', 'Amount'];
  // Of cases of 6, 10, 8 and 30.
  const counts = [
    ['2', ''],
    ['', '10'],
    ['2', '8'],
    ['1', ''],
  ];
  const lines = LINES.map((line, index) => line.toSpliced(2, 2, ...(counts[index] ?? [])));
  const bill = read({ heading, lines });
  expect(figuresOf(bill)).toEqual(FIGURES);
  expect(bill.lines.map(line => line.printed_unit)).toEqual(LINES.map(() => 'PCS'));
});

test.each([
  [
    'a column each',
    ['CS', 'PCS'],
    [
      ['2', '0'],
      ['3', ''],
      ['', '7'],
    ],
    [0, 0, 7],
  ],
  [
    'one cell',
    ['HSN', 'Qty'],
    [
      ['', '2 Ctn'],
      ['', '3 Ctn'],
      ['', '7 Nos'],
    ],
    [2, 3, 7],
  ],
])('GST in the amounts of whole cases makes no pieces, with %s', (_, titles, counts, quantities) => {
  const lines = [
    ['1', 'Biscuit 55 GM', '100.00', '4,200.00'],
    ['2', 'Soap 100 GM', '71.00', '4,473.00'],
    ['3', 'Salt 1 KG', '33.00', '242.55'],
  ].map((line, index) => line.toSpliced(2, 0, ...(counts[index] ?? [])));
  const bill = read({ heading: ['Sr', 'Description', ...titles, 'Rate', 'Amount'], lines, sums: [] });
  expect(bill.lines.map(line => line.printed_quantity)).toEqual(quantities);
});

test.each([
  ['beside which stand their litres', ['2', '8', '40'], 'Rate', '12,000.00', [40, 'Ltr']],
  ['at a rate for the litre', ['2', '8', ''], 'Rate/Ltr', '12,000.00', [8, 'Pcs']],
  ['with GST of 18 % in their amount', ['2', '100', ''], 'Rate', '35,400.00', [100, 'Pcs']],
])('cases and all of their pieces, %s, are no loose ones', (_, counts, rate, amount, found) => {
  const [line] = read({
    heading: ['Sr', 'Description', 'Cases', 'Pcs', 'Ltr', rate, 'Amount'],
    places: [30, 80, 300, 350, 410, 490, 590],
    lines: [['1', 'Glyphosate 41% SL 5 LTR', ...counts, '300.00', amount]],
    sums: [['', '', '', '', '', 'Total', amount]],
  }).lines;
  expect([line?.printed_quantity, line?.printed_unit]).toEqual(found);
});

test('a rate without GST beside one with it is no rate with GST', () => {
  const heading = ['Sr', 'Description', 'Qty', 'Rate excl.GST', 'Rate incl.GST', 'Amount'];
  const lines = LINES.map(([number = '', name = '', , quantity = '', rate = '', amount = ''], index) => {
    const withTax = (1.05 * (FIGURES[index]?.[1] ?? 0)).toFixed(2);
    return [number, name, quantity, rate, withTax, amount];
  });
  const bill = read({ heading, lines, places: [30, 80, 280, 350, 480, 590] });
  expect(figuresOf(bill)).toEqual(FIGURES);
  expect(bill.lines.map(line => line.rate_includes_tax)).toEqual(LINES.map(() => false));
});
