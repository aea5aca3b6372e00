/*
 * Joins the shared return screen to the purchase route; the search parser and the screen must both
 * get 'gstr2'.
 */
import { useSearchPatch } from '~/kit/report/report-search';
import { GstReturnScreen } from './gst-return-screen';
import { parseGstReturnSearch, AppReportsGstReportsGstr2Route as Route } from './route';

export function Screen() {
  const patch = useSearchPatch(search => parseGstReturnSearch(search, 'gstr2'));
  return <GstReturnScreen type="gstr2" search={Route.useSearch()} patch={patch} />;
}
