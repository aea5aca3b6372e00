/*
 * Joins the shared return screen to the sales route; the search parser and the screen must both
 * get 'gstr1'.
 */
import { useSearchPatch } from '~/kit/report/report-search';
import { GstReturnScreen } from './gst-return-screen';
import { parseGstReturnSearch, AppReportsGstReportsGstr1IndexRoute as Route } from './route';

export function Screen() {
  const patch = useSearchPatch(search => parseGstReturnSearch(search, 'gstr1'));
  return <GstReturnScreen type="gstr1" search={Route.useSearch()} patch={patch} />;
}
