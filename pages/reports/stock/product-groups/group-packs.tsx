/*
 * Shows what each party took or supplied of one product group, with a column for each pack size.
 * One component serves sales and purchases; a table of constants and the `kind` passed to the
 * model hold the differences. Group, period and bill filters decide what is fetched, while area,
 * unit, sort and find work on the rows at hand. The columns come from those rows, so the table is
 * built first and the view after it. Opening a party leads to its bills with the same period.
 */
import { useQuery } from '@tanstack/react-query';
import { useNavigate } from '@tanstack/react-router';
import {
  type GroupAnalysisRow,
  getGroupAnalysis,
} from '@zarvo/native-contract/books/reports/stock/group-analysis';
import { counted, countedOf } from '@zarvo/values/format';
import { useMemo } from 'react';
import { SelectField } from '~/kit/fields/select';
import { SaleBillFields } from '~/kit/filters/sale-bill-fields';
import { saleBillFilterParams } from '~/kit/filters/sale-bill-filters';
import { figureKeysOf } from '~/kit/report/list-columns';
import { stateWithChoice, useReportAnswer } from '~/kit/report/report-answer';
import { PeriodFields, useReportPeriod } from '~/kit/report/report-period';
import type { SearchPatch } from '~/kit/report/report-search';
import { isGroupRow, type ReportRow } from '~/kit/report/report-view';
import { StockVariantScreen } from '~/kit/report/stock-variant-screen';
import { booksQuery } from '~/runtime/books/call-books';
import { stockGroupsQuery } from '~/stock/stock-queries';
import { missingSizeNote } from '../missing-size';
import { GroupSelect, NamesSelect } from '../stock-fields';
import { MissingSizeStatus } from '../stock-status';
import { formatGroupQuantity, productGroupColumns, productGroupPaper, quantityNote } from './columns';
import { buildProductGroupView, type ProductGroupLine, packFigures, productGroupAreaOptions } from './model';
import {
  type ProductGroupKind,
  type ProductGroupSearch,
  productGroupHideable,
  productGroupSortKeys,
  productGroupUnits,
} from './route';

/**
 * What differs between the two screens. `type` goes into the query, `bills` is the report that
 * opening a row leads to, and `party` also gives the words for counts and labels.
 */
const KINDS = {
  sales: {
    title: 'Product Group Wise Sales',
    type: 'SIN',
    party: 'Customer',
    bills: '/reports/stock-reports/sales-statement',
    openLabel: 'Sales bills',
  },
  purchases: {
    title: 'Product Group Wise Purchases',
    type: 'PIN',
    party: 'Supplier',
    bills: '/reports/stock-reports/purchase-statement',
    openLabel: 'Purchase bills',
  },
} as const;

/**
 * Keeps the identity of `rows` stable without an answer, so the three memos that depend on it do
 * not run on each render.
 */
const NO_ROWS: GroupAnalysisRow[] = [];

/**
 * The caller supplies search and patch, so this component is not tied to one route and can serve
 * both kinds.
 */
interface GroupPackScreenProps {
  kind: ProductGroupKind;
  search: ProductGroupSearch;
  patch: SearchPatch<ProductGroupSearch>;
}

/** The screen for how much each party took or supplied of every packing of one product. */
export function GroupPackScreen({ kind, search, patch }: GroupPackScreenProps) {
  const { title, type, party, bills, openLabel } = KINDS[kind];
  const isSales = kind === 'sales';
  const { group, area, unit, pay, gst, sort, q, at } = search;
  const navigate = useNavigate();
  const period = useReportPeriod(search, patch);
  const { start, end } = period;
  const groups = useQuery(stockGroupsQuery);
  // Area and unit are absent here on purpose of the design below: they are applied to the fetched
  // rows, so changing them does not change the query.
  const query = { type, start_date: start, end_date: end, group, ...saleBillFilterParams({ pay, gst }) };
  // Asks only when both dates and a group are there. Without a group there is no product to
  // analyse.
  const { answer, state } = useReportAnswer(
    booksQuery(getGroupAnalysis, { query }),
    Boolean(start && end && group),
  );

  // The test for the group comes first, so no rows show while none is chosen, even if an answer is
  // at hand.
  const rows = (group && answer?.data) || NO_ROWS;
  // The chosen areas and the unit help to decide the pack columns, so both are dependencies. Sort
  // and find are not, so typing in the find field leaves the table as it is. Phones are shown for
  // sales only.
  const table = useMemo(
    () => productGroupColumns(packFigures(kind, rows, { area, unit }), party, { unit, hasPhones: isSales }),
    [kind, rows, area, party, unit, isSales],
  );
  // Gets the same rows, areas and unit as the table above. If they differed, the view could hold
  // figures without a column.
  const view = useMemo(
    () => buildProductGroupView(kind, rows, { area, unit, sort, q }, table),
    [kind, rows, area, unit, sort, q, table],
  );
  // Made from all rows, not from those of the chosen areas, so that picking one area leaves the
  // others on offer.
  const areas = useMemo(() => productGroupAreaOptions(rows), [rows]);
  // 'Customer' becomes 'customers' for the counts and the name of the things listed.
  const parties = `${party.toLowerCase()}s`;
  // Counts the area headings among the rows. At 0 the status leaves out the part about areas.
  const headings = view.rows.filter(isGroupRow).length;

  // Opens the bills of one party for the products of the group. A heading stands for an area and
  // has no bills of its own, so it is passed over.
  const open = (row: ReportRow<ProductGroupLine>) => {
    if (isGroupRow(row)) return;
    const { id, partyKey, text } = row;
    // A party without an account is told by its place, too: others of the same name live elsewhere.
    const place = partyKey !== id && text.area ? [text.area] : [];
    // The products of the view stand in for the group, which is why `group` stays empty. For a
    // party whose key differs from its id and whose area is 'North', `place` is ['North']; with
    // equal key and id it is empty.
    const of = { item: view.products, party: [partyKey], place, group: '' as const, summary: false };
    // Payment and GST go along for sales only, where the screen has fields for them, so that the
    // bills shown fit the quantities.
    const filters = isSales ? { pay, gst } : {};
    void navigate({ to: bills, search: { ...of, ...filters, start_date: start, end_date: end } });
  };

  // A new group clears the marks, the place and the sort, as they can point at parties or packs
  // that the next group lacks. A new unit clears the sort too, because the figure columns can
  // change with it. The sort keys are the fixed ones plus those of the current figure columns. On
  // paper an area that the rows no longer hold is printed by its raw value. The group name falls
  // back to '' until the groups are loaded.
  return (
    <StockVariantScreen
      title={title}
      help={<Help kind={kind} />}
      prefix="grp"
      search={search}
      patch={patch}
      fields={
        <>
          <GroupSelect
            id="grp-group"
            autoFocus={!at}
            groups={groups}
            value={group}
            onChange={value => void patch({ group: value, sel: [], at: '', sort: '' })}
          />
          <PeriodFields prefix="grp" period={period} patch={patch} />
          <NamesSelect
            label="Area"
            options={areas}
            value={area}
            loading={state.loading && group !== ''}
            onChange={value => void patch({ area: value })}
          />
          {isSales && (
            <>
              <SaleBillFields
                prefix="grp"
                search={search}
                onChange={change => void patch({ ...change, sel: [] })}
              />
              <SelectField
                id="grp-unit"
                label="Qty in"
                fieldWidth="9.5rem"
                value={unit}
                options={productGroupUnits}
                onValueChange={value => void patch({ unit: value, sort: '' })}
              />
            </>
          )}
        </>
      }
      findPlaceholder="Party, area, mobile…"
      things={parties}
      table={table}
      view={view}
      sortKeys={[...productGroupSortKeys, ...figureKeysOf(table)]}
      hideable={productGroupHideable}
      {...stateWithChoice(state, group, groups)}
      unchosen={!group && 'No group chosen'}
      emptyText={
        group ? missingSizeNote(view.missingSize) || 'Nothing recorded for these choices.' : 'Choose a group.'
      }
      status={
        <>
          <span>
            {countedOf(view.lines.length, parties)}
            {headings > 0 && ` in ${counted(headings, 'area')}`}
          </span>
          <span>{counted(view.packs, 'pack size')}</span>
          <span>Net total {formatGroupQuantity(unit)(view.totals.total ?? 0)}</span>
          <span>{quantityNote(unit)}</span>
          {view.lines.length > 0 && <MissingSizeStatus items={view.missingSize} />}
        </>
      }
      onOpen={open}
      openLabel={openLabel}
      jumpLabel={`Jump to ${party.toLowerCase()}`}
      prints={printed => [
        productGroupPaper(printed, {
          title: `${title.toUpperCase()} ANALYSIS`,
          search,
          group: groups.data?.find(({ id }) => id === group)?.name ?? '',
          areas: area.map(value => areas.find(known => known.value === value)?.label ?? value).join(', '),
          // An empty list has them in place of its lines.
          missingSize: view.lines.length ? view.missingSize : [],
        }),
      ]}
    />
  );
}

/**
 * The texts differ because the purchase screen has no fields for payment, GST and unit. What is
 * said of the Q, R and returns columns describes the figures the model gives for each unit and has
 * to change along with them.
 */
function Help({ kind }: { kind: ProductGroupKind }) {
  return kind === 'sales' ? (
    <>
      <p>
        Sales of one group per customer and pack size, headed by area. In units each pack has a Q (sold) and
        an R (returned) column and Total is sold less returned; in kg / litres the returns are one column.
      </p>
      <p>
        Choose areas to see only those parties. Payment narrows to cash or credit bills, GST to customers with
        or without a GSTIN. Enter lists the party's bills for the group. F2 marks parties; F10 then prints
        only the marked ones.
      </p>
    </>
  ) : (
    <>
      <p>
        Purchases of one group per supplier and pack size, headed by area. Quantities are in kg / litres;
        Total is bought less returned.
      </p>
      <p>
        Choose areas to see only those parties. Enter lists the party's bills for the group. F2 marks parties;
        F10 then prints only the marked ones.
      </p>
    </>
  );
}
