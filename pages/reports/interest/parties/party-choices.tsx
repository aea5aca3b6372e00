/*
 * Shows a choice of party type and one of areas for the lists of parties. No choice is held here:
 * both fields read from `search`, and each change goes out through `patch` with its own key alone.
 */
import { SelectField } from '~/kit/fields/select';
import { ReportMultiSelect } from '~/kit/filters/report-multi-select';
import type { SearchPatch } from '~/kit/report/report-search';
import { type InterestPartySearch, interestPartyTypeOptions } from './party-search';

interface PartyChoicesProps {
  typeLabel: string;
  search: InterestPartySearch;
  patch: SearchPatch<InterestPartySearch>;
  /** The areas that parties have, to choose from. */
  places: readonly string[];
  /**
   * Concerns the areas only; the party types are a fixed list.
   */
  loading?: boolean;
}

/** The fields that choose which parties a list is about. */
export function PartyChoices({ typeLabel, search, patch, places, loading = false }: PartyChoicesProps) {
  // The chosen areas are merged into the options below, so places of B and C with a chosen A give
  // A, B, C, and A stays on offer while the places are still loading.
  const { party_type, areas } = search;
  return (
    <>
      <SelectField
        label={typeLabel}
        fieldWidth="15rem"
        value={party_type}
        options={interestPartyTypeOptions}
        onValueChange={chosen => void patch({ party_type: chosen })}
      />
      <ReportMultiSelect
        dense
        label="Areas"
        allLabel="* All"
        value={areas}
        options={[...new Set([...places, ...areas])].sort().map(area => ({ value: area, label: area }))}
        loading={loading}
        onChange={chosen => void patch({ areas: chosen })}
      />
    </>
  );
}
