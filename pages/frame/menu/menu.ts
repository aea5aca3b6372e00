/*
 * Builds the pads of the menu and the search index over them from the report catalog, the runtime
 * configuration and the document series of the books. The series arrive by a query, so the pads
 * are first built without the sale book groups and again once these are known.
 */
import { useQuery } from '@tanstack/react-query';
import type { DocumentSeries } from '@zarvo/native-contract/books/vouchers/vouchers';
import { useMemo } from 'react';
import { refSeriesQuery } from '~/runtime/books/list-records';
import { buildMenuPads } from '~/runtime/menu/build-menu-pads';
import type { MenuPad } from '~/runtime/menu/menu-pad';
import { buildMenuSearchIndex, type MenuSearchItem } from '~/runtime/menu/menu-search';
import { reportCatalog } from '~/runtime/menu/report-catalog';
import { hasOpenBooks, isReadOnlyRuntime, isSnapshotReadonly } from '~/runtime/session/runtime-config';
import { useRuntime } from '~/runtime/session/runtime-provider';

export interface Menu {
  readonly pads: readonly MenuPad[];
  readonly screens: readonly MenuSearchItem[];
  /** The entries for sale books are still to come. */
  readonly isLoading: boolean;
}

/** The menus of this session: what the books allow, and an entry for each group of sale books. */
export function useMenu(): Menu {
  const config = useRuntime();
  const readOnly = isReadOnlyRuntime(config);
  const online = isSnapshotReadonly(config);
  const { data: series, isLoading } = useQuery({
    ...refSeriesQuery,
    enabled: hasOpenBooks(config) && !readOnly,
  });
  // The pads keep their identity between renders until one of these inputs changes.
  return useMemo(() => {
    const pads = buildMenuPads(reportCatalog, { readOnly, online, multiKeys: saleBookGroups(series) });
    return { pads, screens: buildMenuSearchIndex(pads), isLoading };
  }, [readOnly, online, series, isLoading]);
}

/**
 * Undefined series, as before the query has answered, give an empty list. Empty keys are dropped
 * and repeated ones merged in order of first appearance: A, B, A gives A, B.
 */
function saleBookGroups(series: readonly DocumentSeries[] = []): string[] {
  const sales = series.filter(({ expand }) => expand?.transaction_type?.invoice_type === 'SIN');
  return [...new Set(sales.map(({ multi_key }) => multi_key).filter(Boolean))];
}
