/*
 * Offers two text fields, for a company and for a technical name, that suggest names already in
 * use but accept new ones. Each exported field runs its own query and hands the names, the loading
 * state and its columns to one shared lookup. That lookup turns the names into options and reports
 * each choice, typed text or clearing through the caller's callback; the value itself stays with
 * the caller.
 */
import { useQuery } from '@tanstack/react-query';
import type { ListedName, TechnicalName } from '@zarvo/native-contract/books/item-names/item-names';
import { joinActives } from '@zarvo/values/actives';
import { normalizeStockName } from '@zarvo/values/item-name';
import { useMemo } from 'react';
import type { PickOption } from '~/kit/choose/fuzzy-search';
import { Lookup } from '~/kit/choose/lookup';
import type { LookupColumn } from '~/kit/choose/lookup-rows';
import { formatCount } from '~/kit/figures/formats';
import { itemCompaniesQuery, technicalNamesQuery } from '../stock-queries';

// The fields for names that a group draws on. A name that isn't listed is kept as typed, and joins its list when the
// group is saved.

interface ItemNameLookupProps {
  value: string;
  onValueChange: (name: string) => void;
}

interface NameOption extends PickOption {
  groups: number;
}

const companyColumns: readonly LookupColumn<NameOption>[] = [
  { key: 'name', title: 'Company', width: 'minmax(0, 1fr)', render: option => option.label },
];

const technicalNameColumns: readonly LookupColumn<NameOption>[] = [
  { key: 'name', title: 'Technical name', width: 'minmax(0, 1fr)', render: option => option.label },
  {
    key: 'groups',
    title: 'Groups',
    width: '4rem',
    align: 'right',
    // A zero gives false, which React renders as nothing, so a name without groups has an empty
    // cell.
    render: ({ groups }) => groups > 0 && formatCount(groups),
  },
];

export function CompanyLookup(props: ItemNameLookupProps) {
  const { data, isPending } = useQuery(itemCompaniesQuery);
  return <NameLookup {...props} names={data} loading={isPending} columns={companyColumns} panelWidth={340} />;
}

export function TechnicalNameLookup(props: ItemNameLookupProps) {
  const { data, isPending } = useQuery(technicalNamesQuery);
  return (
    <NameLookup {...props} names={data} loading={isPending} columns={technicalNameColumns} panelWidth={460} />
  );
}

interface NameLookupProps extends ItemNameLookupProps {
  names: readonly (ListedName | TechnicalName)[] | undefined;
  loading: boolean;
  columns: readonly LookupColumn<NameOption>[];
  panelWidth: number;
}

function NameLookup({ value, onValueChange, names, ...lookup }: NameLookupProps) {
  // The options are rebuilt when the query's names change, not at each keystroke. Until the names
  // arrive the list is empty.
  const options = useMemo(() => (names ?? []).map(nameOption), [names]);
  // The value is normalized before it is compared, so a differing way of typing still finds the
  // listed name. If none matches, nothing is selected, while the label keeps showing the text as
  // it is.
  const listed = normalizeStockName(value);
  return (
    <Lookup
      {...lookup}
      options={options}
      suggestBest
      maxLength={150}
      value={options.some(option => option.value === listed) ? listed : ''}
      label={value}
      onSelect={option => onValueChange(option.value)}
      onFreeText={text => onValueChange(normalizeStockName(text))}
      onClear={() => onValueChange('')}
    />
  );
}

/**
 * Only entries with ingredients get keywords, from the joined actives.
 */
function nameOption(entry: ListedName | TechnicalName): NameOption {
  const { name, groups } = entry;
  return {
    value: name,
    label: name,
    keywords: 'ingredients' in entry ? joinActives(entry.ingredients) : undefined,
    groups,
  };
}
