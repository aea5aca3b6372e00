/*
 * Draws the choice of view and, except for the godowns themselves, the choice of item. A choice is
 * not kept here but goes out through `patch`, and comes back in `search`.
 */
import { SelectField } from '~/kit/fields/select';
import type { SearchPatch } from '~/kit/report/report-search';
import { ItemSelect } from '../item-select';
import { type StockGodownsSearch, stockGodownsViewOptions } from './route';

/**
 * The register page's form compares the focused element with this id to tell that the item has
 * just been chosen.
 */
export const ITEM_ID = 'pools-item';

export interface PoolViewProps {
  search: StockGodownsSearch;
  patch: SearchPatch<StockGodownsSearch>;
}

/** What the screen shows, and of which item. */
export function PoolChoices({ search, patch }: PoolViewProps) {
  const { view, product, at } = search;
  /** The register's page has the focus first, since the work begins there. */
  const isPage = view === 'register' && product !== '';
  // Either choice also empties `at`, which names a row of the list being left.
  return (
    <>
      <SelectField
        id="pools-view"
        label="Show"
        fieldWidth="13rem"
        data-autofocus={at || isPage ? undefined : ''}
        value={view}
        options={stockGodownsViewOptions}
        onValueChange={chosen => void patch({ view: chosen, at: '' })}
      />
      {view !== 'godowns' && (
        <ItemSelect
          id={ITEM_ID}
          width="28rem"
          value={product}
          onChoose={id => void patch({ product: id, at: '' })}
        />
      )}
    </>
  );
}
