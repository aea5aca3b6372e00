import { useQuery } from '@tanstack/react-query';
import { getExtraOptions } from '@zarvo/native-contract/books/reports/analytics/extra-options';
import { SelectField } from '~/kit/fields/select';
import { booksQuery } from '~/runtime/books/call-books';

/** The companies that an analysis can be about. */
export const useManufacturers = () => useQuery(booksQuery(getExtraOptions));

interface ManufacturerSelectProps {
  id: string;
  /** The query of `useManufacturers`. */
  manufacturers: Pick<ReturnType<typeof useManufacturers>, 'data' | 'isPending'>;
  /** The name of the company. */
  value: string;
  autoFocus: boolean;
  onChange: (company: string) => void;
}

/** Chooses the one company whose goods an analysis is about. */
export function ManufacturerSelect(props: ManufacturerSelectProps) {
  const { id, manufacturers, value, autoFocus, onChange } = props;
  const { data, isPending } = manufacturers;
  const companies = data?.data.manufacturers ?? [];
  return (
    <SelectField
      id={id}
      label="Company"
      fieldWidth="19rem"
      data-autofocus={autoFocus ? '' : undefined}
      required
      value={value}
      options={[
        ...(companies.includes(value)
          ? []
          : [{ value, label: value || (isPending ? 'Loading…' : 'Choose a company') }]),
        ...companies.map(name => ({ value: name, label: name })),
      ]}
      onValueChange={onChange}
    />
  );
}
