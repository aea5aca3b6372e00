import { useLayoutEffect, useRef } from 'react';
import { useSearchPatch } from '~/kit/report/report-search';
import { GodownsEditor } from './godowns-editor';
import { RegisterPage } from './register-page';
import { parseStockGodownsSearch, AppStockGodownsRoute as Route } from './route';
import { StockLocations } from './stock-locations';
import { StockTransfers } from './stock-transfers';

const VIEWS = {
  godowns: GodownsEditor,
  stock: StockLocations,
  transfers: StockTransfers,
  register: RegisterPage,
};

/** Godowns, and the way of an item's stock through them and through the two pools. */
export function Screen() {
  const search = Route.useSearch();
  const patch = useSearchPatch(parseStockGodownsSearch);
  const View = VIEWS[search.view];
  const shown = useRef(search.view);
  useLayoutEffect(() => {
    if (shown.current === search.view) return;
    shown.current = search.view;
    // The new view has a choice of views of its own, which takes the focus from the one that led here.
    document.getElementById('pools-view')?.focus();
  }, [search.view]);
  return <View search={search} patch={patch} />;
}
