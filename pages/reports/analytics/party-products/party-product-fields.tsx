/*
 * Draws the choices above a party and product report and writes each of them into the search. No
 * choice is kept here: values come from `search`, and a change goes out through `patch` as a
 * partial search. The side of the kind decides whether an account or a product is asked for, while
 * trade and style decide which further fields appear. A patch also empties choices that the new
 * value would leave stale, such as `sel`, `at` or the sort.
 */
import type { StockItem } from '@zarvo/native-contract/books/items/items';
import { Checkbox } from '~/kit/fields/checkbox';
import { SelectField } from '~/kit/fields/select';
import { SaleBillFields } from '~/kit/filters/sale-bill-fields';
import { PeriodFields, type ReportPeriod } from '~/kit/report/report-period';
import type { SearchPatch } from '~/kit/report/report-search';
import { AccountPicker, type useAccountOptions } from '~/masters/account-picker';
import { NamesSelect } from '~/reports/stock/stock-fields';
import type { KnownItems } from '~/reports/stock/stock-items';
import { ItemPicker } from '~/stock/item-picker';
import {
  type PartyProductKind,
  partyProductKinds,
  partyProductOrderOptions,
  partyProductViewOptions,
  partyProductWhoOptions,
} from './choices';
import { partyWords } from './columns';
import { orderInForce } from './model';
import type { PartyProductSearch } from './route';

interface PartyProductFieldsProps {
  kind: PartyProductKind;
  search: PartyProductSearch;
  patch: SearchPatch<PartyProductSearch>;
  period: ReportPeriod;
  accounts: ReturnType<typeof useAccountOptions>;
  stock: KnownItems<StockItem>;
  /**
   * Empty while no product is chosen.
   */
  productName: string;
  /**
   * The products found in the fetched rows, which a party's report can be narrowed to.
   */
  products: readonly { value: string; label: string }[];
  /**
   * Concerns the report's rows, and so only the products list; the two pickers go by the loading
   * of their own lists.
   */
  loading: boolean;
}

/**
 * The picker takes the focus only while `at` is empty, so that a report opened at a certain line
 * leaves the focus to its table. Choosing another party empties `items` as well, since those ids
 * were picked from the products of the former party.
 */
export function PartyProductFields(props: PartyProductFieldsProps) {
  const { kind, search, patch, period, accounts, stock, productName, products, loading } = props;
  const { party, product, items, view, who, returns, billed, at } = search;
  const { side, trade } = partyProductKinds[kind];
  const ofParty = side === 'party';
  // Outside the detail, an order that `orderInForce` would replace is not offered: the field shows
  // the order in force, so it would jump to another value as soon as such an order was picked.
  const orders = partyProductOrderOptions[side].filter(
    ({ value }) => view === 'detail' || orderInForce(view, value) === value,
  );
  return (
    <>
      {ofParty ? (
        <AccountPicker
          id="pp-party"
          label={partyWords[trade]}
          options={accounts.options}
          loading={accounts.loading}
          value={party}
          autoFocus={!at}
          onSelect={({ value }) => void patch({ party: value, items: [], sel: [], at: '' })}
        />
      ) : (
        <ItemPicker
          id="pp-product"
          label="Product"
          items={stock.items}
          loading={stock.loading}
          value={product}
          name={productName}
          autoFocus={!at}
          onSelect={({ value }) => void patch({ product: value, sel: [], at: '' })}
        />
      )}
      <PeriodFields prefix="pp" period={period} patch={patch} />
      {ofParty && (
        <NamesSelect
          label="Products"
          options={products}
          value={items}
          loading={loading}
          onChange={value => void patch({ items: value, sel: [] })}
        />
      )}
      <SelectField
        id="pp-view"
        label="Style"
        fieldWidth="10rem"
        value={view}
        options={partyProductViewOptions[kind]}
        onValueChange={value => void patch({ view: value, sel: [], sort: '', at: '' })}
      />
      {trade === 'sales' && (
        <SaleBillFields prefix="pp" search={search} onChange={change => void patch({ ...change, sel: [] })} />
      )}
      {kind === 'product-customers' && (
        <SelectField
          id="pp-who"
          label="Option"
          fieldWidth="10rem"
          value={who}
          options={partyProductWhoOptions}
          onValueChange={value => void patch({ who: value })}
        />
      )}
      {(view === 'detail' || !ofParty) && (
        <SelectField
          id="pp-order"
          label="Order"
          fieldWidth="11rem"
          value={orderInForce(view, search.order)}
          options={orders}
          onValueChange={value => void patch({ order: value, sort: '' })}
        />
      )}
      {ofParty && view === 'detail' && (
        <Checkbox
          id="pp-returns"
          label="Returns"
          checked={returns}
          onCheckedChange={value => void patch({ returns: value })}
        />
      )}
      <Checkbox
        label="Billed goods only"
        checked={billed}
        onCheckedChange={value => void patch({ billed: value, sel: [] })}
      />
    </>
  );
}
