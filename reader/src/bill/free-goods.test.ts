import { expect, test } from 'vitest';
import { HEADING, LINES, read, SUMS, type TypedBill } from '../../testing/typed-bill';

// How many come free, wherever a bill says so.

const freeOf = (bill: TypedBill) =>
  read(bill).lines.map(line => [line.printed_quantity, line.printed_free, line.note]);

test.each([
  ['(3 Nos Free)', 3],
  ['+ 3 Nos FREE', 3],
  ['Scheme: 3 Pcs Free', 3],
  ['(3 Free)', 3],
  ['(3 Nos FOC)', 3],
  ['FREE 3 NOS', 3],
  ['(3 Pouches Free)', 3],
])('free goods are told by "%s", behind a name or under it', (words, free) => {
  const [first = [], ...others] = LINES;
  const name = first[1] ?? '';
  for (const lines of [
    [first, ['', words], ...others],
    [first.with(1, `${name} (${words})`), ...others],
  ]) {
    const bill = read({ lines, places: [30, 80, 360, 430, 500, 590] });
    expect(bill.lines.map(line => [line.description, line.printed_free])).toEqual(
      LINES.map(([, whole], index) => [whole, index ? 0 : free]),
    );
  }
});

test.each(['Free Goods : 3 Nos', '(Free 3)', 'Sch : 3 Pcs', 'Bonus 3', 'Scheme 10+1 = 3 Nos Free'])(
  'three are free where a line under the name says no more than "%s"',
  words => {
    const [first = [], ...others] = LINES;
    const { lines } = read({ lines: [first, ['', words], ...others], places: [30, 80, 360, 430, 500, 590] });
    expect(lines.map(line => [line.description, line.printed_free])).toEqual(
      LINES.map(([, name], index) => [name, index ? 0 : 3]),
    );
  },
);

test.each(['Bonus 3 Nos', '3 FREE', 'FOC: 3', 'Scheme Qty 3', 'Buy 10 Get 3 Free', 'Sch : 3'])(
  'behind a name, where a product may be called so, "%s" is asked about',
  words => {
    const lines = LINES.with(0, (LINES[0] ?? []).with(1, `Urea 45 KG ${words}`));
    expect(freeOf({ lines, places: [30, 80, 360, 430, 500, 590] }).map(([, , note]) => note)).toEqual([
      'Unclear on the photo: free goods.',
      ...['', '', ''],
    ]);
  },
);

test.each(['Bonus 5', 'Free Size', 'Offer Soap', '10+1 Tank', 'Lead Free 50 G', 'Pipe Sch 40'])(
  'goods that are called "%s" are neither free nor in doubt',
  name => {
    const { lines } = read({ lines: LINES.with(1, (LINES[1] ?? []).with(1, name)) });
    expect(lines.map(line => [line.description, line.printed_free, line.note])).toEqual(
      LINES.map(([, whole], index) => [index === 1 ? name : whole, 0, '']),
    );
  },
);

test('weed that is free of nothing stays a name, as gloves of a free size do, and a scheme of 10+1 is named', () => {
  const names = [
    'Weed Free 50 KG',
    'Urea 45 KG (Scheme 10+1)',
    'Gloves 12 Pcs Free Size',
    'Urea 45 KG (10+1 Nos Free)',
  ];
  const { lines } = read({ lines: names.map((name, index) => (LINES[index] ?? []).with(1, name)), sums: [] });
  expect(lines.map(line => [line.description, line.printed_free, line.note])).toEqual([
    ['Weed Free 50 KG', 0, ''],
    ['Urea 45 KG', 0, expect.stringMatching(/^Scheme 10\+1: compare how many came\./)],
    ['Gloves 12 Pcs Free Size', 0, 'Unclear on the photo: free goods.'],
    ['Urea 45 KG', 0, expect.stringMatching(/^Scheme 10\+1: compare how many came\./)],
  ]);
  const beside = LINES.map(line => line.with(2, '10+1'));
  for (const title of ['Scheme', 'Offer'])
    expect(freeOf({ heading: HEADING.with(2, title), lines: beside })[0]).toEqual([
      12,
      0,
      'Scheme 10+1: compare how many came.',
    ]);
  const halves = LINES.map(line => line.with(2, '9+9'));
  expect(freeOf({ heading: HEADING.with(2, 'GST %'), lines: halves })[0]).toEqual([12, 0, '']);
});

test('three free pieces beside twelve cases are no cases', () => {
  const [first = [], ...others] = LINES.map(line => line.with(3, `${line[3]} CTN`));
  const lines = [first.with(1, 'Urea 45 KG (3 Nos Free)'), ...others];
  expect(freeOf({ lines, places: [30, 80, 330, 410, 500, 590] })[0]).toEqual([
    12,
    0,
    expect.stringMatching(/^Scheme 3 free: compare how many came\./),
  ]);
});

test('free goods under those that are paid for have a plus before them', () => {
  const [first = [], ...others] = LINES;
  expect(freeOf({ lines: [first, ['', '', '', '+2'], ...others] })[0]).toEqual([12, 2, 'Comes with 2 free.']);
});

test.each([
  ['Qty (Free)', '12 (2)'],
  ['Qty (Free)', '12(2)'],
  ['Qty (Free)', '12/2'],
  ['Qty', '12 (2 Free)'],
])('under "%s" "%s" brings two free ones, and "10" none', (title, cell) => {
  const lines = LINES.map((line, index) => line.with(3, index ? `   ${line[3]}` : cell));
  const [first, second] = freeOf({ heading: HEADING.with(3, title), lines });
  expect([first, second]).toEqual([
    [12, 2, 'Comes with 2 free.'],
    [10, 0, ''],
  ]);
});

test.each([
  ['Free goods under scheme', 'Urea Neem Coated 45 KG', '2', 'Unclear on the photo: free goods.'],
  ['Free Items', 'Urea', 'KA4107', 'Unclear on the photo: free goods.'],
  ['Batch Details', 'Urea Neem Coated 45 KG', 'KA4107', ''],
])('goods that "%s" below names again, as "%s" and "%s"', (title, name, code, note) => {
  const sums = [...SUMS, ['', title], ['', name, code, '2']];
  const lines = LINES.map((line, index) => line.with(2, `KA410${7 + index}`));
  const notes = freeOf({ heading: HEADING.with(2, 'Batch'), lines, sums }).map(([, , said]) => said);
  expect(notes).toEqual([note, '', '', '']);
});

test('free pieces beside those that are billed have their own heading', () => {
  const lines = LINES.map(line => line.toSpliced(2, 2, `${Number(line[3]) + 2}`, '2', line[3] ?? ''));
  const heading = ['Sr', 'Description', 'Pcs', 'Free', 'Billed', 'Rate', 'Amount'];
  const bill = freeOf({ heading, lines, places: [30, 80, 320, 378, 408, 490, 590] });
  expect(bill[0]).toEqual([12, 2, 'Comes with 2 free.']);
});

test('a column of free goods that repeats the quantities is another one, but for an offer on one line or two', () => {
  const heading = HEADING.with(2, 'Free');
  const lines = LINES.map(line => line.with(2, line[3] ?? ''));
  const unclear = 'Unclear on the photo: free goods.';
  expect(freeOf({ heading, lines })).toEqual([12, 10, 24, 30].map(quantity => [quantity, 0, unclear]));
  expect(freeOf({ heading, lines: lines.slice(0, 1), sums: [] })).toEqual([
    [12, 12, `Comes with 12 free. ${unclear}`],
  ]);
  // Not all of them do.
  expect(freeOf({ heading, lines: lines.with(3, LINES[3]?.with(2, '') ?? []) })[0]).toEqual([
    12,
    12,
    'Comes with 12 free.',
  ]);
  expect(freeOf({ lines: LINES.map(line => line.with(3, `${line[3]}+${line[3]}`)) })[0]).toEqual([
    12,
    12,
    'Comes with 12 free.',
  ]);
});
