import { gstinCheckCharacter } from '@zarvo/values/gstin';
import { expect, test } from 'vitest';
import { compareBill } from '../../testing/compare-bill';
import { drawBill, type PrintedText } from '../../testing/draw-bill';
import { LAYOUTS, type Layout, money, type PrintedColumn, termsOf } from '../../testing/layouts';
import { Random } from '../../testing/random';
import { makeSupplierBill } from '../../testing/supplier-bill';
import { typeset } from '../../testing/typeset';
import { readBill } from './read-bill';

// Text as it comes from a photo that was read to the letter, or with one fault. Whole photos: tests/bill-photos.

const NO_FACTS = { shopGstin: '' };

function printBill(layout: Layout, seed: number, lines?: number) {
  const random = new Random(seed);
  const bill = makeSupplierBill(random, lines ?? random.whole(1, 30), termsOf(layout));
  return { bill, random, ...drawBill(bill, layout) };
}

test.each(LAYOUTS)('every figure is found: $name', layout => {
  for (const seed of [1, 2, 3]) {
    const { bill, texts } = printBill(layout, seed);
    const read = readBill([typeset(texts)], NO_FACTS);
    expect(compareBill(read, bill)).toEqual({ right: bill.lines.length, unnoticed: [] });
    expect(read).toMatchObject({
      supplier_gstin: bill.supplier.gstin,
      supplier_place: bill.supplier.place,
      supplier_phone: bill.supplier.phone,
      buyer_gstin: bill.buyer.gstin,
      invoice_number: bill.number,
      invoice_date: bill.date,
      round_off: bill.roundOff / 100,
      charges: bill.freight ? [{ label: 'Freight', kind: 'ADD', amount: bill.freight / 100 }] : [],
      checks: [],
      retake: [],
    });
    const names = read.lines.map(({ description }) => description.toUpperCase().slice(0, 8));
    expect(names).toEqual(bill.lines.map(({ name }) => name.toUpperCase().slice(0, 8)));
  }
});

test('one misread or overlooked figure is put right, or the bill says that something is wrong', () => {
  const seed = Number(process.env.ZARVO_TEST_SEED ?? 0);
  for (let round = seed; round < seed + 16; round++) {
    const { bill, texts, random } = printBill(LAYOUTS[round % LAYOUTS.length] ?? fail(), round);
    const figures = texts.filter(({ words }) => /\d/.test(words) && /^[\d.,₹ %-]+$/.test(words));
    for (let fault = 0; fault < 3; fault++) {
      const target = random.of(figures);
      const misread = random.chance(0.3) ? '' : misreadDigit(target.words, random);
      const read = readBill([typeset(replaceText(texts, target, misread))], NO_FACTS);
      const { unnoticed } = compareBill(read, bill);
      expect(unnoticed, `bill ${round}: "${target.words}" read as "${misread}"`).toEqual([]);
    }
  }
});

test('a heading that leans over the next column leaves the names whole', () => {
  const { bill, texts } = printBill(LAYOUTS[0] ?? fail(), 5, 6);
  const names = texts.find(({ words }) => words.startsWith('Description'))?.x ?? 0;
  const leaning = texts.map(text => {
    if (text.words === 'Sl') return { ...text, anchor: 'start' as const, x: names + 2 };
    return text.words.startsWith('Description') ? { ...text, x: names + 40 } : text;
  });
  const read = readBill([typeset(leaning)], NO_FACTS);
  expect(read.lines.map(({ description }) => description)).toEqual(
    bill.lines.map(({ name, pack }) => `${name} ${pack}`),
  );
});

/** One more line of text in the table, over the line with this number. */
function insertOver(
  texts: PrintedText[],
  number: string,
  ...cells: (Partial<PrintedText> & { words: string })[]
) {
  const row = texts.find(({ words, x }) => x < 60 && words === number) ?? fail();
  return [
    ...texts.filter(({ y }) => y < row.y),
    ...cells.map(cell => ({ ...row, anchor: 'start' as const, ...cell })),
    ...texts.filter(({ y }) => y >= row.y).map(text => ({ ...text, y: text.y + 1.7 * row.size })),
  ];
}

test('what stands over the goods of one kind belongs to no name', () => {
  const { bill, texts } = printBill(LAYOUTS[0] ?? fail(), 5, 6);
  const printed = insertOver(texts, '3', { words: 'FERTILIZERS' });
  const read = readBill([typeset(printed)], NO_FACTS);
  expect(read.lines.map(({ description }) => description)).toEqual(
    bill.lines.map(({ name, pack }) => `${name} ${pack}`),
  );
});

test.each([
  ['(FREE)', '0.00'],
  ['- Free Goods', ''],
])('free goods on a line of their own, %s at "%s", come with the line above', (word, price) => {
  const { bill, texts } = printBill(LAYOUTS[0] ?? fail(), 5, 6);
  const [, second] = bill.lines;
  if (!second) return fail();
  const name = `${second.name} ${second.pack}`;
  const places = [String(second.quantity), money(second.rate), money(second.taxable)].map(
    words => texts.find(text => text.words === words) ?? fail(),
  );
  const cells = places.map(({ x, anchor }, place) => ({ x, anchor, words: place ? price : '2' }));
  const start = texts.find(({ words }) => words.startsWith(second.name)) ?? fail();
  const printed = insertOver(
    texts,
    '3',
    { x: start.x, words: `${name} ${word}` },
    ...cells.filter(({ words }) => words),
  );
  const { lines, checks } = readBill([typeset(printed)], NO_FACTS);
  expect(lines.map(line => [line.printed_quantity, line.printed_free])).toEqual(
    bill.lines.map(line => [line.quantity, line === second ? 2 : 0]),
  );
  expect([lines[1]?.description, lines[1]?.note, checks]).toEqual([name, 'Comes with 2 free.', []]);
});

test('goods that came beyond those that are billed are free', () => {
  const layout = LAYOUTS.find(({ name }) => /free goods under the names/.test(name)) ?? fail();
  const came: PrintedColumn['print'] = line => String(line.quantity + line.free);
  const columns = layout.columns.map(column =>
    column.title === 'Cases' ? { ...column, title: 'Actual', print: came } : column,
  );
  const { bill, texts } = printBill({ ...layout, columns, under: () => '' }, 5, 6);
  const read = readBill([typeset(texts)], NO_FACTS);
  expect(compareBill(read, bill)).toEqual({ right: 6, unnoticed: [] });
});

test('quantities are found under the heading of their unit', () => {
  const { bill, texts } = printBill(LAYOUTS[1] ?? fail(), 5, 6);
  const printed = texts.map(text => (text.words === 'Quantity' ? { ...text, words: 'UOM' } : text));
  const read = readBill([typeset(printed)], NO_FACTS);
  expect(compareBill(read, bill)).toEqual({ right: 6, unnoticed: [] });
});

test('what is taken off the whole bill counts, whatever total stands above it', () => {
  const { bill, texts } = printBill(LAYOUTS[0] ?? fail(), 5, 6);
  const total = texts.find(({ words }) => words === 'Grand Total') ?? fail();
  const amount = texts.find(({ words, y }) => y === total.y && words === money(bill.net)) ?? fail();
  const below = (line: number, label: string, paise: number) => [
    { ...total, words: label, y: total.y + line * 1.6 * total.size },
    { ...amount, words: money(paise), y: total.y + line * 1.6 * total.size },
  ];
  const printed = [
    ...texts,
    ...below(1, 'Cash Discount', 10_000),
    ...below(2, 'Net Amount', bill.net - 10_000),
  ];
  const read = readBill([typeset(printed)], NO_FACTS);
  expect(read.totals.net).toBe(bill.net / 100 - 100);
  expect(read.charges).toContainEqual(expect.objectContaining({ kind: 'LESS', amount: 100 }));
});

test('an L read as 1 is put right where only a unit or a formulation stands', () => {
  const { bill, texts } = printBill(LAYOUTS[0] ?? fail(), 5, 6);
  const misread = texts.map(text => ({ ...text, words: text.words.replace(/(?<=\b[MS])L\b/g, '1') }));
  expect(misread).not.toEqual(texts);
  const read = readBill([typeset(misread)], NO_FACTS);
  expect(read.lines.map(({ description }) => description)).toEqual(
    bill.lines.map(({ name, pack }) => `${name} ${pack}`),
  );
});

test('lines on two photos that overlap are read once', () => {
  const { bill, texts } = printBill(LAYOUTS[0] ?? fail(), 5, 20);
  const rowAt = (line: number) => texts.find(({ words, x }) => x < 60 && words === String(line + 1))?.y ?? 0;
  const upper = texts.filter(({ y }) => y < rowAt(13));
  const lower = texts.filter(({ y }) => y >= rowAt(10));
  const read = readBill([typeset(upper), typeset(lower)], NO_FACTS);
  expect(compareBill(read, bill)).toEqual({ right: 20, unnoticed: [] });
});

test.each(LAYOUTS)('totals on a photo of their own count, and count once: $name', layout => {
  for (const seed of [1, 2, 3]) {
    const { bill, texts } = printBill(layout, seed, 8);
    const name = new RegExp(`^${bill.lines.at(-1)?.name.slice(0, 5)}`, 'i');
    const lastLine = texts.findLastIndex(({ words }) => name.test(words));
    const isSum = ({ words }: PrintedText) => /^(Freight|[CI]GST|Taxable Value|Total)$/.test(words);
    const sums = texts.slice(lastLine).find(isSum)?.y ?? fail();
    const whole = readBill([typeset(texts)], NO_FACTS);
    const upper = texts.filter(({ y }) => y < sums);
    const lower = texts.filter(({ y }) => y >= sums);
    expect(readBill([typeset(upper), typeset(lower)], NO_FACTS)).toEqual(whole);
    expect(readBill([typeset(texts), typeset(lower)], NO_FACTS)).toEqual(whole);
  }
});

test('a table of taxes close under the last line leaves that line to the bill', () => {
  const { bill, texts } = printBill(LAYOUTS[0] ?? fail(), 5, 6);
  const last = texts.find(({ words, x }) => x < 60 && words === '6') ?? fail();
  const print = (line: number, ...cells: string[]): PrintedText[] =>
    cells.map((words, place) => ({
      ...{ x: 40 + 110 * place, y: last.y + line * last.size },
      ...{ words, anchor: 'start', size: last.size },
    }));
  const printed = [
    ...texts.filter(({ y }) => y <= last.y),
    ...print(0.8, '1 KG'),
    ...print(1.6, '117'),
    ...print(2.4, 'TOTAL'),
    ...print(4, 'GST%', 'Taxable', 'IGST'),
  ];
  expect(readBill([typeset(printed)], NO_FACTS).lines).toHaveLength(bill.lines.length);
});

test('sums beside the table of taxes are all read', () => {
  const { bill, texts } = printBill(LAYOUTS[0] ?? fail(), 5, 6);
  const sum = texts.findLast(({ words }) => words === 'Taxable Value') ?? fail();
  const print = (y: number, ...cells: string[]): PrintedText[] =>
    cells.map((words, index) => ({ x: 40 + 110 * index, y, words, anchor: 'start', size: sum.size }));
  const table = [
    ...print(sum.y, 'HSN', 'GST %', 'Taxable', 'IGST'),
    ...print(sum.y + 0.8 * sum.size, '38089199', '18', '1,000.00', '180.00'),
  ];
  const { totals, charges, checks } = readBill([typeset([...texts, ...table])], NO_FACTS);
  expect({ totals, charges, checks }).toMatchObject({
    totals: { taxable: bill.taxable / 100, net: bill.net / 100 },
    charges: bill.freight ? [{ amount: bill.freight / 100 }] : [],
    checks: [],
  });
  expect(totals.cgst + totals.sgst + totals.igst).toBeCloseTo(bill.tax / 100);
});

test.each([
  ['Fteight', 'Freight'],
  ['Mandi fee', 'Mandi fee'],
])('a charge printed as "%s" is found, since the total has it', (printed, label) => {
  const bills = [1, 2, 3, 4, 5].map(seed => printBill(LAYOUTS[1] ?? fail(), seed));
  const { bill, texts } = bills.find(({ bill: { freight } }) => freight > 0) ?? fail();
  const changed = texts.map(text => (text.words === 'Freight' ? { ...text, words: printed } : text));
  const read = readBill([typeset(changed)], NO_FACTS);
  expect(read).toMatchObject({ charges: [{ label, kind: 'ADD', amount: bill.freight / 100 }], checks: [] });
});

test.each([
  ['', 0],
  [', whatever discount is summed up below them', 1],
])('retail prices have their GST inside%s', (_, discounts) => {
  const random = new Random(8);
  const billed = makeSupplierBill(random, 7, { discounts: false });
  const tax = 2 * Math.round(billed.taxable * 0.04);
  const bill = {
    ...billed,
    isIgst: false,
    tax,
    taxable: billed.taxable - tax,
    net: billed.taxable + billed.freight,
    roundOff: 0,
  };
  const { texts } = drawBill(bill, LAYOUTS.find(({ name }) => name === 'till roll') ?? fail());
  const cgst = texts.findIndex(({ words }) => words === 'CGST');
  const discount = texts.slice(cgst, cgst + 2 * discounts).map(text => {
    return { ...text, y: text.y - 0.8 * text.size, words: text.words === 'CGST' ? 'Discount' : '-35.00' };
  });
  const read = readBill([typeset([...texts, ...discount])], NO_FACTS);
  expect(read.charges).toHaveLength(billed.freight ? 1 : 0);
  expect(read.lines.map(line => [line.rate_includes_tax, line.rate, line.taxable])).toEqual(
    bill.lines.map(({ rate }) => [true, rate / 100, 0]),
  );
  expect(read.totals).toMatchObject({ taxable: bill.taxable / 100, cgst: tax / 200, net: bill.net / 100 });
});

test('a bill’s number is in capitals, and its date found, however their letters were read', () => {
  const { bill, texts } = printBill(LAYOUTS[0] ?? fail(), 5, 6);
  const printed = texts.map(text => {
    const number = text.words.replace(bill.number, 'GCs-2561');
    return { ...text, words: number.replace(/^Date:/, 'D ated:') };
  });
  const read = readBill([typeset(printed)], NO_FACTS);
  expect(read).toMatchObject({ invoice_number: 'GCS-2561', invoice_date: bill.date });
});

test.each([
  ['of the same firm in the next state', (gstin: string) => `37${gstin.slice(2, -1)}`, true],
  [
    'with one sign that is printed wrongly',
    (gstin: string) => `${gstin.slice(0, 8)}9${gstin.slice(9)}`,
    false,
  ],
])('a GSTIN %s stays as it is printed', (_, change, isWhole) => {
  const { bill, texts } = printBill(LAYOUTS[0] ?? fail(), 5, 6);
  const changed = change(bill.buyer.gstin);
  const gstin = isWhole ? changed + gstinCheckCharacter(changed) : changed;
  expect(gstin).not.toBe(bill.buyer.gstin);
  const printed = texts.map(text => ({ ...text, words: text.words.replace(bill.buyer.gstin, gstin) }));
  const read = readBill([typeset(printed)], { shopGstin: bill.buyer.gstin });
  expect(read).toMatchObject({ supplier_gstin: bill.supplier.gstin, buyer_gstin: gstin });
});

test('amounts that were all misread follow from quantities and rates, as long as the sums prove it', () => {
  const { bill, texts } = printBill(LAYOUTS[0] ?? fail(), 5, 6);
  const misread = new Map(bill.lines.map(({ taxable }) => [money(taxable), '5.00']));
  const read = () =>
    readBill(
      [typeset(texts.map(text => ({ ...text, words: misread.get(text.words) ?? text.words })))],
      NO_FACTS,
    );
  expect(compareBill(read(), bill)).toEqual({ right: 6, unnoticed: [] });

  for (const sum of [bill.taxable, bill.net]) misread.set(money(sum), '9,99,999.00');
  const { lines, retake } = read();
  expect(lines[0]?.note).toContain("doesn't add up");
  expect(lines.map(line => [line.printed_quantity, line.printed_rate])).toEqual(
    bill.lines.map(({ quantity, rate }) => [quantity, rate / 100]),
  );
  expect(retake).toMatchObject([{ photo: 1, problem: expect.stringContaining('none of its lines adds up') }]);
});

test('what the QR code says is certain, and what no photo shows is asked for', () => {
  const { bill, texts } = printBill(LAYOUTS[0] ?? fail(), 6);
  const qr = { ...QR, number: 'INV/7', total: bill.net / 100 };
  const read = readBill([typeset(texts)], { shopGstin: bill.buyer.gstin, qr });
  expect(read).toMatchObject({ invoice_number: 'INV/7', invoice_date: bill.date, totals: { net: qr.total } });

  const header = texts.slice(0, 9);
  expect(readBill([typeset(header)], NO_FACTS).retake).toMatchObject([
    { photo: 0, part: expect.stringContaining('lines') },
  ]);
  expect(readBill([typeset(header.slice(0, 2))], NO_FACTS).retake).toMatchObject([{ photo: 1 }]);
});

const QR = {
  seller_gstin: '',
  buyer_gstin: '',
  number: '',
  date: '',
  total: 0,
  items: 0,
  main_hsn: '',
  irn: '',
};

function misreadDigit(words: string, random: Random): string {
  const place = random.of([...words].flatMap((character, index) => (/\d/.test(character) ? [index] : [])));
  const digit = random.chance(0.2) ? '' : String((Number(words[place]) + random.whole(1, 9)) % 10);
  return words.slice(0, place) + digit + words.slice(place + 1);
}

function replaceText(texts: PrintedText[], target: PrintedText, words: string): PrintedText[] {
  return texts.flatMap(text => (text !== target ? [text] : words ? [{ ...text, words }] : []));
}

function fail(): never {
  throw new Error('The sample bills have changed.');
}
