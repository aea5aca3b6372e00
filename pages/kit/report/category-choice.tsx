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
  /** The report can be about all categories together, or about those of a kind, which the text names. */
  all: boolean | string;
  autoFocus?: boolean;
  onChange: (category: string) => void;
}

export function CategorySelect({ id, value, categories, all, autoFocus, onChange }: CategorySelectProps) {
  const ofAll = typeof all === 'string' ? all : '* All';
  const without = all ? [{ value: '', label: ofAll }] : value ? [] : [{ value: '', label: 'Choose…' }];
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

/**
 * The category of a report that can't be without: the chosen one, else the first that fits, else the first. The address
 * is told of it, for which the report doesn't wait.
 */
export function useDefaultCategory(
  chosen: string,
  categories: readonly Category[] | undefined,
  patch: SearchPatch<{ category: string }>,
  fits: (category: Category) => boolean = () => false,
): string {
  const isThere = !categories || categories.some(({ id }) => id === chosen);
  const category = isThere ? chosen : ((categories.find(fits) ?? categories[0])?.id ?? '');
  const write = useEffectEvent(() => void patch({ category }));
  const isWritten = category === chosen;
  useEffect(() => {
    if (!isWritten && category) write();
  }, [isWritten, category]);
  return category;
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
