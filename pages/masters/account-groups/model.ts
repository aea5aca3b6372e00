import type { AccountGroup } from '@zarvo/native-contract/books/account-groups/account-groups';
import type { PickOption } from '~/kit/choose/fuzzy-search';
import type { SelectOption } from '~/kit/fields/select';

export const accountGroupTypes: readonly SelectOption[] = [
  { value: '', label: 'Unspecified' },
  { value: 'asset', label: 'Asset' },
  { value: 'liability', label: 'Liability' },
  { value: 'income', label: 'Income' },
  { value: 'expense', label: 'Expense' },
];

export const NEW_GROUP: AccountGroup = { id: '', name: '', classification: '', schedule_number: 0 };

export interface GroupOption extends PickOption {
  group: AccountGroup;
  typeLabel: string;
}

/** The types to choose from. A group whose type isn't one of the five keeps it. */
export function groupTypeOptions(current: string): readonly SelectOption[] {
  const known = accountGroupTypes.some(({ value }) => value === current);
  return known ? accountGroupTypes : [{ value: current, label: current }, ...accountGroupTypes];
}

export function groupOptions(groups: readonly AccountGroup[]): GroupOption[] {
  return groups.map(group => {
    const { id, name, classification, schedule_number } = group;
    const typeLabel =
      accountGroupTypes.find(({ value }) => value === classification)?.label ?? classification;
    return { value: id, label: name, keywords: `${typeLabel} ${schedule_number}`, group, typeLabel };
  });
}
