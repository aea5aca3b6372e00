import { gstinCheckCharacter } from '@zarvo/values/gstin';
import { expect, test } from 'vitest';
import type { PrintedText } from '../../testing/draw-bill';
import { typeset } from '../../testing/typeset';
import type { ReadCharacter, TextPiece } from '../text/read-text';
import { readBill } from './read-bill';

// Bills of which one thing alone is unusual; each cost a supplier's bills all their lines.

const SIZE = 12;
const gstin = (start: string) => start + gstinCheckCharacter(start);
const [SUPPLIER, OTHER, SHOP] = ['36AAACK1234A1Z', '36AAACZ9876B1Z', '36ABCDE1234F1Z'].map(gstin);

/** Cells in columns that begin at the same places, line under line. */
function print(lines: string[][], top: number, places: number[]): PrintedText[] {
  return lines.flatMap((cells, line) =>
    cells.flatMap((words, cell) =>
      words
        ? [{ x: places[cell] ?? 0, y: top + 24 * line, words, anchor: 'start' as const, size: SIZE }]
        : [],
    ),
  );
}

const PLACES = [30, 80, 330, 410, 490, 590];
const HEADING = ['Sr', 'Description', 'HSN', 'Qty', 'Rate', 'Amount'];
const LINES = [
  ['1', 'Urea Neem Coated 45 KG', '31021010', '12', '250.00', '3,000.00'],
  ['2', 'Zinc Sulphate 10 KG', '28332990', '10', '420.50', '4,205.00'],
  ['3', 'Mancozeb 75% WP 1 KG', '38089290', '24', '310.25', '7,446.00'],
  ['4', 'Humic Acid Liquid 1 LTR', '31010099', '30', '180.00', '5,400.00'],
];
const FIGURES = [
  [12, 250],
  [10, 420.5],
  [24, 310.25],
  [30, 180],
];
const SUMS = [
  ['', '', '', '', 'Taxable Value', '20,051.00'],
  ['', '', '', '', 'IGST', '1,002.55'],
  ['', '', '', '', 'Round Off', '0.45'],
  ['', '', '', '', 'Grand Total', '21,054.00'],
];

interface Unusual {
  address?: string;
  number?: string;
  supplier?: string | undefined;
  heading?: string[];
  lines?: string[][];
  sums?: string[][];
  places?: number[];
}

function photograph(photo: Unusual): TextPiece[] {
  const { address = '', supplier = SUPPLIER, number = 'KA-12', places = PLACES } = photo;
  const { heading = HEADING, lines = LINES, sums = SUMS } = photo;
  const head = [
    'Kaveri Agro Agencies',
    address,
    `GSTIN: ${supplier}`,
    ...(number ? [`Invoice No: ${number}`] : []),
    `Bill to: ${SHOP}`,
  ];
  const top = head.map(text => [text]);
  return typeset([...print(top, 30, [30]), ...print([heading, ...lines, ...sums], 180, places)]);
}

function read(...photos: Unusual[]) {
  return readBill(photos.map(photograph), { shopGstin: SHOP ?? '' });
}

const figuresOf = ({ lines }: ReturnType<typeof read>) =>
  lines.map(({ printed_quantity, printed_rate }) => [printed_quantity, printed_rate]);

test.each<[string, Unusual]>([
  ['its quantities are called otherwise', { heading: ['Sr', 'Description', 'HSN', 'Per', 'Rate', 'Amount'] }],
  ['its rates are', { heading: ['Sr', 'Description', 'HSN', 'Qty', 'GST Rate', 'Amount'] }],
  [
    'goods of one rate stand together, with a sum of their own',
    {
      lines: [
        ['GST 5% GOODS'],
        ...LINES.slice(0, 2),
        ['', '', '', '', 'Sub Total', '7,205.00'],
        ['GST 18% GOODS'],
        ...LINES.slice(2),
        ['', '', '', '', 'Sub Total', '12,846.00'],
      ],
    },
  ],
])('a bill is read whole though %s', (_, unusual) => {
  const bill = read(unusual);
  expect(figuresOf(bill)).toEqual(FIGURES);
  expect(bill.lines.map(({ description }) => description)).toEqual(LINES.map(([, name]) => name));
  expect(bill).toMatchObject({ totals: { net: 21054 }, checks: [] });
});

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

test.each([
  [
    'under headings of their own',
    ['Sr', 'Description', 'HSN', 'Qty', 'Rate', 'Amount'],
    ['', 'Batch', 'Mfg', 'Exp', 'MRP'],
  ],
  ['without headings', HEADING, []],
])('batch, dates and MRP in a second line of text, %s, are no part of the names', (_, heading, second) => {
  const lines = LINES.flatMap((line, index) => [line, ['', `KA24${index}7`, '02/26', '03/28', '520.00']]);
  const bill = read({ heading, lines: [...(second.length ? [second] : []), ...lines] });
  expect(figuresOf(bill)).toEqual(FIGURES);
  expect(bill.lines.map(line => [line.description, line.batch, line.mfg_date, line.expiry_date])).toEqual(
    LINES.map(([, name], index) => [name, `KA24${index}7`, '2026-02', '2028-03']),
  );
});

test.each([
  ['No. AC/TS/3933/26', 'AC/TS/3933/26'],
  ['Doc. No. GHS/BOS/2361', 'GHS/BOS/2361'],
  ['Bill C-3745', 'C-3745'],
  ['No. 45, Market Yard', ''],
  ['Bill to 45', ''],
])('the cell "%s" tells the number "%s"', (address, number) => {
  expect(read({ address, number: '' }).invoice_number).toBe(number);
});

test('freight at the foot bears GST where the tax of the lines leaves some', () => {
  const sums = [
    ['', '', '', '', '', '20,051.00'],
    ['', '', '', '', 'Freight', '700.00'],
    ['', '', '', '', 'IGST', '3,735.18'],
    ['', '', '', '', 'Grand Total', '24,486.18'],
  ];
  const { charges, lines, totals, checks } = read({ lines: LINES.map(line => line.with(2, '')), sums });
  expect(charges).toMatchObject([{ kind: 'ADDG', amount: 700, gst_rate: 18 }]);
  expect(lines.map(line => line.gst_rate)).toEqual([18, 18, 18, 18]);
  expect([totals.taxable, checks]).toEqual([20751, []]);
});

test('a slip with the figures under the names is entered by hand, and no photo of it is asked for again', () => {
  const lines = LINES.flatMap(([number, name, , quantity, rate, amount]) => [
    [`${number}. ${name}`],
    ['', `${quantity} x ${rate}`, '', '', '', amount ?? ''],
  ]);
  expect(read({ heading: ['Item / Qty x Rate', '', '', '', '', 'Amount'], lines }).retake).toEqual([
    { photo: 0, part: 'the goods in a table', problem: 'enter a slip like this one by hand' },
  ]);
});

test.each([
  ['CREDIT NOTE', 'CREDIT NOTE'],
  ['Delivery Challan (This is not a tax invoice)', 'DELIVERY CHALLAN'],
  ['TAX INVOICE CUM DELIVERY CHALLAN', ''],
  ['GST INVOICE (CREDIT)', ''],
])('a paper with the title "%s" is called %s in the first check', (address, paper) => {
  const { checks, other_paper = '' } = read({ address, number: '' });
  expect([other_paper, checks]).toEqual([paper, paper ? [`This says ${paper}: it's no purchase bill.`] : []]);
});

test.each([
  ['a credit note', ['Less: Credit Note CN-88', '2,077.00'], ['Net Payable', '18,977.00']],
  ['an advance', ['Less: Advance', '5,000.00'], ['Net Payable', '16,054.00']],
  ['an old balance', ['Previous Balance', '1,000.00'], ['Net Payable', '22,054.00']],
])('%s under the total is no part of the bill', (_, due, payable) => {
  const sums = [...SUMS, ...[due, payable].map(cells => ['', '', '', '', ...cells])];
  expect(read({ sums })).toMatchObject({ charges: [], totals: { net: 21054 }, checks: [] });
});

test('a discount under the total is taken off the bill, whatever else was paid', () => {
  const below = [
    ['Less: Credit Note CN-88', '2,077.00'],
    ['Cash Discount', '100.00'],
    ['Net Payable', '18,877.00'],
  ];
  const sums = [...SUMS, ...below.map(cells => ['', '', '', '', ...cells])];
  expect(read({ sums })).toMatchObject({
    charges: [{ kind: 'LESS', amount: 100 }],
    totals: { net: 20954 },
    checks: [],
  });
});

test('what is taken off a line under it is its discount, and freight stays a charge', () => {
  const off = [
    ['Less : Trade Discount 4 %', '(-)120.00'],
    [],
    ['Less : Trade Discount 5 %', '(-)372.30'],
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

test('a column that counts the lines holds no batches', () => {
  const { lines } = read({ heading: HEADING.with(0, 'Batch') });
  expect(lines.map(({ batch }) => batch)).toEqual(['', '', '', '']);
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

test.each<[string, Unusual]>([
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

test('the last name keeps its second line, which stands as far below it as those of the others', () => {
  const lines = LINES.flatMap(line => [line, ['', 'in new bags']]);
  const names = read({ lines }).lines.map(({ description }) => description);
  expect(names).toEqual(LINES.map(([, name]) => `${name} in new bags`));
});

test('amounts without paise are read where no line has any', () => {
  const lines = [
    ['1', 'Urea Neem Coated 45 KG', '31021010', '12', '250', '3,000'],
    ['2', 'Zinc Sulphate 10 KG', '28332990', '10', '420', '4,200'],
    ['3', 'Mancozeb 75% WP 1 KG', '38089290', '24', '310', '7,440'],
  ];
  const bill = read({ lines, sums: [['', '', '', '', 'Grand Total Rs.', '14,640/-']] });
  expect(figuresOf(bill)).toEqual([
    [12, 250],
    [10, 420],
    [24, 310],
  ]);
  expect(bill).toMatchObject({ totals: { net: 14640 }, checks: [] });
});

test.each<[string, Unusual[], RegExp]>([
  [
    'a page that was forgotten',
    [
      {
        sums: [
          ['', '', '', '', 'Total', '20,051.00'],
          ['', '', '', '', 'Continued on page 2'],
        ],
      },
    ],
    /continues on a page that no photo shows/,
  ],
  ['a total that was cut off', [{ sums: [] }], /^No photo shows the bill's total/],
  [
    'the photo of another bill',
    [{}, { supplier: OTHER, number: 'Z-7' }],
    /^Photo 2 shows another supplier's bill/,
  ],
])('%s is told', (_, photos, check) => {
  const { totals, checks } = read(...photos);
  expect([totals.net, checks]).toEqual([0, [expect.stringMatching(check)]]);
});

test('GST is inside the rates where the total has none besides, and the paper shows some', () => {
  const total = ['', '', '', '', 'Grand Total', '20,051.00'];
  const table = [['GST %', '', 'Taxable', 'CGST', 'SGST'], ['5%', '', '7,0'], ['18%']];
  const isInside = (sums: string[][]) => read({ sums }).lines.map(line => line.rate_includes_tax);
  expect(isInside([total, ...table])).toEqual([true, true, true, true]);
  expect(isInside([total])).toEqual([false, false, false, false]);
});

test('a pin code and the telephone number behind it make no GSTIN, and the street is no part of the place', () => {
  const address = 'Old Bus Stand Lane Hyderabad - 500037. Cell: 9480017371';
  expect(read({ address })).toMatchObject({ supplier_gstin: SUPPLIER, supplier_place: 'Hyderabad' });
});

test('free goods that were read as a part of the name beside them are told as unclear', () => {
  // The last place is where a lone 4 and the first letter of the name were read together.
  const lines = LINES.map(([number = '', name = '', , ...figures], line) =>
    line === 1 ? [number, '', name, ...figures, '49'] : [number, '2', name, ...figures],
  );
  const heading = ['Sr', 'Free', 'Description', 'Qty', 'Rate', 'Amount'];
  const bill = read({ heading, lines, places: [30, 80, 130, 410, 490, 590, 116] });
  expect(bill.lines.map(({ printed_free, note }) => [printed_free, note])).toEqual([
    [2, 'Comes with 2 free.'],
    [0, 'Unclear on the photo: free goods.'],
    [2, 'Comes with 2 free.'],
    [2, 'Comes with 2 free.'],
  ]);
});

test.each<[string, string, Partial<ReadCharacter>, string]>([
  ['a faint stroke', '-', { certainty: 0.3 }, ''],
  ['a faint digit', '2', { certainty: 0.3 }, "The bill's number was hard to read"],
  ['a 1 that may be a stroke', '1', { other: '/' }, "The bill's number was hard to read"],
])('%s in the number of a bill is told where it matters', (_, sign, change, note) => {
  const pieces = photograph({}).map(piece => {
    const isNumber = piece.characters
      .map(({ text }) => text)
      .join('')
      .includes('KA-12');
    const characters = piece.characters.map(character =>
      isNumber && character.text === sign ? { ...character, ...change } : character,
    );
    return { ...piece, characters };
  });
  const { notes } = readBill([pieces], { shopGstin: SHOP ?? '' });
  expect(notes.slice(0, note.length || undefined)).toBe(note);
});
