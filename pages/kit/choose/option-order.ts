/*
 * Sorts options by label and leaves the given array unchanged, by ordering their positions and
 * then looking up the option at each.
 */
import { placeComparison } from '@zarvo/values/text-order';
import type { PickOption } from './fuzzy-search';

/** Options as lists of names show them. */
export function optionsByLabel<Option extends PickOption>(options: readonly Option[]): Option[] {
  const compare = placeComparison(options.map(({ label }) => label));
  return Array.from(options.keys())
    .sort(compare)
    .flatMap(place => options[place] ?? []);
}
