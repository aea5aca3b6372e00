import { useQuery } from '@tanstack/react-query';
import { type KeyboardEvent, useMemo } from 'react';
import type { PickOption } from '~/kit/choose/fuzzy-search';
import { Lookup } from '~/kit/choose/lookup';
import { useKeysAhead } from '~/kit/keyboard/keys-ahead';
import { placesQuery } from './places';

interface PlaceLookupProps {
  id?: string;
  value: string;
  onChange: (text: string) => void;
  /** What is written when a listed place is chosen; without this function, the place as it is listed. */
  toText?: (place: string) => string;
  /** The field's name, where no `Field` around it has one. */
  label?: string;
  className?: string;
  disabled?: boolean;
  placeholder?: string;
  onKeyDown?: (event: KeyboardEvent<HTMLInputElement>) => void;
}

const COLUMNS = [
  { key: 'place', title: 'Place', width: 'minmax(0, 1fr)', render: (option: PickOption) => option.label },
];

/**
 * A field for a town or village: typing marks the listed place that is meant, and one that isn't listed is kept as
 * typed.
 */
export function PlaceLookup(props: PlaceLookupProps) {
  const { value, onChange, toText = place => place, label, disabled = false, ...rest } = props;
  const { data: places, isPending } = useQuery({ ...placesQuery, enabled: !disabled });
  const isLoading = isPending && !disabled;
  // Enter needs the list: typed before it, a place and the next field's text would become one.
  useKeysAhead(!isLoading);
  const options = useMemo(() => (places ?? []).map(({ name }) => ({ value: name, label: name })), [places]);
  const listed = value.trim().toUpperCase();
  return (
    <Lookup
      {...rest}
      aria-label={label}
      disabled={disabled}
      options={options}
      columns={COLUMNS}
      panelWidth={340}
      loading={isLoading}
      suggestBest
      value={options.some(option => option.value === listed) ? listed : ''}
      label={value}
      onSelect={place => onChange(toText(place.label))}
      onFreeText={onChange}
      onClear={() => onChange('')}
    />
  );
}
