import type { ReactNode } from 'react';
import type { FoundOptions } from './close-matches';
import { normalizeSearchText, type PickOption } from './fuzzy-search';

export interface LookupColumn<Option extends PickOption = PickOption> {
  readonly key: string;
  readonly title: string;
  /** A grid track such as "9rem" or "minmax(14rem, 1fr)". */
  readonly width: string;
  readonly align?: 'right' | undefined;
  readonly render: (option: Option) => ReactNode;
}

/** How Enter treats a typed name that isn't in the list. */
interface TypedNameRule {
  /** The typed name itself may be kept. */
  readonly freeText: boolean;
  /** Enter takes the best match even where the typed name may be kept. */
  readonly prefersMatch: boolean;
}

/** The place of the option that a typed text means without the user's going there; -1 for none. */
export function naturalRow(found: FoundOptions<PickOption>, text: string, rule: TypedNameRule): number {
  const typed = normalizeSearchText(text);
  if (!typed || !found.close) return -1;
  const [only, second] = rowsNamed(found.options, typed, rule);
  if (only !== undefined && second === undefined) return only;
  return rule.freeText && !rule.prefersMatch ? -1 : 0;
}

function rowsNamed(results: readonly PickOption[], typed: string, { freeText }: TypedNameRule): number[] {
  const equals = (text = '') => normalizeSearchText(text) === typed;
  const rows = [];
  for (const [row, { label, description, keywords }] of results.entries()) {
    if (equals(label) || (!freeText && equals(description))) rows.push(row);
    // Options that are equal to the text stand before all that only hold it, but for those that come last: behind them
    // there is nothing to look for.
    else if (!equals(keywords) && !equals(description)) break;
  }
  return rows;
}

/** The least width in rem at which the columns can be read. */
export function lookupColumnsWidth(columns: readonly Pick<LookupColumn, 'width'>[]): number {
  const widths = columns.map(({ width }, index) => {
    const rem = /^(?:minmax\(\s*)?([\d.]+)rem/.exec(width)?.[1];
    return rem ? Number(rem) : index === 0 ? 10 : 6;
  });
  return widths.reduce((sum, width) => sum + width, 0) + 0.5 * Math.max(0, columns.length - 1) + 1;
}
