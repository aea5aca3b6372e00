import type { GroupAnalysisRow } from '@zarvo/native-contract/books/reports/stock/group-analysis';
import { nameWithoutPlace } from '@zarvo/values/ledger-name';
import { partyKey } from '@zarvo/values/party-key';
import { roundSixDecimals } from '@zarvo/values/rounding';
import { compareText } from '@zarvo/values/text-order';
import { filledBy } from '~/kit/report/filled';
import { type ColumnTable, figureKeysOf } from '~/kit/report/list-columns';
import { type ReportLine, type ReportModelResult, reportLineMatcher } from '~/kit/report/report-view';
import { buildVariantView } from '~/kit/report/variant-view';
import { byNameAndId } from '../stock-fallback-order';
import { type ProductGroupKind, type ProductGroupSearch, productGroupSortKeys } from './route';

export interface ProductGroupLine extends ReportLine {
  /** The key of the party in the lines of bills, where buyers without an account are known by their name alone. */
  partyKey: string;
}

export interface ProductGroupView extends ReportModelResult<ProductGroupLine> {
  packs: number;
  /** The packings that add nothing in litres or kilograms, because nobody says how much they hold. */
  missingSize: string[];
  /** The ids of the items behind the lines. */
  products: string[];
}

type GroupChoices = Pick<ProductGroupSearch, 'area' | 'unit' | 'sort' | 'q'>;

interface Party {
  line: ProductGroupLine;
  text: { phone: string };
  figures: Record<string, number>;
}

/**
 * The keys of the figures in the order of their columns: `q:` and `r:` with a packing's name, `returns` and `total`.
 */
export function packFigures(
  kind: ProductGroupKind,
  rows: readonly GroupAnalysisRow[],
  { area, unit }: Pick<GroupChoices, 'area' | 'unit'>,
): string[] {
  const packs = packsBySize(rows.filter(row => isOfArea(row, area)));
  return hasReturnsByPack(kind, unit)
    ? [...packs.flatMap(pack => [`q:${pack}`, `r:${pack}`]), 'total']
    : [...packs.map(pack => `q:${pack}`), 'returns', 'total'];
}

function hasReturnsByPack(kind: ProductGroupKind, unit: ProductGroupSearch['unit']): boolean {
  return kind === 'sales' && unit === 'units';
}

function isOfArea(row: GroupAnalysisRow, areas: readonly string[]): boolean {
  return !areas.length || areas.includes(areaOf(row));
}

/** One line for each party, with a column for each packing of the product. */
export function buildProductGroupView(
  kind: ProductGroupKind,
  rows: readonly GroupAnalysisRow[],
  { area, unit, sort, q }: GroupChoices,
  table: ColumnTable<ProductGroupLine>,
): ProductGroupView {
  const chosen = rows.filter(row => isOfArea(row, area));
  const hasReturnColumns = hasReturnsByPack(kind, unit);
  const parties = new Map<string, Party>();
  for (const row of chosen) {
    const isWeight = unit === 'kg';
    const moved = isWeight ? row.current_pack_quantity : row.quantity;
    const returned = isWeight ? row.return_current_pack_quantity : row.return_quantity;
    const { figures } = partyOf(parties, row);
    const add = (key: string, quantity: number) => {
      figures[key] = roundSixDecimals((figures[key] ?? 0) + quantity);
    };
    add(`q:${packOf(row)}`, moved);
    add(hasReturnColumns ? `r:${packOf(row)}` : 'returns', returned);
    add('total', moved - returned);
  }
  const isFound = reportLineMatcher(q);
  const lines = [...parties.values()]
    .filter(({ figures }) => Object.values(figures).some(Boolean))
    .map(({ line, figures }) => ({ ...line, figures }));
  const found = lines.filter(isFound);
  const view = buildVariantView(found, {
    sort,
    sortKeys: [...productGroupSortKeys, ...figureKeysOf(table)],
    table,
    fallback: byNameAndId,
    group: { of: line => line.text.area ?? '', label: (_, first) => first.text.place || '* General' },
  });
  const products = [...new Set(chosen.map(row => row.product_id))];
  const phone = filledBy(lines, found, ({ text }) => Boolean(text.phone));
  const missingSize = unit === 'kg' ? [...new Set(chosen.filter(hasNoSize).map(packName))] : [];
  return { ...view, packs: new Set(chosen.map(packOf)).size, missingSize, products, filled: { phone } };
}

/**
 * The areas to choose from: every one of the answer, whichever are chosen. They stand in capitals, as accounts have
 * them and counter bills may not.
 */
export function productGroupAreaOptions(rows: readonly GroupAnalysisRow[]) {
  const areas = new Set(rows.map(areaOf).filter(Boolean));
  return [...areas].sort(compareText).map(area => ({ value: area, label: area }));
}

/** The title of a packing's column: Q1LTR for what was sold of it, R1LTR for what came back. */
export function packColumnTitle(key: string): string {
  return (key.startsWith('r:') ? 'R' : 'Q') + key.slice(2).replace(/\s+/g, '');
}

function areaOf({ place }: GroupAnalysisRow): string {
  return place.trim().toUpperCase();
}

function packOf({ packing, product }: GroupAnalysisRow): string {
  return packing.trim().toUpperCase() || product.trim();
}

function packName({ product, packing }: GroupAnalysisRow): string {
  return `${product.trim()} ${packing.trim()}`.trim();
}

function hasNoSize(row: GroupAnalysisRow): boolean {
  const hasMoved = row.quantity !== 0 || row.return_quantity !== 0;
  return hasMoved && !row.current_pack_quantity && !row.return_current_pack_quantity;
}

/** The packings, the smallest first. A packing's size is what its first row with goods tells. */
function packsBySize(rows: readonly GroupAnalysisRow[]): string[] {
  const sizes = new Map<string, number>();
  for (const row of rows) {
    const pack = packOf(row);
    const size =
      (row.quantity && row.current_pack_quantity / row.quantity) ||
      (row.return_quantity && row.return_current_pack_quantity / row.return_quantity);
    sizes.set(pack, sizes.get(pack) || size);
  }
  return [...sizes]
    .sort(([a, small], [b, large]) => small - large || compareText(a, b))
    .map(([pack]) => pack);
}

function partyOf(parties: Map<string, Party>, row: GroupAnalysisRow): Party {
  const key = partyKey(row.party_id, row.party);
  const area = areaOf(row);
  const id = row.party_id || `${key}:${area}`;
  const phone = row.phone.trim();
  const known = parties.get(id);
  if (known) {
    // The first phone that a bill names is taken: not every counter bill has it.
    known.text.phone ||= phone;
    return known;
  }
  const text = { place: area, area, phone };
  const line: ProductGroupLine = {
    kind: 'line',
    id,
    partyKey: key,
    item: '',
    name: nameWithoutPlace(row.party_display_name.trim() || row.party.trim(), area),
    text,
    figures: {},
  };
  const party = { line, text, figures: {} };
  parties.set(id, party);
  return party;
}
