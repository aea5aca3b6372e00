import { type ComponentProps, useMemo } from 'react';
import { SearchableSelect } from '~/kit/choose/searchable-select';
import { Field } from '~/kit/fields/field';
import { SelectField } from '~/kit/fields/select';
import { ReportMultiSelect } from '~/kit/filters/report-multi-select';
import type { ScreenKeyBindings } from '~/kit/keyboard/screen-keys';
import type { LegendKey } from '~/kit/legend/legend-items';
import { CategorySelect } from '~/kit/report/category-choice';
import { PeriodFields, type ReportPeriod } from '~/kit/report/report-period';
import { type StockNegative, type StockUnit, stockNegativeOptions, stockUnitOptions } from './stock-choices';
import { useCompanyNames } from './stock-items';

// The choices that several stock reports have in common.

interface NamesSelectProps {
  label: string;
  /** The names to choose from, or what else stands for them in the address. */
  options: readonly (string | { value: string; label: string })[];
  value: readonly string[];
  loading?: boolean;
  autoFocus?: boolean | undefined;
  onChange: (names: string[]) => void;
}

/** Chooses any number of names; no choice stands for all of them. */
export function NamesSelect({ options, autoFocus = false, ...rest }: NamesSelectProps) {
  const named = options.map(option =>
    typeof option === 'string' ? { value: option, label: option } : option,
  );
  return <ReportMultiSelect dense allLabel="* All" options={named} autoFocus={autoFocus} {...rest} />;
}

interface ChoiceProps<Value> {
  id?: string;
  value: Value;
  onChange: (value: Value) => void;
}

interface CategoryPeriodFieldsProps {
  /** What the ids of the fields begin with. */
  prefix: string;
  search: { category: string; at: string };
  patch: ComponentProps<typeof PeriodFields>['patch'];
  period: ReportPeriod;
  categories: ComponentProps<typeof CategorySelect>['categories'];
  /** The report can be about all categories together. */
  all?: boolean;
  onCategory: (category: string) => void;
}

/** The fields that most of these reports begin with: the items of a category, over a period. */
export function CategoryPeriodFields(props: CategoryPeriodFieldsProps) {
  const { prefix, search, patch, period, categories, all = false, onCategory } = props;
  return (
    <>
      <CategorySelect
        id={`${prefix}-category`}
        value={search.category}
        categories={categories}
        all={all}
        autoFocus={!search.at}
        onChange={onCategory}
      />
      <PeriodFields prefix={prefix} period={period} patch={patch} />
    </>
  );
}

interface GroupSelectProps extends ChoiceProps<string> {
  /** The answer of `stockGroupsQuery`. */
  groups: { isPending: boolean; data: readonly { id: string; name: string }[] | undefined };
  autoFocus: boolean;
}

/** Chooses the one stock group that a report is about. */
export function GroupSelect({ id, groups, autoFocus, value, onChange }: GroupSelectProps) {
  const options = useMemo(
    () => (groups.data ?? []).map(group => ({ value: group.id, label: group.name })),
    [groups.data],
  );
  return (
    <div data-autofocus={autoFocus ? '' : undefined}>
      <Field label="Group" htmlFor={id} width="19rem">
        <SearchableSelect
          id={id}
          required
          placeholder={groups.isPending ? 'Loading…' : 'Choose a group'}
          searchPlaceholder="Search groups…"
          loading={groups.isPending}
          value={value}
          options={options}
          onValueChange={onChange}
        />
      </Field>
    </div>
  );
}

interface CompanySelectProps extends ChoiceProps<string> {
  /** The id of the category whose companies are offered. */
  category: string;
}

/** Chooses one item company by its name, or all. */
export function CompanySelect({ id, category, value, onChange }: CompanySelectProps) {
  const names = useCompanyNames(category);
  const offered = value && !names.includes(value) ? [...names, value] : names;
  return (
    <SelectField
      id={id}
      label="Company"
      fieldWidth="15rem"
      value={value}
      options={[{ value: '', label: '* All' }, ...offered.map(name => ({ value: name, label: name }))]}
      onValueChange={onChange}
    />
  );
}

export function StockUnitSelect({ id, value, onChange }: ChoiceProps<StockUnit>) {
  return (
    <SelectField
      id={id}
      label="Qty in"
      fieldWidth="9.5rem"
      value={value}
      options={stockUnitOptions}
      onValueChange={onChange}
    />
  );
}

const RETURNS_OPTIONS = [
  { value: 'own', label: 'Own columns' },
  { value: 'combined', label: 'In inward / outward' },
] as const;

/** Chooses whether returns have columns of their own. */
export function ReturnsSelect({ id, value, onChange }: ChoiceProps<boolean>) {
  return (
    <SelectField
      id={id}
      label="Returns"
      fieldWidth="13rem"
      value={value ? 'own' : 'combined'}
      options={RETURNS_OPTIONS}
      onValueChange={chosen => onChange(chosen === 'own')}
    />
  );
}

export function BelowZeroSelect({ id, value, onChange }: ChoiceProps<StockNegative>) {
  return (
    <SelectField
      id={id}
      label="Below zero"
      fieldWidth="11rem"
      value={value}
      options={stockNegativeOptions}
      onValueChange={onChange}
    />
  );
}

/** The choice that F5 leads to: only what is below zero, and from there the report's usual one again. */
export function belowZeroView(
  { value, onChange }: ChoiceProps<StockNegative>,
  usual: { value: StockNegative; label: string } = { value: 'show', label: 'All items' },
): { keys: ScreenKeyBindings; legend: readonly LegendKey[] } {
  const isOnly = value === 'only';
  return {
    keys: { view: () => onChange(isOnly ? usual.value : 'only') },
    legend: [['view', isOnly ? usual.label : 'Below zero only']],
  };
}
