import { useEffect, useEffectEvent } from 'react';
import { SelectField } from '../fields/select';
import type { SearchPatch } from './report-search';

interface Category {
  id: string;
  name: string;
}

interface CategorySelectProps {
  id: string;
  value: string;
  categories: readonly Category[];
  /** The report can be about all categories together. */
  all: boolean;
  autoFocus?: boolean;
  onChange: (category: string) => void;
}

export function CategorySelect({ id, value, categories, all, autoFocus, onChange }: CategorySelectProps) {
  const without = all ? [{ value: '', label: '* All' }] : value ? [] : [{ value: '', label: 'Choose…' }];
  return (
    <SelectField
      id={id}
      label="Category"
      fieldWidth="13rem"
      data-autofocus={autoFocus ? '' : undefined}
      required={!all}
      value={value}
      options={[
        ...without,
        ...categories.map(({ id: category, name }) => ({ value: category, label: name })),
      ]}
      onValueChange={onChange}
    />
  );
}

/** Chooses a category for a report that can't be without: the first that fits, else the first. */
export function useDefaultCategory(
  category: string,
  categories: readonly Category[] | undefined,
  patch: SearchPatch<{ category: string }>,
  fits: (category: Category) => boolean = () => false,
): void {
  const choose = useEffectEvent((chosen: Category) => void patch({ category: chosen.id }));
  useEffect(() => {
    if (!categories || categories.some(({ id }) => id === category)) return;
    const usual = categories.find(fits) ?? categories[0];
    if (usual) choose(usual);
  }, [category, categories, fits]);
}

interface CategoriesQuery {
  error: Error | null;
  refetch: () => unknown;
}

/** What a report waits for that needs a category and has none yet, or why it can't get one. */
export function requiredCategoryGate(category: string, { error, refetch }: CategoriesQuery) {
  if (category) return { waiting: false, error: null };
  return error ? { waiting: false, error, retry: () => void refetch() } : { waiting: true, error: null };
}
