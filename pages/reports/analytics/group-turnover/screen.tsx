/*
 * Shows the turnover of parties or areas by product group, with the address as the source of every
 * choice. The search and period make the query, whose answer goes through `chosenTurnover`, then
 * the columns, then the view of rows, each step memoized on the one before. Fields write their
 * changes back to the address through `patch`. Opening a row leads from an area to its parties,
 * and from a party to the report of its products.
 */
import { useNavigate } from '@tanstack/react-router';
import { partyProductAnalysisApi } from '@zarvo/native-contract/books/reports/analytics/party-product-analysis';
import { counted, countedOf } from '@zarvo/values/format';
import { useMemo } from 'react';
import { formatReportAmount } from '~/kit/figures/formats';
import { saleBillFilterParams } from '~/kit/filters/sale-bill-filters';
import type { AskedPeriod } from '~/kit/report/ask-in-parts';
import { useReportAnswer } from '~/kit/report/report-answer';
import { useReportPeriod } from '~/kit/report/report-period';
import { useSearchPatch } from '~/kit/report/report-search';
import { isGroupRow, type ReportRow } from '~/kit/report/report-view';
import { StockVariantScreen } from '~/kit/report/stock-variant-screen';
import { askNamedParts } from '~/reports/lines/named-parts';
import { booksQuery } from '~/runtime/books/call-books';
import type { AskingQuery } from '~/runtime/books/last-answer';
import { groupTurnoverColumns, groupTurnoverKinds } from './columns';
import { GroupTurnoverFields } from './group-turnover-fields';
import { joinTurnovers, NO_TURNOVER } from './joined-turnover';
import { buildGroupTurnoverView, chosenTurnover, groupTurnoverOptions } from './model';
import { groupTurnoverPaper, maxPrintedGroupColumns } from './paper';
import {
  type GroupTurnoverSearch,
  groupTurnoverHideable,
  groupTurnoverSortKeys,
  parseGroupTurnoverSearch,
  AppReportsAnalyticalReportsPartyProductGroupTurnoverRoute as Route,
} from './route';

export function Screen() {
  const search = Route.useSearch();
  const { kind, unit, groups, rep, area, view: shape, q, sort, pay, gst } = search;
  const { title, party, parties } = groupTurnoverKinds[kind];
  const patch = useSearchPatch(parseGroupTurnoverSearch);
  const navigate = useNavigate();
  const period = useReportPeriod(search, patch);
  const { start, end } = period;
  // `NO_TURNOVER` stands in until there is an answer. Being one shared constant, it keeps its
  // identity between renders, so the memos below are not rebuilt each time. The flag is true only
  // once both dates are known.
  const { answer: data = NO_TURNOVER, state } = useReportAnswer(
    groupTurnoverQuery({ start_date: start, end_date: end }, search),
    Boolean(start && end),
  );
  // Groups, representatives, areas, unit and view are applied here and are not part of the query,
  // so changing them reworks the answer at hand under the same query key.
  const turnover = useMemo(
    () => chosenTurnover(data, { kind, unit, groups, rep, area, view: shape }),
    [data, kind, unit, groups, rep, area, shape],
  );
  // May hold fewer than `turnover.groups`: the screen limits its columns, while paper gets all the
  // groups.
  const { columns } = turnover;
  const table = useMemo(
    () => groupTurnoverColumns(turnover, { kind, view: shape, unit }),
    [turnover, kind, shape, unit],
  );
  const view = useMemo(
    () => buildGroupTurnoverView(turnover.lines, { view: shape, q, sort }, table),
    [turnover, shape, q, sort, table],
  );
  // Made from the whole answer and not from the narrowed turnover, so that choosing one area does
  // not take the others out of the fields.
  const options = useMemo(() => groupTurnoverOptions(data), [data]);
  const ofAreas = shape === 'summary';
  const things = ofAreas ? 'areas' : parties;
  const count = countedOf(view.lines.length, things);
  // Counts the headings among the rows; with none, the status leaves out the part about areas.
  const areas = view.rows.filter(isGroupRow).length;

  // Headings do not open, and a line without a hidden party does nothing when it stands outside
  // the area view.
  const open = (row: ReportRow) => {
    if (isGroupRow(row)) return;
    if (ofAreas) {
      // The opened area takes the place of any areas chosen before, in capitals as the search
      // holds them. `at`, `sel` and `sort` are emptied so that what was set among areas does not
      // carry over to the parties.
      const ofArea = { view: 'detail' as const, area: [row.name.toUpperCase()] };
      void navigate({ to: '.', search: { ...search, ...ofArea, at: '', sel: [], sort: '' } });
    } else if (row.hidden?.party) {
      // As here, goods count once they are billed.
      const of = { start_date: start, end_date: end, party: row.hidden.party, billed: true };
      // Only the sales report is handed the payment and GST choices, as they filter sale bills;
      // purchases get the period and party alone.
      if (kind === 'sales') {
        void navigate({
          to: '/reports/analytical-reports/customer-vs-product-sales',
          search: { ...of, view: 'group', pay, gst },
        });
      } else {
        void navigate({
          to: '/reports/analytical-reports/supplier-vs-product-purchases',
          search: { ...of, view: 'summary' },
        });
      }
    }
  };

  return (
    <StockVariantScreen
      title={title}
      help={<Help />}
      prefix="grpturn"
      search={search}
      patch={patch}
      fields={<GroupTurnoverFields {...{ search, patch, period, options }} loading={state.loading} />}
      findPlaceholder={ofAreas ? 'Area…' : 'Party, area…'}
      things={things}
      table={table}
      view={view}
      sortKeys={[...groupTurnoverSortKeys, ...columns.map(({ key }) => key)]}
      hideable={groupTurnoverHideable}
      {...state}
      emptyText="Nothing recorded for these choices."
      totalLabel={`Totals · ${count}`}
      status={
        <>
          <span>
            {count}
            {areas > 0 && ` in ${counted(areas, 'area')}`}
          </span>
          <span>
            {counted(turnover.groups.length, 'group')}
            {columns.length < turnover.groups.length &&
              `, the ${columns.length} with the largest turnover as columns`}
          </span>
          <span>Turn-over {formatReportAmount(view.totals.turnover)}</span>
          <span>Quantities {unit === 'kg' ? 'in Lts/Kgs' : 'in Unit/Pc'}</span>
          {turnover.groups.length > maxPrintedGroupColumns && (
            <span>
              {counted(turnover.groups.length, 'group prints', 'groups print')} a line each under every party
            </span>
          )}
        </>
      }
      onOpen={open}
      openLabel={ofAreas ? 'Parties of area' : `${party}'s report`}
      prints={printed => [
        groupTurnoverPaper(printed, {
          groups: turnover.groups,
          search,
          things,
          // An area in the address that the answer does not know has no option, so its raw value
          // is printed.
          areaName: name => options.areas.find(({ value }) => value === name)?.label ?? name,
        }),
      ]}
    />
  );
}

/**
 * Whatever narrows the answer at its source has to be in `choice`, which goes both into the key
 * and into each request. A filter sent but left out of the key would let one choice show the
 * answer of another.
 */
function groupTurnoverQuery(period: AskedPeriod, search: GroupTurnoverSearch) {
  const { kind, mfr, who } = search;
  // Companies travel as the text of a JSON list, so names with commas stay whole and no choice
  // becomes `[]`. Purchases ask for suppliers whatever `who` says.
  const choice = {
    kind,
    companies: JSON.stringify(mfr),
    party_type: kind === 'purchases' ? ('supplier' as const) : who,
    ...saleBillFilterParams(search),
  };
  return {
    queryKey: [partyProductAnalysisApi.groupTurnover.path, period, choice],
    // `askNamedParts` calls `ask` with the dates of a part of the period, so each request has the
    // same choices and differs only in its dates. `joinTurnovers` then makes one turnover of the
    // parts.
    queryFn: async (asking?: AskingQuery) => {
      const ask = (part: AskedPeriod) =>
        booksQuery(partyProductAnalysisApi.groupTurnover, { query: { ...choice, ...part } });
      const { names, parts } = await askNamedParts(period, ask, asking);
      return joinTurnovers(names, parts);
    },
  };
}

/**
 * The 8 in this text is typed out, so it has to be changed together with `maxPrintedGroupColumns`.
 */
function Help() {
  return (
    <>
      <p>
        What each customer took of every product group: sales less returns, and less what was bought from the
        customer. Of suppliers: purchases less returns. Turn-Over is the billed value with GST. Mnfg. narrows
        to the groups of some companies.
      </p>
      <p>
        Up to 8 groups print as columns, more of them under each party. Enter on an area lists its parties, on
        a party its products. F2 marks lines; F10 then prints only the marked ones.
      </p>
    </>
  );
}
