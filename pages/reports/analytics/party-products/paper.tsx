/*
 * Describes the printed form of the party and product reports: title, heading lines, notes on the
 * choices, and totals. It takes the list as it was printed, with its rows, total and marks, and
 * the search that led to it. A party's detailed report also ends with the turnover of each
 * company.
 */
import { roundToPaise } from '@zarvo/values/rounding';
import { compareText } from '@zarvo/values/text-order';
import { formatReportAmount } from '~/kit/figures/formats';
import { saleBillFilterNotes } from '~/kit/filters/sale-bill-filters';
import type { PrintedList, ReportPaper } from '~/kit/report/list-prints';
import { dateRangeLine } from '~/kit/report/print/print-model';
import {
  type PartyProductKind,
  partyProductKinds,
  partyProductOrderOptions,
  partyProductWhoOptions,
} from './choices';
import { partyWords } from './columns';
import type { PartyProductLine } from './lines';
import { orderInForce } from './model';
import type { PartyProductSearch } from './route';

/**
 * `summary` is given where that view has a title of its own; the others print the detailed title
 * for both. `total` labels the total of the detailed report, while a summary just says Total.
 */
const TITLES: Record<PartyProductKind, { detail: string; summary?: string; total: string }> = {
  'customer-products': { detail: 'CUSTOMER Vs PRODUCT SALES', total: 'Tot.Net Sales' },
  'supplier-products': { detail: 'SUPPLIER Vs PRODUCT PURCHASES', total: 'Total Net Purchases' },
  'product-customers': { detail: 'PRODUCT WISE SALES STATEMENT', total: 'Total' },
  'product-suppliers': {
    detail: 'PRODUCT WISE PURCHASES STATEMENT',
    summary: 'PRODUCT WISE PURCHASE STATEMENT',
    total: 'Total',
  },
};

interface PartyProductPaper {
  search: PartyProductSearch;
  /** What the report is about. */
  subject: string;
  /** Writes how many lines there are, such as "1,234 lines". */
  count: (lines: number) => string;
  /**
   * Gives the name for a product's id, as the search holds only ids.
   */
  productName: (id: string) => string;
}

export function partyProductPaper(
  kind: PartyProductKind,
  { rows, total, count, marked, find }: PrintedList<PartyProductLine>,
  { search, subject, count: countOf, productName }: PartyProductPaper,
): ReportPaper {
  const { start_date, end_date, view, returns, billed, who, items } = search;
  const { side, trade } = partyProductKinds[kind];
  const titles = TITLES[kind];
  const isDetail = view === 'detail';
  const ofParty = side === 'party';
  // Uses the same rule as the model, so the paper can't name an order that the lines don't have: a
  // summary with `date` chosen counts as `area`.
  const order = orderInForce(view, search.order);
  const orderLabel = partyProductOrderOptions[side].find(({ value }) => value === order)?.label;
  const period = dateRangeLine(start_date, end_date);
  const name = <b>{subject}</b>;
  // The group view counts as a summary here; a note among the choices tells it apart.
  const style = isDetail ? 'Detailed' : 'Summary';
  // An empty string stands for a choice with nothing to tell, so the notes keep one fixed order.
  // Company totals are left out when lines are marked, as the paper then holds just a part of the
  // report.
  return {
    title: isDetail ? titles.detail : (titles.summary ?? titles.detail),
    about: subject,
    lines: ofParty
      ? [
          {
            label: (
              <>
                {partyWords[trade]} : {name}
              </>
            ),
            value: period,
          },
        ]
      : [{ label: <>Product Name : {name}</>, value: `Report : ${style}` }, { label: period }],
    choices: [
      ofParty ? `Report Style : ${style.toUpperCase()}${view === 'group' ? ' (groups, Lts/Kgs)' : ''}` : '',
      ofParty && isDetail ? `Report Order : ${order === 'invoice' ? 'Bill' : 'Product'} wise` : '',
      ofParty && isDetail && !returns ? 'Without returns' : '',
      billed ? 'Billed goods only' : '',
      ...saleBillFilterNotes(search),
      who === 'both' ? '' : `Option : ${partyProductWhoOptions.find(({ value }) => value === who)?.label}`,
      !ofParty && isDetail ? `Order : ${orderLabel}` : '',
      items.length ? `Products : ${items.map(productName).join(', ')}` : '',
      marked,
      find,
    ],
    totals: [
      { ...total, label: `${isDetail ? titles.total : 'Total'} · ${countOf(count)}` },
      ...(ofParty && isDetail && !marked ? companyTotals(rows) : []),
    ],
    emptyText: 'Nothing recorded for these choices.',
  };
}

/** What each company's goods came to; nothing where there is only one. */
function companyTotals(rows: PrintedList<PartyProductLine>['rows']) {
  // Adds up amounts by company name. Returns carry negative amounts in the detail lines and so
  // lower their company's sum: 500 sold and 120 returned leave 380.
  const amounts = new Map<string, number>();
  for (const row of rows) {
    // Group rows stand for lines that are in the list as well, and would count them twice.
    if (row.kind === 'group') continue;
    const company = row.text.company ?? '';
    // Rounded after each addition, so that fractions of a paisa from floating point don't pile up
    // over a long list.
    amounts.set(company, roundToPaise((amounts.get(company) ?? 0) + (row.figures.amount ?? 0)));
  }
  // A single company's turnover would only repeat the total above it.
  if (amounts.size < 2) return [];
  // The first entry has no values and serves as the heading. Goods without a company are summed
  // under the empty name, which gets its wording only after the sorting.
  return [
    { label: 'COMPANY WISE TURNOVER', values: {} },
    ...[...amounts]
      .sort(([a], [b]) => compareText(a, b))
      .map(([company, amount]) => ({
        label: company || '(No manufacturer)',
        values: { amount: formatReportAmount(amount) },
      })),
  ];
}
