import type { GroupAnalysisRow } from '@zarvo/native-contract/books/reports/stock/group-analysis';
import { expect, test } from 'vitest';
import { isGroupRow } from '~/kit/report/report-view';
import { productGroupColumns } from './columns';
import { buildProductGroupView, packColumnTitle, packFigures } from './model';
import { type ProductGroupKind, parseProductGroupSearch } from './route';

const row = (party: string, place: string, packing: string, sold: number, returned = 0): GroupAnalysisRow => {
  const size = packing === '1 LTR' ? 1 : 0.5;
  return {
    party_id: party === 'Counter' ? '' : party,
    party,
    party_display_name: `${party}, ${place}`,
    place,
    phone: '',
    product_id: packing,
    product: 'Neem',
    packing,
    quantity: sold,
    return_quantity: returned,
    current_pack_quantity: sold * size,
    return_current_pack_quantity: returned * size,
  };
};
const ROWS = [
  row('Ravi', 'Guntur', '1 LTR', 4, 1),
  { ...row('Ravi', 'Guntur', '500ml', 3), phone: '9848012345' },
  row('Even', 'GUNTUR', '1 LTR', 2, 2),
  row('Counter', '', '500ml', 1),
  row('Nothing', 'Ongole', '500ml', 0),
];
const choicesOf = (search: object, kind: ProductGroupKind) => parseProductGroupSearch(kind, { ...search });
function build(search: object, rows = ROWS) {
  const choices = choicesOf(search, 'sales');
  const table = productGroupColumns(packFigures('sales', rows, choices), '', { ...choices, hasPhones: true });
  return buildProductGroupView('sales', rows, choices, table);
}

test('each packing has columns of its own, the smallest first', () => {
  const titles = (search: object, kind: ProductGroupKind = 'sales') =>
    packFigures(kind, ROWS, choicesOf(search, kind))
      .map(key => (key.includes(':') ? packColumnTitle(key) : key))
      .join(' ');
  expect(titles({})).toBe('Q500ML R500ML Q1LTR R1LTR total');
  expect(titles({ unit: 'kg' })).toBe('Q500ML Q1LTR returns total');
  expect(titles({ unit: 'units' }, 'purchases')).toBe('Q500ML Q1LTR returns total');
  expect(parseProductGroupSearch('sales', { sort: '-q:1 LTR,x:1' }).sort).toBe('-q:1 LTR');
});

test('packings that nobody gives a size are told where litres leave them out', () => {
  const sprayer = { ...row('Ravi', 'Guntur', '1 NOS', 3), product: 'Sprayer', current_pack_quantity: 0 };
  const { lines, missingSize } = build({ unit: 'kg' }, [sprayer]);
  expect([lines, missingSize]).toEqual([[], ['Sprayer 1 NOS']]);
  expect(build({}, [sprayer]).missingSize).toEqual([]);
});

test('parties stand under their areas, those without one last, whoever gave all back too', () => {
  const shown = (search: object) =>
    build(search).rows.map(line =>
      isGroupRow(line) ? `${line.label}:` : `${line.name} ${line.figures.total}`,
    );
  expect(shown({})).toEqual(['GUNTUR:', 'Even 0', 'Ravi 6', '* General:', 'Counter, 1']);
  expect(shown({ unit: 'kg', area: ['GUNTUR'] })).toEqual(['GUNTUR:', 'Even 0', 'Ravi 4.5']);
  expect(build({}).lines.map(({ text }) => text.phone)).toEqual(['', '9848012345', '']);
});

test('buyers without an account are told apart by their places', () => {
  const rows = ['Guntur', 'Ongole', 'GUNTUR'].map((place, sold) => row('Counter', place, '1 LTR', sold + 1));
  const { lines } = build({}, rows);
  expect(lines.map(({ partyKey, text, figures }) => [partyKey, text.area, figures.total])).toEqual([
    ['name:COUNTER', 'GUNTUR', 4],
    ['name:COUNTER', 'ONGOLE', 2],
  ]);
});
