/*
 * Draws the fields that say what the pool statement covers: pool, category, dates, unit and order.
 * It keeps no state of its own. Each field shows a value from `search` or `period` and hands its
 * change to `patch`, so it shows the new value once the screen renders again with the changed
 * search.
 */
import { SelectField } from '~/kit/fields/select';
import { CategorySelect } from '~/kit/report/category-choice';
import { DateInYear, type ReportPeriod } from '~/kit/report/report-period';
import type { SearchPatch } from '~/kit/report/report-search';
import { type PoolMovementSearch, poolChannels, poolOrders, poolUnits } from './route';

interface PoolChoicesProps {
  search: PoolMovementSearch;
  patch: SearchPatch<PoolMovementSearch>;
  /**
   * The From and To fields show these dates, and each passes the other one along when it changes.
   */
  period: ReportPeriod;
  categories: readonly { id: string; name: string }[];
}

/** What the statement is about without a category. */
export const ALL_FERTILISERS = '* Fertilisers';

/**
 * `change` compares dates as text, which works because year-month-day text sorts by time: choosing
 * 2026-06-10 as From with 2026-05-01 as To sets both to 2026-06-10. A new order also empties
 * `sort`, so that no column's sort stays on top of it.
 */
export function PoolChoices({ search, patch, period, categories }: PoolChoicesProps) {
  const { channel, category_id, unit, order_by, at } = search;
  /** Changes the period. An end before the start moves to it, whichever was changed. */
  const change = (start: string, end: string) =>
    void patch({ start_date: start, end_date: end < start ? start : end });
  return (
    <>
      <SelectField
        id="pool-channel"
        label="Pool"
        fieldWidth="10rem"
        data-autofocus={at ? undefined : ''}
        value={channel}
        options={poolChannels}
        onValueChange={value => void patch({ channel: value })}
      />
      <CategorySelect
        id="pool-category"
        all={ALL_FERTILISERS}
        value={category_id}
        categories={categories}
        onChange={value => void patch({ category_id: value })}
      />
      <DateInYear
        id="pool-from"
        label="From"
        width="9.5rem"
        date={period.start}
        period={period}
        onDate={date => change(date, period.end)}
      />
      <DateInYear
        id="pool-to"
        label="To"
        width="9rem"
        date={period.end}
        period={period}
        onDate={date => change(period.start, date)}
      />
      <SelectField
        id="pool-unit"
        label="Qty in"
        fieldWidth="9.5rem"
        value={unit}
        options={poolUnits}
        onValueChange={value => void patch({ unit: value })}
      />
      <SelectField
        id="pool-order"
        label="Order"
        fieldWidth="8.5rem"
        value={order_by}
        options={poolOrders}
        onValueChange={value => void patch({ order_by: value, sort: '' })}
      />
    </>
  );
}
