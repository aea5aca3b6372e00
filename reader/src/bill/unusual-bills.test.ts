import { expect, test } from 'vitest';
import {
  FIGURES,
  figuresOf,
  HEADING,
  LINES,
  OTHER,
  photograph,
  read,
  SHOP,
  SUPPLIER,
  type TypedBill,
} from '../../testing/typed-bill';
import type { ReadCharacter, TextPiece } from '../text/read-text';
import { PEN_MARK } from '../text/upright';
import { readBill } from './read-bill';

// Bills of which one thing alone is unusual; each cost a supplier's bills all their lines.

test.each<[string, TypedBill]>([
  ['its quantities are called otherwise', { heading: ['Sr', 'Description', 'HSN', 'Per', 'Rate', 'Amount'] }],
  ['one of its columns is empty', { lines: LINES.map(line => line.with(2, '')) }],
  ['its column of taxes names their rate', { heading: HEADING.with(2, 'GST 5%') }],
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

test('a column that counts the lines holds no batches', () => {
  const { lines } = read({ heading: HEADING.with(0, 'Batch') });
  expect(lines.map(({ batch }) => batch)).toEqual(['', '', '', '']);
});

test('a batch of which the middle was overlooked is left out, and the others are whole', () => {
  const parts = [['KA241107'], ['KA', '1174'], ['KA241138'], ['KA241146']];
  const lines = LINES.map((line, index) =>
    line.toSpliced(2, 1, parts[index]?.[0] ?? '', parts[index]?.[1] ?? ''),
  );
  const heading = ['Sr', 'Description', 'Lot No.', '', 'Qty', 'Rate', 'Amount'];
  const bill = read({ heading, lines, places: [30, 80, 320, 356, 440, 490, 590] });
  expect(bill.lines.map(({ batch, note }) => batch || note)).toEqual([
    'KA241107',
    'Unclear on the photo: batch.',
    'KA241138',
    'KA241146',
  ]);
});

test.each([
  ['Fr.', 2, 'Comes with 2 free.'],
  ['F.Qty', 2, 'Comes with 2 free.'],
  ['Xtra', 0, 'Unclear on the photo: free goods.'],
  ['Total Qty', 0, 'Unclear on the photo: free goods.', '14'],
])('a number beside the quantity, under "%s", is not passed over', (title, free, note, number = '2') => {
  const lines = LINES.map(line => line.toSpliced(4, 0, number));
  const heading = HEADING.toSpliced(4, 0, title);
  const [line] = read({ heading, lines, places: [30, 80, 290, 360, 410, 500, 590] }).lines;
  expect([line?.printed_free, line?.note]).toEqual([free, note]);
});

test.each([
  ['Qty Free Qty', 2, 'Comes with 2 free.'],
  ['Qty Sent Qty', 0, 'Unclear on the photo: free goods.'],
])('free goods are told from those to be paid for under "%s"', (titles, free, note) => {
  const lines = LINES.map(line => line.toSpliced(4, 0, '2'));
  const heading = HEADING.with(3, titles).toSpliced(4, 0, '');
  const [line] = read({ heading, lines, places: [30, 80, 330, 400, 470, 510, 590] }).lines;
  expect([line?.printed_quantity, line?.printed_free, line?.note]).toEqual([12, free, note]);
});

test('free goods that touch the batches beside them are told apart from these', () => {
  const free = ['2', '', '12', '1'];
  const batches = ['KA4107', 'KA4138', 'KA4146', 'KA4120'];
  const lines = LINES.map((line, index) =>
    line.toSpliced(2, 1, `     ${free[index]}`.trimEnd(), batches[index] ?? ''),
  );
  const heading = HEADING.toSpliced(2, 1, 'Free', '  Batch');
  const bill = read({ heading, lines, places: [30, 80, 262, 310, 410, 490, 590] });
  expect(bill.lines.map(({ printed_free, batch }) => [printed_free, batch])).toEqual(
    batches.map((batch, index) => [Number(free[index]), batch]),
  );
});

test('free goods behind a plus are found, however many lines have some', () => {
  const lines = LINES.map((line, index) => line.with(3, index ? `${line[3]}+2` : (line[3] ?? '')));
  const bill = read({ heading: HEADING.with(3, 'Qty+Free'), lines });
  expect(figuresOf(bill)).toEqual(FIGURES);
  expect(bill.lines.map(({ printed_free }) => printed_free)).toEqual([0, 2, 2, 2]);
});

test('goods of several batches say so', () => {
  const lines = LINES.flatMap((line, index) => [
    line,
    ['', `Batch : KA24${index}7`],
    ...(index ? [] : [['', 'Batch : KA2999']]),
  ]);
  const [first, second] = read({ lines }).lines;
  expect([first?.note, second?.note]).toEqual(['Unclear on the photo: how many are of each batch.', '']);
});

test('freight among the goods of an e-invoice is a charge', () => {
  const lines = [...LINES, ['5', 'Transport Charges', '996791', '1', '850.00', '850.00']];
  const bill = read({
    lines: lines.map(line => [...line, '5']),
    heading: [...HEADING, 'GST%'],
    places: [30, 80, 330, 410, 490, 590, 690],
    sums: [
      ['', '', '', '', 'IGST', '1,045.05'],
      ['', '', '', '', 'Total', '21,946.05'],
    ],
  });
  expect(figuresOf(bill)).toEqual(FIGURES);
  expect(bill).toMatchObject({
    charges: [{ label: 'Transport Charges', kind: 'ADDG', amount: 850, gst_rate: 5 }],
    checks: [],
  });
});

test('strokes between the columns that are read as ones are no digits', () => {
  const lines = LINES.map(line => line.map((cell, column) => (column > 2 ? `${cell}1` : cell)));
  expect(figuresOf(read({ lines }))).toEqual(FIGURES);
});

test('2x6 in the column of quantities are twelve', () => {
  const lines = LINES.map((line, index) => line.with(3, ['2x6', '1x10', '4x6', '3x10'][index] ?? ''));
  expect(figuresOf(read({ lines }))).toEqual(FIGURES);
});

test('how many packs there are says nothing of their size', () => {
  const heading = ['Sr', 'Description', 'Pkg', 'Packs', 'Qty', 'Rate', 'Amount'];
  const lines = LINES.map(line => line.toSpliced(2, 1, '500 ML', '24'));
  const places = [30, 80, 280, 350, 410, 490, 590];
  expect(read({ heading, lines, places }).lines.map(line => line.printed_pack)).toEqual(
    LINES.map(() => '500ML'),
  );
});

test.each(['', '/-'])('amounts without paise, but with "%s", are read where no line has any', end => {
  const lines = [
    ['1', 'Urea Neem Coated 45 KG', '31021010', '12', '250', '3,000'],
    ['2', 'Zinc Sulphate 10 KG', '28332990', '10', '420', '4,200'],
    ['3', 'Mancozeb 75% WP 1 KG', '38089290', '24', '310', '7,440'],
  ];
  const ended = lines.map(line => line.map((cell, column) => (column > 3 ? cell + end : cell)));
  const bill = read({ lines: ended, sums: [['', '', '', '', 'Grand Total Rs.', '14,640/-']] });
  expect(figuresOf(bill)).toEqual([
    [12, 250],
    [10, 420],
    [24, 310],
  ]);
  expect(bill).toMatchObject({ totals: { net: 14640 }, checks: [] });
});

test.each<[string, TypedBill[], RegExp]>([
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

test('a tick over free goods leaves these unclear, and elsewhere it says nothing', () => {
  const lines = LINES.map((line, index) => line.with(2, index ? '' : '2'));
  const pieces = photograph({ lines, heading: HEADING.with(2, 'Free') });
  const second = pieces.find(({ characters }) => characters.map(({ text }) => text).join('') === '420.50');
  const tickAt = (x: number): TextPiece => ({
    at: { centre: { x, y: second?.at.centre.y ?? 0 }, width: 12, height: 12, angle: 0 },
    characters: [PEN_MARK],
  });
  const notesWith = (...ticks: TextPiece[]) =>
    readBill([[...pieces, ...ticks]], { shopGstin: SHOP ?? '' }).lines.map(({ note }) => note);
  const notes = ['Comes with 2 free.', '', '', ''];
  expect(notesWith(tickAt(500))).toEqual(notes);
  expect(notesWith(tickAt(334))).toEqual(notes.with(1, 'Unclear on the photo: free goods.'));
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

test('two photos that show the number of a bill differently leave it in doubt', () => {
  const { notes } = read({ number: 'KA/2627/12', sums: [] }, { number: 'KA/2627112' });
  expect(notes).toMatch(/^The bill's number was hard to read/);
});
