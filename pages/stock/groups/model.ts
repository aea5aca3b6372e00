/*
 * Turns stock groups into the lines of the list and supplies the texts around it. groupLines
 * narrows by company and technical name, builds the lines, applies the search to them and leaves
 * the sorting to buildVariantView. Searching needs the finished lines, since the matcher reads
 * their texts.
 */
import type { ItemCategory } from '@zarvo/native-contract/books/items/items';
import type { StockGroup } from '@zarvo/native-contract/books/stock-groups/stock-groups';
import { joinActives } from '@zarvo/values/actives';
import { counted } from '@zarvo/values/format';
import { compareCodeOrder } from '@zarvo/values/text-order';
import { rowMatcher } from '~/kit/choose/fuzzy-search';
import type { ColumnTable } from '~/kit/report/list-columns';
import type { ReportLine } from '~/kit/report/report-view';
import { buildVariantView } from '~/kit/report/variant-view';
import { type stockGroupsSearchDefaults, stockGroupsSortKeys } from './route';

type Choices = Pick<typeof stockGroupsSearchDefaults, 'company' | 'technical' | 'q' | 'sort'>;

/**
 * Actives can be searched though they have no column; category and GST rate are not searched.
 */
const matcher = rowMatcher(({ name, text }: ReportLine) => {
  const { code = '', company = '', technical = '', actives = '', hsn = '' } = text;
  return [code, name, company, technical, actives, hsn];
});

/** The groups that the choices leave, sorted. */
export function groupLines(
  groups: readonly StockGroup[],
  categories: readonly ItemCategory[],
  { company, technical, q, sort }: Choices,
  table: ColumnTable<ReportLine>,
): ReportLine[] {
  // Groups carry only the category's id; one that isn't in the list gives an empty name.
  const categoryNames = new Map(categories.map(({ id, name }) => [id, name]));
  // An empty choice lets every group pass. Otherwise the name must be exactly equal, unlike in the
  // search.
  const chosen = groups.filter(
    group =>
      (!company || group.company_name === company) && (!technical || group.technical_name === technical),
  );
  const lines = chosen.map(
    (group): ReportLine => ({
      kind: 'line',
      id: group.id,
      item: '',
      name: group.name,
      text: {
        code: group.sku,
        name: group.name,
        company: group.company_name,
        technical: group.technical_name,
        actives: joinActives(group.ingredients),
        hsn: group.hsn,
        category: categoryNames.get(group.category) ?? '',
      },
      figures: { gst: group.gst_rate, items: group.items },
    }),
  );
  return buildVariantView(lines.filter(matcher(q)), {
    sort,
    sortKeys: stockGroupsSortKeys,
    table,
  }).lines;
}

/** The names to filter by; the chosen one stays among them when no group has it any more. */
export function filterOptions(names: readonly string[], chosen: string) {
  // Drops repeats and empty names, also an empty choice: BIO, an empty name, ACME and BIO with
  // GONE chosen leave three.
  const distinct = new Set([...names, chosen].filter(Boolean));
  const listed = [...distinct].sort(compareCodeOrder).map(name => ({ value: name, label: name }));
  // The empty value is what groupLines takes as no filter.
  return [{ value: '', label: '* All' }, ...listed];
}

/**
 * No packings get a sentence of their own; 1 takes "is", more take "are".
 */
export function deleteDetail(packings: number): string {
  if (!packings) return 'The group has no packings.';
  return `Its ${counted(packings, 'packing')} ${packings === 1 ? 'is' : 'are'} deleted with it. A packing with bills, batches or stock stops the delete; merge it into another item first.`;
}
