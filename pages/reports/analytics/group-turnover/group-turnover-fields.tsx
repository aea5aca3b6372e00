/*
 * Draws the filter fields of the group turnover report. Values come from the search, and each
 * change goes back as one patch that also resets the choices it would make stale. The
 * manufacturers come from a query of their own, while groups, areas and representatives are
 * offered from the options handed in.
 */
import { useQuery } from '@tanstack/react-query';
import { getExtraOptions } from '@zarvo/native-contract/books/reports/analytics/extra-options';
import { SelectField } from '~/kit/fields/select';
import { useLastingOffer } from '~/kit/filters/lasting-offer';
import { SaleBillFields } from '~/kit/filters/sale-bill-fields';
import { PeriodFields, type ReportPeriod } from '~/kit/report/report-period';
import type { SearchPatch } from '~/kit/report/report-search';
import { NamesSelect } from '~/reports/stock/stock-fields';
import { booksQuery } from '~/runtime/books/call-books';
import type { groupTurnoverOptions } from './model';
import {
  type GroupTurnoverSearch,
  groupTurnoverKindOptions,
  groupTurnoverUnitOptions,
  groupTurnoverViewOptions,
  groupTurnoverWhoOptions,
} from './route';

interface GroupTurnoverFieldsProps {
  search: GroupTurnoverSearch;
  patch: SearchPatch<GroupTurnoverSearch>;
  period: ReportPeriod;
  /**
   * Tied to what the model returns, so a change there shows up here as a type error.
   */
  options: ReturnType<typeof groupTurnoverOptions>;
  /**
   * Is for the group and area lists; the manufacturers wait for their own query.
   */
  loading: boolean;
}

/**
 * What a change between customers and suppliers resets: nothing that was chosen among the ones holds for the others.
 */
const OF_OTHER_KIND: Partial<GroupTurnoverSearch> = {
  who: 'both',
  pay: '',
  gst: '',
  groups: [],
  rep: [],
  area: [],
  sel: [],
  sort: '',
  at: '',
};

/**
 * Marks are cleared wherever the lines may change. A new choice of groups clears the sort instead,
 * because the sort may name the column of a group that is gone. A new style clears marks and
 * place, as the lines' ids change from parties to areas or back. The unit resets nothing: the
 * lines and their ids stay.
 */
export function GroupTurnoverFields({ search, patch, period, options, loading }: GroupTurnoverFieldsProps) {
  const { kind, mfr, unit, who, groups, rep, area, view, at } = search;
  const companies = useQuery(booksQuery(getExtraOptions));
  // The key holds the kind, so customers and suppliers are kept apart. The second flag tells
  // whether there are groups at all, since an empty answer has no representatives either.
  const offersReps = useLastingOffer(
    `grpturn-rep-${kind}`,
    options.reps.length > 0,
    options.groups.length > 0,
  );
  // Parties and bill filters show for sales only. A switch of kind puts them back to their
  // defaults, so that no hidden filter stays in force.
  return (
    <>
      <SelectField
        id="grpturn-kind"
        label="Report"
        fieldWidth="12rem"
        data-autofocus={at ? undefined : ''}
        value={kind}
        options={groupTurnoverKindOptions}
        onValueChange={value => void patch({ ...OF_OTHER_KIND, kind: value })}
      />
      <PeriodFields prefix="grpturn" period={period} patch={patch} />
      <NamesSelect
        label="Mnfg."
        options={companies.data?.data.manufacturers ?? []}
        value={mfr}
        loading={companies.isPending}
        onChange={value => void patch({ mfr: value, groups: [], sel: [] })}
      />
      <SelectField
        id="grpturn-unit"
        label="Type"
        fieldWidth="10.5rem"
        value={unit}
        options={groupTurnoverUnitOptions}
        onValueChange={value => void patch({ unit: value })}
      />
      {kind === 'sales' && (
        <>
          <SelectField
            id="grpturn-who"
            label="Parties"
            fieldWidth="10.5rem"
            value={who}
            options={groupTurnoverWhoOptions}
            onValueChange={value => void patch({ who: value, sel: [] })}
          />
          <SaleBillFields
            prefix="grpturn"
            search={search}
            onChange={change => void patch({ ...change, sel: [] })}
          />
        </>
      )}
      <NamesSelect
        label="Groups"
        options={options.groups}
        value={groups}
        loading={loading}
        onChange={value => void patch({ groups: value, sort: '' })}
      />
      {offersReps && (
        <NamesSelect
          label="Sales man"
          options={options.reps}
          value={rep}
          onChange={value => void patch({ rep: value, sel: [] })}
        />
      )}
      <NamesSelect
        label="Area"
        options={options.areas}
        value={area}
        loading={loading}
        onChange={value => void patch({ area: value, sel: [] })}
      />
      <SelectField
        id="grpturn-view"
        label="Style"
        fieldWidth="10rem"
        value={view}
        options={groupTurnoverViewOptions}
        onValueChange={value => void patch({ view: value, sel: [], at: '' })}
      />
    </>
  );
}
