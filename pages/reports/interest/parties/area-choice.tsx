/*
 * Offers a multi-select of areas that joins the known ones with those already chosen, drops
 * duplicates and sorts them, so a chosen area stays listed even while `known` lacks it.
 */
import { ReportMultiSelect } from '~/kit/filters/report-multi-select';

interface AreaChoiceProps {
  /** The chosen areas; none for all. */
  areas: readonly string[];
  known: readonly string[];
  loading: boolean;
  onChange: (areas: string[]) => void;
}

export function AreaChoice({ areas, known, loading, onChange }: AreaChoiceProps) {
  return (
    <ReportMultiSelect
      dense
      label="Areas"
      allLabel="* All"
      value={areas}
      options={[...new Set([...known, ...areas])].sort().map(area => ({ value: area, label: area }))}
      loading={loading}
      onChange={onChange}
    />
  );
}
