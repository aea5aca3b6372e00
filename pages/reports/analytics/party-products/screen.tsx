/*
 * Shows all the party and product reports with one screen, which the exported components call with
 * their kind and their route's search. Period, bill filters and the chosen party or product go
 * into the query; the rows that come back are turned into a view by `buildPartyProductView`, with
 * the columns from `partyProductColumns`, and `StockVariantScreen` displays it. Style, order,
 * narrowing and Find work on rows already fetched. Choices live in the search, so the active line
 * is the only state set here.
 */
import {
  type PartyProductRow,
  partyProductAnalysisApi,
} from '@zarvo/native-contract/books/reports/analytics/party-product-analysis';
import { counted } from '@zarvo/values/format';
import { CUSTOMER_TYPES, SUPPLIER_TYPES } from '@zarvo/values/party-types';
import { useMemo, useState } from 'react';
import { ToolButton } from '~/kit/document/tool-button';
import { formatReportAmount, formatReportQuantity } from '~/kit/figures/formats';
import { saleBillFilterParams } from '~/kit/filters/sale-bill-filters';
import { useReportAnswer } from '~/kit/report/report-answer';
import { useReportPeriod } from '~/kit/report/report-period';
import { useSearchPatch } from '~/kit/report/report-search';
import { StockVariantScreen } from '~/kit/report/stock-variant-screen';
import { useAccountOptions } from '~/masters/account-picker';
import { useStockItems } from '~/reports/stock/stock-items';
import { booksQuery } from '~/runtime/books/call-books';
import { averagePrice } from '../average-price';
import {
  type PartyProductKind,
  partyProductHideable,
  partyProductKinds,
  partyProductSortKeys,
} from './choices';
import { partyProductColumns, partyWords } from './columns';
import { PartyProductHelp } from './help';
import type { PartyProductLine } from './lines';
import { usePartyProductLinks } from './links';
import { buildPartyProductView, orderInForce, productOptions } from './model';
import { partyProductPaper } from './paper';
import { PartyProductFields } from './party-product-fields';
import {
  AppReportsAnalyticalReportsCustomerVsProductSalesRoute,
  AppReportsAnalyticalReportsProductVsCustomerSalesRoute,
  AppReportsAnalyticalReportsProductVsSupplierPurchasesRoute,
  AppReportsAnalyticalReportsSupplierVsProductPurchasesRoute,
  type PartyProductSearch,
  parsePartyProductSearch,
} from './route';

/**
 * The tables carry these titles as their accessible names, by which the browser test finds them.
 */
const TITLES: Record<PartyProductKind, string> = {
  'customer-products': 'Customer vs Product Sales',
  'supplier-products': 'Supplier vs Product Purchases',
  'product-customers': 'Product vs Customer Sales',
  'product-suppliers': 'Product vs Supplier Purchases',
};

const PARTY_TYPES = {
  sales: CUSTOMER_TYPES,
  purchases: SUPPLIER_TYPES,
} as const;

/**
 * One shared list, because a new `[]` at every render would count as changed rows and make the
 * memos below run again.
 */
const NO_ROWS: PartyProductRow[] = [];

interface PartyProductScreenProps {
  kind: PartyProductKind;
  search: PartyProductSearch;
}

function PartyProductScreen({ kind, search }: PartyProductScreenProps) {
  const { party, product, items, view: shape, returns, billed, who, order, q, sort, hide } = search;
  const { side, trade } = partyProductKinds[kind];
  const ofParty = side === 'party';
  const patch = useSearchPatch(raw => parsePartyProductSearch(kind, raw));
  const links = usePartyProductLinks(kind, search);
  // Followed only in a party's report, where `onActiveChange` is passed and the link to a
  // product's other buyers or suppliers needs the current line.
  const [active, setActive] = useState<PartyProductLine>();
  const period = useReportPeriod(search, patch);
  const { start, end } = period;
  const accounts = useAccountOptions(PARTY_TYPES[trade]);
  const stock = useStockItems();
  // What the report is about. While it is empty nothing is asked of the books, no rows are shown
  // and the texts call for a choice.
  const subject = ofParty ? party : product;
  const query = { start_date: start, end_date: end, kind: trade, ...saleBillFilterParams(search) };
  // Both calls give rows of the same type, so everything after this point is shared. The last
  // argument holds the query back until the period has both its ends and a subject is chosen.
  const { answer, state } = useReportAnswer(
    ofParty
      ? booksQuery(partyProductAnalysisApi.partyProduct, { query: { ...query, accounts: party } })
      : booksQuery(partyProductAnalysisApi.productParty, { query: { ...query, products: product } }),
    Boolean(start && end && subject),
  );
  // Without a subject the rows are dropped even if an answer is still in hand.
  const rows = (subject && answer?.data.rows) || NO_ROWS;

  // Taken out of `hide` as a plain boolean, so that hiding some other column rebuilds neither the
  // table nor the view.
  const hidesPhones = hide.includes('phone');
  const table = useMemo(
    () => partyProductColumns(kind, { view: shape, order: orderInForce(shape, order), returns, hidesPhones }),
    [kind, shape, order, returns, hidesPhones],
  );
  // Each choice that the model is given must also be among the dependencies, or the view would
  // stay as it was when that choice changes.
  const view = useMemo(() => {
    const choices = { party, items, view: shape, returns, billed, who, order, q, sort };
    return buildPartyProductView(kind, rows, choices, table);
  }, [kind, rows, party, items, shape, returns, billed, who, order, q, sort, table]);
  const { totals, bills, unpriced } = view;
  // Made from all rows, not from the view: once narrowed to one product, the list would otherwise
  // have no others to offer.
  const products = useMemo(() => productOptions(rows), [rows]);

  const word = partyWords[trade];
  const isDetail = shape === 'detail';
  // A party's summary and groups hold returns in figures of their own, so the status line gives
  // the net amount, such as 21 − 5.25 = 15.75. In the detail returns are lines below zero and
  // already lower the amount.
  const hasReturns = ofParty && !isDetail;
  const things = isDetail
    ? 'lines'
    : { party: shape === 'group' ? 'groups' : 'products', product: `${word.toLowerCase()}s` }[side];
  // The singular is the plural without its last letter, as `product` from `products`, so every
  // word in `things` must form its plural with a plain s.
  const count = (number: number) => counted(number, things.slice(0, -1), things);

  /** Shows who else had the current line's product. */
  const showProduct = () => active?.item && links.openProduct(active.item);
  const subjectNoun = side === 'party' ? word.toLowerCase() : 'product';
  const productLink = `${word}s of product`;

  // Empty while the accounts are loading, or when the party is not among them.
  const partyName = accounts.options.find(option => option.value === party)?.label ?? '';
  // Looks in the stock list, then among the fetched rows, and falls back to the id, so that a
  // product missing from the stock list can still be named.
  const productName = (id: string) =>
    stock.info.get(id)?.name ?? products.find(({ value }) => value === id)?.label ?? id;

  return (
    <StockVariantScreen
      title={TITLES[kind]}
      help={<PartyProductHelp kind={kind} />}
      prefix="pp"
      search={search}
      patch={patch}
      fields={
        <PartyProductFields
          {...{ kind, search, patch, period, accounts, stock, products }}
          productName={product && productName(product)}
          loading={state.loading && subject !== ''}
        />
      }
      findPlaceholder={ofParty ? 'Product, bill, batch…' : 'Party, village, mobile…'}
      things={things}
      table={table}
      view={view}
      sortKeys={partyProductSortKeys}
      hideable={partyProductHideable}
      {...state}
      loading={subject !== '' && state.loading}
      unchosen={!subject && `No ${subjectNoun} chosen`}
      emptyText={subject ? 'Nothing recorded for these choices.' : `Choose a ${subjectNoun}.`}
      totalLabel={`Total · ${count(view.count)}`}
      status={
        <>
          <span>
            {count(view.count)}
            {bills > 0 && ` · ${counted(bills, 'bill')}`}
          </span>
          {shape !== 'group' && <span>Units {formatReportQuantity(totals.qty)}</span>}
          <span>
            {hasReturns
              ? `${table.netAmount?.title} ${formatReportAmount(totals.netAmount)}`
              : `Value ${formatReportAmount(totals.amount)}`}
          </span>
          {!ofParty && (
            <span>Avg. price {formatReportAmount(averagePrice(totals.amount, totals.pricedQty))}</span>
          )}
        </>
      }
      unvalued={{
        count: unpriced,
        // Each line brings its own count, as one line of a summary can stand for several goods
        // lines.
        countOf: line => line.unpriced,
        line: 'goods line',
        lacks: 'recorded price',
        sums: 'the values',
      }}
      {...(ofParty && {
        actions: <ToolButton job="view" label={productLink} disabled={!active?.item} onClick={showProduct} />,
        keys: { view: showProduct },
        legend: [['view', productLink]],
        onActiveChange: setActive,
      })}
      onOpen={links.open}
      openLabel={isDetail ? 'Open bill' : ofParty ? 'Lines of product' : `${word}'s products`}
      namesOf={line => [line.name, line.text.invoice ?? '', line.text.area ?? '']}
      prints={printed => [
        partyProductPaper(kind, printed, {
          search,
          count,
          productName,
          subject: ofParty ? partyName : productName(product),
        }),
      ]}
    />
  );
}

/**
 * The kind given here must be the one that the route's parser was bound to; with another, the
 * search would have been read by the wrong rules. The same holds for the components below.
 */
export function CustomerProducts() {
  const search = AppReportsAnalyticalReportsCustomerVsProductSalesRoute.useSearch();
  return <PartyProductScreen kind="customer-products" search={search} />;
}

export function SupplierProducts() {
  const search = AppReportsAnalyticalReportsSupplierVsProductPurchasesRoute.useSearch();
  return <PartyProductScreen kind="supplier-products" search={search} />;
}

export function ProductCustomers() {
  const search = AppReportsAnalyticalReportsProductVsCustomerSalesRoute.useSearch();
  return <PartyProductScreen kind="product-customers" search={search} />;
}

/**
 * For this kind the parser leaves `who` at `both` and the bill filters unset, so the query is not
 * narrowed by a payment choice left in the address.
 */
export function ProductSuppliers() {
  const search = AppReportsAnalyticalReportsProductVsSupplierPurchasesRoute.useSearch();
  return <PartyProductScreen kind="product-suppliers" search={search} />;
}
