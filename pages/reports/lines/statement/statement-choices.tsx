/*
 * Draws the fields that narrow, group and measure a statement of bill lines, leaving out those
 * that the kind of statement has no use for. Values come from the parsed search and changes go
 * back through `patch`, so the component keeps no choice of its own. The lists of items, parties,
 * places and manufacturers are gathered from the statement's own lines, within the chosen
 * category.
 */
import { compareText } from '@zarvo/values/text-order';
import { useDeferredValue, useMemo } from 'react';
import { Checkbox } from '~/kit/fields/checkbox';
import { SelectField } from '~/kit/fields/select';
import { SaleBillFields } from '~/kit/filters/sale-bill-fields';
import { CategorySelect } from '~/kit/report/category-choice';
import { PeriodFields, type ReportPeriod } from '~/kit/report/report-period';
import type { SearchPatch } from '~/kit/report/report-search';
import { distinctNames } from '~/kit/report/report-view';
import { AccountPicker, type useAccountOptions } from '~/masters/account-picker';
import { NamesSelect, StockUnitSelect } from '~/reports/stock/stock-fields';
import { type BillLineStatementKind, billLineGroupOptions } from './kinds';
import { type BillStatementLine, billLineParties, NO_MANUFACTURER } from './model';
import { type BillLineStatementSearch, billLineMatchOptions } from './search';

interface StatementChoicesProps {
  kind: BillLineStatementKind;
  search: BillLineStatementSearch;
  patch: SearchPatch<BillLineStatementSearch>;
  period: ReportPeriod;
  lines: readonly BillStatementLine[];
  categories: readonly { id: string; name: string }[];
  accounts: ReturnType<typeof useAccountOptions>;
}

/**
 * A movement statement is about one chosen account and its search holds no parties, so grouping by
 * party is not offered there.
 */
const MOVEMENT_GROUPS = billLineGroupOptions.filter(({ value }) => value !== 'party');

export function StatementChoices(props: StatementChoicesProps) {
  const { kind, search, patch, period, lines, categories, accounts } = props;
  const { account, category, item, party, place, mfr, group, summary, unit, billed, match, at } = search;
  const isMovement = kind.key === 'movement';
  // To gather them from a year's lines takes longer than to draw the list, which goes before.
  const offered = useDeferredValue(lines);
  // Gathered anew only when the deferred lines or the category change, so ticking a checkbox or
  // changing the group doesn't by itself walk all the lines again.
  const choices = useMemo(() => statementOptions(offered, category), [offered, category]);
  // Items and parties are drawn from an array whose order depends on `kind.keyLine`, so each needs
  // a `key` for React to tell them apart.
  const items = (
    <NamesSelect
      key="item"
      label="Item"
      options={choices.items}
      value={item}
      onChange={value => void patch({ item: value })}
    />
  );
  // For a movement this is `false`, which React draws as nothing, so the array below can hold it
  // in either place.
  const parties = !isMovement && (
    <NamesSelect
      key="party"
      label={kind.partyTitle}
      options={choices.parties}
      value={party}
      onChange={value => void patch({ party: value })}
    />
  );
  // Some changes carry others with them. A new account, bill filter, billed choice or match
  // empties `sel`, so that marks made in the former list don't outlive it. A new category empties
  // `item` and `mfr`, whose options depend on it. Taking the group away also turns `summary` off,
  // as there is nothing left to sum up by. While `at` is set, neither the account nor the period
  // takes the focus.
  return (
    <>
      {isMovement && (
        <AccountPicker
          id="lines-account"
          label="Account"
          options={accounts.options}
          loading={accounts.loading}
          value={account}
          autoFocus={!at}
          onSelect={chosen => void patch({ account: chosen.value, sel: [], at: '' })}
        />
      )}
      <PeriodFields prefix="lines" period={period} patch={patch} autoFocus={!isMovement && !at} />
      {kind.keyLine === 'party' ? [parties, items] : [items, parties]}
      <CategorySelect
        id="lines-category"
        value={category}
        categories={categories}
        all
        onChange={value => void patch({ category: value, item: [], mfr: [] })}
      />
      {kind.places && (
        <NamesSelect
          label="Place"
          options={choices.places}
          value={place}
          onChange={value => void patch({ place: value })}
        />
      )}
      <NamesSelect
        label="Manufacturer"
        options={choices.manufacturers}
        value={mfr}
        onChange={value => void patch({ mfr: value })}
      />
      <SelectField
        label="Group"
        fieldWidth="11rem"
        value={group}
        options={isMovement ? MOVEMENT_GROUPS : billLineGroupOptions}
        onValueChange={value => void patch({ group: value, ...(!value && { summary: false }) })}
      />
      {group && (
        <Checkbox
          label="Summary"
          checked={summary}
          onCheckedChange={checked => void patch({ summary: checked })}
        />
      )}
      <StockUnitSelect value={unit} onChange={value => void patch({ unit: value })} />
      {kind.saleBills && (
        <SaleBillFields
          prefix="lines"
          search={search}
          onChange={change => void patch({ ...change, sel: [] })}
        />
      )}
      {kind.key === 'sales' && (
        <Checkbox
          label="Billed goods only"
          checked={billed}
          onCheckedChange={checked => void patch({ billed: checked, sel: [] })}
        />
      )}
      {kind.key === 'sales-returns' && (
        <SelectField
          label="Returned from sales"
          fieldWidth="14rem"
          value={match}
          options={billLineMatchOptions}
          onValueChange={value => void patch({ match: value, sel: [] })}
        />
      )}
    </>
  );
}

/**
 * The value goes into the search and the label is what is read. They differ for items and parties,
 * so two items of one name stay two options.
 */
interface Option {
  value: string;
  label: string;
}

/** The choices of the statement, out of what was billed. */
function statementOptions(lines: readonly BillStatementLine[], category: string) {
  const items = new Map<string, string>();
  // Party names are worked out over all the lines, before the category is applied, so a party
  // keeps the same label whichever category is chosen.
  const names = billLineParties(lines);
  const parties = new Map<string, string>();
  const places = new Set<string>();
  const manufacturers = new Set<string>();
  for (const line of lines) {
    if (category && line.category !== category) continue;
    items.set(line.item, line.name);
    parties.set(line.partyKey, names.get(line.partyKey) ?? '');
    // Upper case makes one place of spellings such as "Tenali" and "TENALI".
    places.add(line.place.toUpperCase());
    // A blank manufacturer gets a name of its own, so that goods without one can be chosen too.
    manufacturers.add(line.manufacturer || NO_MANUFACTURER);
  }
  return {
    items: byLabel(items),
    parties: byLabel(parties),
    places: distinctNames([...places]),
    manufacturers: distinctNames([...manufacturers]),
  };
}

function byLabel(names: ReadonlyMap<string, string>): Option[] {
  // Sorted by what is read, since the order of the map is only that in which the lines first named
  // each value.
  return [...names].map(([value, label]) => ({ value, label })).sort((a, b) => compareText(a.label, b.label));
}
