import type { SearchPatch } from '~/kit/report/report-search';
import type { ListSearch } from '~/kit/report/stock-variant-screen';
import { reportSearchDefaults } from '~/runtime/search/report-choices';
import { PoolChoices, type PoolViewProps } from './pool-choices';
import { stockGodownsViewOptions } from './route';

export const TITLE = 'Stock Transfer / Godowns';

export const HELP = (
  <>
    <p>
      Godowns and the wholesale / retail pools of stock. Show Godowns to add or rename godowns; Stock
      locations to say which godown and pool each stock entry of an item went to (Enter on the entry);
      Transfers to move stock between godowns or pools without changing the item's total; Register page for
      the item's page in the fertilizer register.
    </p>
    <p>The godown stock and the wholesale / retail movement reports (5 Stock Reports) read these.</p>
  </>
);

/** The address of a view that lists an item's entries, as a list needs it: only the row under the cursor is kept. */
export function poolList({ search, patch }: PoolViewProps) {
  const patchList: SearchPatch<ListSearch> = changes =>
    patch(current => {
      const { at = current.at } =
        typeof changes === 'function' ? changes({ ...reportSearchDefaults, at: current.at }) : changes;
      return { at };
    });
  return {
    title: TITLE,
    help: HELP,
    prefix: 'pools',
    choicesLabel: 'Stock pool choices',
    fields: <PoolChoices search={search} patch={patch} />,
    search: { ...reportSearchDefaults, at: search.at },
    patch: patchList,
    findable: false,
  };
}

/** What a view says as long as it has no item to be about. */
export function chooseItemText({ view }: PoolViewProps['search']): string {
  const label = stockGodownsViewOptions.find(({ value }) => value === view)?.label ?? '';
  return `Choose an item for its ${label.toLowerCase()}.`;
}
