import type { BillProblem } from '@zarvo/bill-model/bill-checks';
import {
  type StrayContext,
  strayLines,
  strayLineWarnings,
  straySummary,
} from '@zarvo/bill-model/stray-lines';
import type { StockItem } from '@zarvo/native-contract/books/items/items';
import { useMemo } from 'react';
import type { BillGiven } from './bill';
import type { BillDraftValue } from './bill-draft-value';

interface StrayGiven extends Pick<BillGiven, 'saved' | 'multiKey'> {
  lines: BillDraftValue['lines'];
  allowedCategories: readonly string[];
  masters: ReadonlyMap<string, StockItem>;
  categories: StrayContext['categories'];
  typeName: string;
}

/** Finds the lines with items that the bill's type doesn't sell, such as after it was changed. */
export function useStrayLines(given: StrayGiven) {
  const { saved, multiKey, lines, allowedCategories, masters, categories, typeName } = given;
  const savedProducts = useMemo(() => new Map(saved?.items.map(item => [item.id, item.product_id])), [saved]);
  return useMemo(() => {
    const stray = strayLines(
      lines,
      allowedCategories,
      line => masters.get(line.product_id)?.category ?? line.category_id,
      savedProducts,
    );
    const context = { categories, bills: multiKey || typeName, canChangeType: !saved && !multiKey };
    const [first] = stray;
    const problem: BillProblem | undefined = first && {
      text: straySummary(stray, context),
      at: 'item',
      line: lines[first.number - 1]?.id ?? '',
    };
    return { stray, warnings: strayLineWarnings(stray, context), problems: problem ? [problem] : [] };
  }, [lines, allowedCategories, masters, savedProducts, categories, multiKey, typeName, saved]);
}
