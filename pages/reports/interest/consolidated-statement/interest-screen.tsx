/*
 * Joins the interest route to the shared screen: the search and a patch built on the parser of the
 * same route go in together, inside the consolidation gate.
 */
import { useSearchPatch } from '~/kit/report/report-search';
import { ConsolidationGate } from '../consolidation';
import { ConsolidationScreen } from './consolidation-screen';
import {
  parseConsolidatedInterestSearch,
  AppReportsFinancialReportsConsolidatedInterestRoute as Route,
} from './route';

export function Screen() {
  const search = Route.useSearch();
  const patch = useSearchPatch(parseConsolidatedInterestSearch);
  return (
    <ConsolidationGate title="Consolidated Interest">
      <ConsolidationScreen mode="interest" search={search} patch={patch} />
    </ConsolidationGate>
  );
}
