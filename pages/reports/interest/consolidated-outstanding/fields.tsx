import { Checkbox } from '~/kit/fields/checkbox';
import { PeriodFields, type ReportPeriod } from '~/kit/report/report-period';
import type { SearchPatch } from '~/kit/report/report-search';
import { PartyChoices } from '../parties/party-choices';
import { RateFields } from '../rate-fields';
import type { ConsolidatedOutstandingSearch } from './route';

interface ConsolidatedOutstandingFieldsProps {
  search: ConsolidatedOutstandingSearch;
  patch: SearchPatch<ConsolidatedOutstandingSearch>;
  period: ReportPeriod;
  /** The areas that linked parties have. */
  known: readonly string[];
}

export function ConsolidatedOutstandingFields(props: ConsolidatedOutstandingFieldsProps) {
  const { search, patch, period, known } = props;
  const { rate, basis, principal, unassigned, settled, at } = search;
  return (
    <>
      {/* The period isn't bound to the open year: the linked books are of several years. */}
      <PeriodFields
        prefix="consolidated-outstanding"
        period={{ ...period, fyStart: '', fyEnd: '' }}
        patch={patch}
        autoFocus={!at}
      />
      <Checkbox
        label="Interest"
        checked={!principal}
        // The sort goes back to the party, since the other columns may not be there any more.
        onCheckedChange={charged => void patch({ principal: !charged, sort: 'party' })}
      />
      {!principal && (
        <RateFields
          label="Rate %"
          daysLabel="Year days"
          mostDays={9999}
          rate={rate}
          basis={basis}
          onRate={next => void patch({ rate: next })}
          onBasis={next => void patch({ basis: next })}
        />
      )}
      <PartyChoices typeLabel="Party type" search={search} patch={patch} places={known} />
      <Checkbox
        label="No area"
        checked={unassigned}
        onCheckedChange={next => void patch({ unassigned: next })}
      />
      <Checkbox
        label="Settled parties"
        checked={settled}
        onCheckedChange={next => void patch({ settled: next })}
      />
    </>
  );
}
