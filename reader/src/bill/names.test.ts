import { expect, test } from 'vitest';
import { FIGURES, figuresOf, HEADING, LINES, read } from '../../testing/typed-bill';

// Whole names, wherever their parts and their headings stand.

test('names on lines of their own, over the columns with the figures, are whole', () => {
  const lines = LINES.flatMap(([, name = '', ...figures]) => [
    ['', '', name],
    ['', '', ...figures],
  ]);
  const bill = read({ heading: ['', '', 'HSN', 'Qty', 'Rate', 'Amount'], lines });
  expect(figuresOf(bill)).toEqual(FIGURES);
  expect(bill.lines.map(({ description, hsn }) => [description, hsn])).toEqual(
    LINES.map(([, name, hsn]) => [name, hsn]),
  );
});

test('names that are numbers are whole, whatever stands over them', () => {
  const grades = ['20:20:0:13 50 KG', '00:52:34 1 KG', '12:61:00 25 KG', '13:00:45 1 KG'];
  const lines = LINES.map((line, index) => line.with(1, `NPK ${grades[index]}`));
  const bill = read({ heading: HEADING.with(1, '         Grade'), lines });
  expect(bill.lines.map(({ description }) => description)).toEqual(lines.map(([, name]) => name));
});

test('the name of a lone line is whole, though its heading stands over its end', () => {
  const [first = []] = LINES;
  const name = 'Baldev Pendimethalin 30% EC 5 LTR';
  const [line] = read({
    places: [30, 80, 250, 330, 410, 490, 590],
    heading: HEADING.toSpliced(1, 0, ''),
    lines: [first.with(1, name).toSpliced(2, 0, '')],
    sums: [['', '', '', '', '', 'Total', '3,000.00']],
  }).lines;
  expect(line?.description).toBe(name);
});

test('a number over a name is the code of the goods', () => {
  const [line = []] = LINES;
  const sums = [['', '', '', '', 'Total', '3,000.00']];
  const [goods] = read({ lines: [['', '3000451'], line], sums }).lines;
  expect([goods?.product_code, goods?.description]).toEqual(['3000451', line[1]]);
});

test('the longest name keeps its end, which reaches as far as the HSN codes begin', () => {
  const name = 'Kavach Plus Carbendazim 63% WP 500 GM';
  const lines = Array.from({ length: 20 }, (_, index) => (LINES[index % 4] ?? []).with(0, `${index + 1}`));
  const [, , , , , line] = read({ lines: lines.with(5, (lines[5] ?? []).with(1, name)) }).lines;
  expect([line?.description, line?.hsn]).toEqual([name, '28332990']);
});

test('the last name keeps its second line, which stands as far below it as those of the others', () => {
  const lines = LINES.flatMap(line => [line, ['', 'in new bags']]);
  const names = read({ lines }).lines.map(({ description }) => description);
  expect(names).toEqual(LINES.map(([, name]) => `${name} in new bags`));
});

test('a remark below a long name, with its HSN code, batch and date, is no heading', () => {
  const lines = LINES.flatMap((line, index) => [
    line.with(2, ''),
    ...(index === 1 ? [['', 'in new bags']] : []),
    ['', `HSN ${line[2]} | Batch KA24${index}7 | Exp Sep-28`],
  ]);
  const bill = read({ heading: HEADING.with(2, ''), lines });
  expect(bill.lines.map(line => [line.description, line.hsn, line.batch])).toEqual(
    LINES.map(([, name, hsn], index) => [index === 1 ? `${name} in new bags` : name, hsn, `KA24${index}7`]),
  );
});

test('a material number above the name, under "Description / HSN", is the code of the goods', () => {
  const lines = LINES.flatMap(([number = '', name = '', hsn = '', ...figures], index) => [
    [number, `4155761${index}`, `KA24${index}7`, ...figures],
    ['', name, '05/2027'],
    ['', `HSN: ${hsn}`],
  ]);
  const bill = read({
    heading: ['Item', 'Material', 'Batch', 'Quantity', 'Rate', 'Amount'],
    lines: [['', 'Description / HSN', 'Exp. Date', '', '(INR)', '(INR)'], ...lines],
  });
  expect(bill.lines.map(line => [line.product_code, line.description, line.hsn, line.expiry_date])).toEqual(
    LINES.map(([, name, hsn], index) => [`4155761${index}`, name, hsn, '2027-05']),
  );
});

test('names on a roll may run on below the figures', () => {
  const ends = ['', 'FRIED IN PURE GHEE WITH RED CHILLI', 'SALTED CASHEW AND DRY FRUIT', 'SPECIAL'];
  const lines = LINES.flatMap(([, , , ...figures], index) => [
    [`GOODS ${'ABCD'[index]}`, ...figures],
    ...(ends[index] ? [[ends[index] ?? '']] : []),
  ]);
  const bill = read({
    heading: ['ITEM', 'QTY', 'RATE', 'AMT'],
    places: [30, 160, 220, 290],
    lines,
    sums: [['TOTAL', '', '', '20,051.00']],
  });
  expect(figuresOf(bill)).toEqual(FIGURES);
  expect(bill.lines.map(({ description }) => description)).toEqual(
    ends.map((end, index) => `GOODS ${'ABCD'[index]} ${end}`.trim()),
  );
});
