/*
 * Draws the choice fields of the stock statement and declares the props that such a set of fields
 * takes. The fields show what is in the search and report changes through patch, so they keep no
 * state of their own. The names they offer narrow in steps, from category to GST rate to
 * manufacturer and technical name.
 */
import { useMemo } from 'react';
import { Checkbox } from '~/kit/fields/checkbox';
import { SelectField } from '~/kit/fields/select';
import { CategorySelect } from '~/kit/report/category-choice';
import { PeriodFields, type ReportPeriod } from '~/kit/report/report-period';
import type { SearchPatch } from '~/kit/report/report-search';
import { BelowZeroSelect, NamesSelect, ReturnsSelect, StockUnitSelect } from '../stock-fields';
import { itemNames, type KnownItems } from '../stock-items';
import { type StockStatementSearch, stockGroupOptions } from '../stock-statement-search';

/**
 * StockStatement fills in these props for whichever set of fields it is given, so the group
 * screen's fields take them too. A new prop has to be passed there as well.
 */
export interface StatementChoicesProps {
  search: StockStatementSearch;
  patch: SearchPatch<StockStatementSearch>;
  period: ReportPeriod;
  items: KnownItems;
  categories: readonly { id: string; name: string }[];
}

export function StatementChoices({ search, patch, period, items, categories }: StatementChoicesProps) {
  const { category, gst, group, summary, unit, returns, mfr, tech, negative, zero, at } = search;
  // The rates are collected before the GST filter, so choosing one doesn't take the others off the
  // list. If a category has items at '5%' and '18%' and '5%' is chosen, both rates stay on offer,
  // while companies and technical names come from the '5%' items alone.
  const names = useMemo(() => {
    const ofCategory = items.items.filter(item => !category || item.category === category);
    const chosen = gst ? ofCategory.filter(item => item.tax_group === gst) : ofCategory;
    return {
      rates: itemNames(ofCategory, 'tax_group'),
      companies: itemNames(chosen, 'company_name'),
      technical: itemNames(chosen, 'technical_name'),
    };
  }, [items, category, gst]);
  // A rate from the address may be missing from the list, for example while no items are known
  // yet. It is added at the end so that the select has an option for its value.
  const rates = gst && !names.rates.includes(gst) ? [...names.rates, gst] : names.rates;
  // A new category clears the rate and both lists of names, since these are drawn from its items.
  // Going back to no group also unticks Summary: its checkbox is drawn only while a group is
  // chosen, so a ticked one could no longer be reached.
  return (
    <>
      <CategorySelect
        id="stock-statement-category"
        value={category}
        categories={categories}
        all
        autoFocus={!at}
        onChange={value => void patch({ category: value, gst: '', mfr: [], tech: [] })}
      />
      <SelectField
        label="GST"
        fieldWidth="7.5rem"
        value={gst}
        options={[{ value: '', label: '* All' }, ...rates.map(rate => ({ value: rate, label: rate }))]}
        onValueChange={value => void patch({ gst: value })}
      />
      <PeriodFields prefix="stock-statement" period={period} patch={patch} />
      <SelectField
        label="Group"
        fieldWidth="12rem"
        value={group === 'family' ? '' : group}
        options={stockGroupOptions}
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
      <ReturnsSelect value={returns} onChange={value => void patch({ returns: value })} />
      <NamesSelect
        label="Manufacturer"
        options={names.companies}
        value={mfr}
        loading={items.loading}
        onChange={value => void patch({ mfr: value })}
      />
      <NamesSelect
        label="Technical"
        options={names.technical}
        value={tech}
        loading={items.loading}
        onChange={value => void patch({ tech: value })}
      />
      <BelowZeroSelect value={negative} onChange={value => void patch({ negative: value })} />
      <Checkbox label="Zero rows" checked={zero} onCheckedChange={checked => void patch({ zero: checked })} />
    </>
  );
}
