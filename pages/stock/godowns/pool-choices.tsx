import type { KeyboardEvent } from 'react';
import { SelectField } from '~/kit/fields/select';
import { TypeAhead } from '~/kit/keyboard/type-ahead';
import type { SearchPatch } from '~/kit/report/report-search';
import { ItemSelect } from '../item-select';
import { type StockGodownsSearch, stockGodownsViewOptions } from './route';

export interface PoolViewProps {
  search: StockGodownsSearch;
  patch: SearchPatch<StockGodownsSearch>;
}

/** Each view brings a select of its own, and the browser would begin the name anew in it. */
const typedView = new TypeAhead();

/** What the screen shows, and of which item. */
export function PoolChoices({ search, patch }: PoolViewProps) {
  const { view, product, at } = search;
  /** The work begins at the page itself. */
  const isPage = view === 'register' && product !== '';
  const show = (chosen: StockGodownsSearch['view']) => void patch({ view: chosen, at: '' });
  const typeView = (event: KeyboardEvent) => {
    const { key, timeStamp, altKey, ctrlKey, metaKey } = event;
    const opensList = key === ' ' && !typedView.isTyping(timeStamp);
    if ([...key].length !== 1 || altKey || ctrlKey || metaKey || opensList) return;
    event.preventDefault();
    const shown = stockGodownsViewOptions.findIndex(({ value }) => value === view);
    const place = typedView.find(key, timeStamp, stockGodownsViewOptions, shown, ({ label }) => label);
    const option = stockGodownsViewOptions[place];
    if (option) show(option.value);
  };
  return (
    <>
      <SelectField
        id="pools-view"
        label="Show"
        fieldWidth="13rem"
        data-autofocus={at || isPage ? undefined : ''}
        value={view}
        options={stockGodownsViewOptions}
        onValueChange={show}
        onKeyDown={typeView}
      />
      {view !== 'godowns' && (
        <ItemSelect
          id="pools-item"
          width="28rem"
          value={product}
          onChoose={id => void patch({ product: id, at: '' })}
        />
      )}
    </>
  );
}
