import { expect, test } from 'vitest';
import { LINES, read, SUMS } from '../../testing/typed-bill';

test.each([
  ['No. AC/TS/3933/26', 'AC/TS/3933/26'],
  ['Doc. No. GHS/BOS/2361', 'GHS/BOS/2361'],
  ['Bill C-3745', 'C-3745'],
  ['Invoice No. & Date: KA/118 dt 14.10.2026', 'KA/118'],
  ['Invoice No. / Date : PCS/26/871 / 30-07-2026', 'PCS/26/871'],
  ['Invoice No. : DC No : 5512', ''],
  ['No. 45, Market Yard', ''],
  ['Bill to 45', ''],
])('the cell "%s" tells the number "%s"', (address, number) => {
  expect(read({ address, number: '' }).invoice_number).toBe(number);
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
  ['Bill dated 14.10.2026 Delivery Challan', ''],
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

test.each([
  ['36AAACK1234A1ZJ', 'Total GST', { cgst: 501.28, sgst: 501.28, igst: 0 }],
  ['29AAACK1234A1Z4', 'GST @ 5%', { cgst: 0, sgst: 0, igst: 1002.56 }],
])('a tax without another name, on a bill of %s, is what its state says', (supplier, label, totals) => {
  const sums = SUMS.with(1, ['', '', '', '', label, '1,002.56']).with(2, [
    '',
    '',
    '',
    '',
    'Round Off',
    '0.44',
  ]);
  expect(read({ supplier, sums })).toMatchObject({ charges: [], totals, checks: [] });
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

test('sums on a second page stand beside the rows of its table of taxes, whose heading runs over two lines', () => {
  const [taxable = []] = SUMS.map(cells => cells.slice(-2));
  const secondPage = {
    places: [30, 130, 220, 270, 350, 400, 480, 590],
    heading: ['', 'Taxable', 'CGST', 'CGST', 'SGST', 'SGST'],
    lines: [
      ['HSN/SAC', 'Value', '%', 'Amt', '%', 'Amt'],
      ['31021010', '3,000.00', '2.5', '75.00', '2.5', '75.00', ...taxable],
      ['28332990', '4,205.00', '2.5', '105.13', '2.5', '105.13', 'CGST', '1,336.27'],
      ['38089290', '7,446.00', '9', '670.14', '9', '670.14', 'Round Off', '0.46'],
      ['31010099', '5,400.00', '9', '486.00', '9', '486.00', 'Grand Total', '22,724.00'],
    ],
    sums: [],
  };
  const bill = read({ sums: [['', 'continued...']] }, secondPage);
  expect(bill.lines).toHaveLength(LINES.length);
  expect(bill).toMatchObject({ totals: { taxable: 20051, cgst: 1336.27, net: 22724 }, checks: [] });
});
