/*
 * Lays out one report with few and with many amount columns, to show when the narrower columns
 * replace the full ones and that their note joins the choices.
 */
import { runAtOnce } from '@zarvo/values/steps';
import { expect, test } from 'vitest';
import type { PrintColumn } from './print-model';
import { layOutReport } from './report-layout';

test('a table too wide for readable type is printed in its narrower form, which says so', () => {
  const amounts = (months: number, text: string) =>
    Array.from({ length: months }, (_, month): PrintColumn => {
      return { key: `m${month}`, title: '', kind: 'figure', value: () => text };
    });
  const printed = (months: number) => {
    const { model, table } = runAtOnce(
      layOutReport(
        {
          title: '',
          footer: '',
          choices: ['By area'],
          columns: amounts(months, '12,34,56,789.00'),
          rows: [1],
          narrower: { note: 'In whole rupees', columns: amounts(months, '12,34,56,789'), totals: [] },
        },
        undefined,
      ),
    );
    const [row] = table.rows;
    return [model.choices, row?.kind === 'line' && row.values[0]];
  };
  expect(printed(3)).toEqual([['By area'], '12,34,56,789.00']);
  // Thirteen full amounts fit only in type below the readable limit, so a second layout is made;
  // its note follows the choices already there.
  expect(printed(13)).toEqual([['By area', 'In whole rupees'], '12,34,56,789']);
});
