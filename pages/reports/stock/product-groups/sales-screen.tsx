import { useSearchPatch } from '~/kit/report/report-search';
import { GroupPackScreen } from './group-packs';
import { parseSalesSearch, AppReportsAnalyticalReportsProductGroupSalesRoute as Route } from './route';

export function Screen() {
  return <GroupPackScreen kind="sales" search={Route.useSearch()} patch={useSearchPatch(parseSalesSearch)} />;
}
