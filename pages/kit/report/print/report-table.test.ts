import { expect, test } from 'vitest';
import { reportTable } from './report-table';
import { runAtOnce } from './steps';

test('figures under their lines stay with these, figures over them with what follows', () => {
  const closing = (rows: string) => {
    const table = runAtOnce(
      reportTable(
        {
          title: '',
          footer: '',
          columns: [{ key: 'name', title: '', kind: 'text', fill: true, value: String }],
          rows: [...rows],
          groupLabel: row => (row === '-' ? undefined : String(row)),
          groupWide: row => row === 'H',
        },
        'print',
      ),
    );
    return table.rows.map(row => (row.kind === 'group' && row.closes ? '^' : '.')).join('');
  };
  expect([closing('H--TH-TT'), closing('G--G-'), closing('GGG')]).toEqual(['...^..^^', '.....', '...']);
  // A product's total, with the next product right below it.
  expect(closing('H--T-T')).toBe('...^.^');
});
