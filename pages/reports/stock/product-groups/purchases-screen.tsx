import { useSearchPatch } from '~/kit/report/report-search';
import { GroupPackScreen } from './group-packs';
import {
  parsePurchasesSearch,
  AppReportsAnalyticalReportsProductGroupPurchasesRoute as Route,
} from './route';

export function Screen() {
  const patch = useSearchPatch(parsePurchasesSearch);
  return <GroupPackScreen kind="purchases" search={Route.useSearch()} patch={patch} />;
}
