/*
 * Follows the printed text of a report on its way into a spreadsheet and pins what each stage
 * yields. Single texts become typed cells, a print model becomes an export model, and one or more
 * export models become the rows, widths and frozen head of a sheet. The small ledger below is
 * shared by the layout tests, which copy it with changes and leave the original as it is. File
 * names, sheet names and plain records are checked apart from it.
 */
import { runAtOnce } from '@zarvo/values/steps';
import { expect, test } from 'vitest';
import type { ReportPrintModel } from '../print/print-model';
import { figureCell, textCell } from './cells';
import { toExportModel } from './export-model';
import { exportFileName } from './export-reports';
import { recordSheet } from './record-sheet';
import { reportSheet, sheetName } from './report-sheet';

/**
 * The sections are for positive, negative and zero values. None writes a minus, so -2500 shows as
 * "2,500.00 Cr", and zero has no side.
 */
const DR_CR = '#,##0.00 "Dr";#,##0.00 "Cr";#,##0.00';

// The sign may come from brackets, from "Cr", or from a minus, also the typographic one. A
// percentage keeps its number, 18 and not 0.18, because the quoted sign in the format is plain
// text and doesn't multiply by a hundred.
test.each([
  ['(1,234.50)', -1234.5, '#,##0.00;-#,##0.00'],
  ['2,500.00 Cr', -2500, DR_CR],
  ['12,34,567.00 Dr', 1234567, DR_CR],
  ['0.00 Cr', 0, DR_CR],
  ['18%', 18, '#,##0"%"'],
  ['−5', -5, '#,##0;-#,##0'],
  ['+1', 1, '+#,##0;-#,##0'],
  ['+43.0%', 43, '+#,##0.0"%"'],
  ['₹ 1,200', 1200, '#,##0;-#,##0'],
])('the figure %s is the number %d', (text, value, format) => {
  expect(figureCell(text)).toEqual({ value, type: Number, format });
});

test('what is no figure stays text, and what is no day of the calendar too', () => {
  expect(figureCell('12 kg')).toEqual({ value: '12 kg', type: String, align: 'right' });
  expect([figureCell(' '), textCell('')]).toEqual([null, null]);
  // The day comes first, and months count from 0, so 3 is April. The date is built in UTC, so that
  // no time zone moves it to the day before.
  expect(textCell('01/04/2024')).toMatchObject({
    value: new Date(Date.UTC(2024, 3, 1)),
    format: 'dd-mm-yyyy',
  });
  // Date would roll this over to 2 March without complaint, so the parts have to be checked
  // against the calendar.
  expect(textCell('31-02-2024')).toEqual({ value: '31-02-2024', type: String });
  expect(textCell('01-13-2024')).toEqual({ value: '01-13-2024', type: String });
});

interface Row {
  group?: string;
  name: string;
  amount: string;
}

/**
 * The note is empty in each row and its column is missing from the sheet, while the bill's column,
 * marked for export only, is there.
 */
const ledger: ReportPrintModel<Row> = {
  title: 'LEDGER',
  footer: 'Ledger: all/some',
  lines: [{ label: 'As On : 30-06-2024', value: <b>Marked {'only'}</b> }],
  columns: [
    { key: 'number', title: 'No', kind: 'code', value: row => row.name && '1' },
    {
      key: 'name',
      title: 'Name',
      kind: 'text',
      fill: true,
      value: row => row.name,
      detail: row => `of ${row.name}`,
    },
    { key: 'note', title: 'Note', kind: 'text', value: () => '' },
    { key: 'bill', title: 'Bill', kind: 'code', exportOnly: true, value: () => 'B1' },
    { key: 'amount', title: 'Amount', kind: 'figure', value: row => row.amount },
  ],
  rows: [
    { group: 'Cash', name: '', amount: '5.00 Dr' },
    { name: 'Ravi', amount: '5.00 Dr' },
  ],
  // Only the first row has a group. Its label goes into the name's column, and the amount stays
  // beside it.
  groupLabel: row => row.group,
  totals: [{ label: 'Total', values: { number: '1 party', bill: '1 bill', amount: '5.00 Dr' } }],
};

test('reports stand below each other, with figures beside the labels of groups, and texts too after those of totals', () => {
  const model = runAtOnce(toExportModel(ledger, undefined));
  const sheet = reportSheet([model, model]);
  const values = sheet.rows.map(row =>
    row.map(cell => (cell && typeof cell === 'object' && 'value' in cell ? cell.value : null)),
  );
  // The group's row leaves out "B1", though the column answers it for every row. In the totals "1
  // party" would stand before the label and is dropped, while "1 bill" comes after it and stays.
  const report = [
    ['LEDGER'],
    ['As On : 30-06-2024', null, null, 'Marked only'],
    ['No', 'Name', 'Bill', 'Amount'],
    [null, 'Cash', null, 5],
    ['1', 'Ravi\nof Ravi', 'B1', 5],
    [null, 'Total', '1 bill', 5],
  ];
  expect(values).toEqual([...report, [], ...report]);
  // The name comes from the footer, without the colon and slash that a sheet's name can't hold.
  // The three frozen rows are the title, the line below it and the column heads.
  expect(sheet).toMatchObject({ name: 'Ledger all some', frozenRows: 3, widths: [9, 7, 8, 9] });
  // Printed pages begin with the heading, where it is that of all lines.
  expect([sheet, reportSheet([model])].map(({ repeatedRows }) => repeatedRows)).toEqual([0, 3]);
});

test('headings that are longer than their table is wide go on in further lines', () => {
  const model = runAtOnce(toExportModel(ledger, undefined));
  const company = 'Sri Lakshmi Fertilizers & Pesticides, Narasaraopet';
  const lines = [{ label: 'A/c Name : Nallamothu Suresh', value: 'As On : 30-06-2024' }];
  // The four columns are 33 wide together. The company's 50 characters wrap within one merged
  // cell, whereas label and value, 28 and 18 long, part into two rows.
  const { rows } = reportSheet([{ ...model, company, address: 'Main Road, Tenali', lines }]);
  const wide = { type: String, columnSpan: 4 };
  expect(rows[0]).toMatchObject([{ ...wide, value: company, wrap: true, height: 36 }]);
  expect([rows[1], rows[3], rows[4]]).toEqual([
    [{ ...wide, value: 'Main Road, Tenali' }],
    [{ ...wide, value: lines[0]?.label }],
    [{ ...wide, value: lines[0]?.value }],
  ]);
});

test('long names and narrations are seen whole in their cells', () => {
  const name = 'Chakra Imidacloprid 17.8% SL Confidence Super Gold Formulation 5LTR';
  const columns = ledger.columns.map(column => {
    return column.key === 'name' ? { ...column, detail: () => '' } : column;
  });
  const rows = [{ name, amount: '5.00' }];
  const long = runAtOnce(toExportModel({ ...ledger, columns, rows }, undefined));
  // The last row is the total, so the record is the one before it. An empty detail adds no line:
  // the name alone takes two, at 15 each.
  expect(reportSheet([long]).rows.at(-2)?.[1]).toEqual({ value: name, type: String, wrap: true, height: 30 });

  const paid = { name: 'Ravi', amount: '5.00' };
  const narrated = runAtOnce(toExportModel({ ...ledger, rows: [paid, { ...paid, name }] }, undefined));
  // Name and detail are counted apart: one line each makes 30, two lines each make 60.
  expect(
    reportSheet([narrated])
      .rows.slice(-3, -1)
      .map(([, cell]) => cell),
  ).toMatchObject([
    { value: 'Ravi\nof Ravi', height: 30 },
    { value: `${name}\nof ${name}`, height: 60 },
  ]);
});

test('a file is named after its report and period', () => {
  const lines = [{ label: 'Date Range : 01-04-2024  To : 30-06-2024', value: '' }];
  const named = { about: '', title: '', lines };
  // Dates are turned round to year, month, day, so that files sort by period.
  expect(exportFileName({ ...named, name: 'Ledger' })).toBe('Ledger 2024-04-01 to 2024-06-30.xlsx');
  expect(exportFileName({ ...named, name: 'Ledger', about: 'Ravi', lines: [] })).toBe('Ledger Ravi.xlsx');
  const day = [{ label: 'As On : 01-04-2024', value: '01-04-2024' }];
  // The same day in label and value is named once.
  expect(exportFileName({ ...named, name: 'Stock: "all"', lines: day })).toBe('Stock all 2024-04-01.xlsx');
  // Nothing usable is left of this name, so a general one takes its place.
  expect(exportFileName({ ...named, name: '//', lines: [] })).toBe('Report.xlsx');
  // Spreadsheet programs refuse sheet names above 31 characters.
  expect(sheetName(`[${'x'.repeat(40)}]`)).toHaveLength(31);
});

test('plain records stand under their keys', () => {
  const sheet = recordSheet(
    'e-invoices',
    ['no', 'value'],
    [
      { no: 'A1', value: 12.5 },
      { no: '', value: Number.NaN },
    ],
  );
  // The first row holds the keys. Empty text and NaN become empty cells, which still hold their
  // column's place.
  expect(sheet.rows.slice(1)).toEqual([
    [
      { value: 'A1', type: String },
      { value: 12.5, type: Number },
    ],
    [null, null],
  ]);
});
