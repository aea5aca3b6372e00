/*
 * Shows the unpaid bills of customers, suppliers or farmers by age, in groups, as on a date.
 * Choices of party, grouping, date and boundaries go to the server; search text and sort are
 * applied here. The answer is kept together with the boundaries it was asked with, and the columns
 * are made from those. Boundaries that do not fit stop the query and the print and show their
 * problem as the error.
 */
import { useNavigate } from '@tanstack/react-router';
import { getBillAgeing } from '@zarvo/native-contract/books/reports/outstanding/bill-ageing';
import { counted, countedOf, formatDate } from '@zarvo/values/format';
import { compareCodeOrder } from '@zarvo/values/text-order';
import { useMemo } from 'react';
import { Checkbox } from '~/kit/fields/checkbox';
import { NumberRow } from '~/kit/fields/number-row';
import { SelectField } from '~/kit/fields/select';
import { formatFixedAmount } from '~/kit/figures/formats';
import { ReportMultiSelect } from '~/kit/filters/report-multi-select';
import type { PrintedList, ReportPaper } from '~/kit/report/list-prints';
import { shownQuery, useReportAnswer } from '~/kit/report/report-answer';
import { AsOnField, useReportDate } from '~/kit/report/report-period';
import { useSearchPatch } from '~/kit/report/report-search';
import { isGroupRow, type ReportLine, type ReportRow } from '~/kit/report/report-view';
import { StockVariantScreen } from '~/kit/report/stock-variant-screen';
import { booksQuery } from '~/runtime/books/call-books';
import { boundariesProblem, type DayBoundaries, dayBoundaryKeys, MOST_DAYS } from '../day-boundaries';
import { billAgeingColumns } from './columns';
import { buildBillAgeingLines, toBillAgeingLines } from './model';
import {
  billAgeingGroupByOptions,
  billAgeingHideable,
  billAgeingPartyOptions,
  billAgeingSortKeys,
  parseBillAgeingSearch,
  AppReportsSpecialReportsBillAgeingRoute as Route,
} from './route';

/**
 * What the screen keeps of an answer: the lines ready for the view, the groups that can be chosen,
 * and the server's word on who was left out.
 */
interface Aged {
  lines: ReportLine[];
  groups: string[];
  leftOut: string;
  /** The boundaries that the lines' ranges were made by; none before the first answer. */
  boundaries?: DayBoundaries;
}

/**
 * One constant object, so its empty lines stay the same array between renders and the memos below
 * hold.
 */
const NONE: Aged = { lines: [], groups: [], leftOut: '' };

export function Screen() {
  const search = Route.useSearch();
  const { party, by, groups, unassigned, b1, b2, b3, b4, q, sort, at } = search;
  const patch = useSearchPatch(parseBillAgeingSearch);
  const navigate = useNavigate();
  const period = useReportDate(search.as_on, as_on => void patch({ as_on }));
  const { end } = period;
  // A text that says what is wrong with the boundaries, or nothing when they can be used.
  const problem = boundariesProblem(search);
  // The list of groups is sent as JSON text and the flag as the word true or false, not as an
  // array and a boolean.
  const query = {
    as_on_date: end,
    party_type: party,
    group_by: by,
    groups: JSON.stringify(groups),
    include_unassigned: unassigned ? 'true' : 'false',
    b1,
    b2,
    b3,
    b4,
  } as const;
  // The boundaries are stored with the lines in the same step, since the figures r1 to r5 mean
  // nothing without them. No query is asked without a date or with boundaries that do not fit.
  const { answer = NONE, state } = useReportAnswer(
    shownQuery(
      booksQuery(getBillAgeing, { query }),
      ({ data, groups: found, left_out }): Aged => ({
        lines: toBillAgeingLines(data),
        groups: found,
        leftOut: left_out,
        boundaries: { b1, b2, b3, b4 },
      }),
    ),
    end !== '' && !problem,
  );
  // Taken from the answer first, so that lines made with 30 days do not stand under a title of 45
  // that has just been typed. Before the first answer the address stands in.
  const { lines, boundaries = search } = answer;
  // One line with a number is enough to show the column. It looks at the loaded lines, not the
  // found ones, so the column does not come and go while someone types a search.
  const hasMobiles = useMemo(() => lines.some(({ text }) => text.mobile), [lines]);
  const table = useMemo(() => billAgeingColumns(boundaries, hasMobiles), [boundaries, hasMobiles]);
  const view = useMemo(() => buildBillAgeingLines(lines, { q, sort }, table), [lines, q, sort, table]);

  const groupWord = by === 'area' ? 'area' : 'representative';
  const groupsLabel = by === 'area' ? 'Areas' : 'Representatives';
  const leftOut = answer.leftOut && `Left out, since they have no ${groupWord}: ${answer.leftOut}`;
  const partyLabel = billAgeingPartyOptions.find(({ value }) => value === party)?.label ?? '';
  // Joins the groups of the answer with those chosen in the address. A chosen group that the
  // answer does not have stays in the list this way and can still be taken out; the set removes
  // doubles.
  const choices = [...new Set([...answer.groups, ...groups])].sort(compareCodeOrder);

  // Group headings are rows too, but have no account to open. The ledger starts at the start of
  // the period, or at the as-on date itself if no start is known.
  const open = (row: ReportRow) => {
    if (isGroupRow(row)) return;
    const account = { account: row.id, start_date: period.start || end, end_date: end };
    void navigate({ to: '/reports/financial-reports/ledger', search: account });
  };
  // The paper names what shapes the list: grouping, chosen groups, search text, and an order other
  // than by name. For parties without a group it says either that they are included or who was
  // left out. When some were left out, no empty text is given here, so that the paper does not
  // claim there are no unsettled bills.
  const paper = ({ total, marked, find, order }: PrintedList<ReportLine>): ReportPaper => ({
    title: `${partyLabel.toUpperCase()} BILLS AGEING STATEMENT`,
    lines: [{ label: `As On # ${formatDate(end)}`, value: marked }],
    choices: [
      by === 'representative' ? 'Grouped by representative' : '',
      groups.length ? `${groupsLabel} : ${groups.join(', ')}` : '',
      unassigned ? `Parties with no ${groupWord} included` : leftOut,
      find,
      sort === 'party' ? '' : order,
    ],
    totals: [{ ...total, label: 'Grand Totals' }],
    ...(!leftOut && { emptyText: `No unsettled ${partyLabel.toLowerCase()} bills for these choices.` }),
  });

  // Another party kind goes back to grouping by area and drops groups and marks, which belonged to
  // the old list; another grouping drops the groups. Typed days are cut to whole numbers. The
  // status counts groups as the rows that are not lines: 15 rows with 12 parties make 3 areas. The
  // problem of the boundaries is spread last, so it replaces the error of the query and takes away
  // the retry, which could not help.
  return (
    <StockVariantScreen
      title="Bill Ageing"
      help={HELP}
      prefix="bill-ageing"
      search={search}
      patch={patch}
      fields={
        <>
          <SelectField
            label="Party"
            fieldWidth="10rem"
            data-autofocus={at ? undefined : ''}
            value={party}
            options={billAgeingPartyOptions}
            onValueChange={value => void patch({ party: value, by: 'area', groups: [], sel: [] })}
          />
          {party === 'customer' && (
            <SelectField
              label="Group"
              fieldWidth="11rem"
              value={by}
              options={billAgeingGroupByOptions}
              onValueChange={value => void patch({ by: value, groups: [] })}
            />
          )}
          <AsOnField prefix="bill-ageing" period={period} onDate={as_on => void patch({ as_on })} />
          <NumberRow
            label="Days"
            keys={dayBoundaryKeys}
            values={search}
            max={MOST_DAYS}
            nameOf={place => `Age boundary ${place} (days)`}
            onValueChange={(key, days) => void patch({ [key]: Math.trunc(days) })}
          />
          <ReportMultiSelect
            dense
            label={groupsLabel}
            allLabel="* All"
            value={groups}
            options={choices.map(value => ({ value, label: value }))}
            loading={state.loading}
            onChange={chosen => void patch({ groups: chosen })}
          />
          <Checkbox
            label={`No ${groupWord}`}
            checked={unassigned}
            onCheckedChange={checked => void patch({ unassigned: checked })}
          />
        </>
      }
      findPlaceholder="Party, mobile, area…"
      things="parties"
      pinned={1}
      table={table}
      view={view}
      sortKeys={billAgeingSortKeys}
      hideable={hasMobiles ? billAgeingHideable : []}
      onOpen={open}
      openLabel="Ledger"
      jumpLabel="Jump to party"
      emptyText={(!lines.length && leftOut) || 'No unsettled bills for these choices.'}
      status={
        <>
          <span>
            {counted(view.lines.length, 'party')} in{' '}
            {countedOf(view.rows.length - view.lines.length, groupsLabel.toLowerCase())}
          </span>
          <span>Outstanding {formatFixedAmount(view.totals.closing ?? 0)}</span>
          {leftOut && lines.length > 0 && <span>{leftOut}</span>}
        </>
      }
      printable={!problem}
      prints={printed => [paper(printed)]}
      {...state}
      {...(problem && { error: problem, retry: undefined })}
    />
  );
}

/**
 * Explains the rules of settling and ageing that the figures follow but the columns cannot show.
 * As the text counts both days, a bill of 1 April is 30 days old on 30 April and still belongs to
 * a range of 0 - 30.
 */
const HELP = (
  <>
    <p>
      Each party's unsettled bills as on the date, in five age ranges. Receipts, payments and other entries
      settle the oldest bills first. Last year's unpaid bills keep their age; what else an opening balance
      holds ages from the start of the financial year. Age is the days from the bill to the as-on date,
      counting both days.
    </p>
    <p>
      What you pay a customer settles first what you owe him, and makes his old bills no younger. A cheque
      that came back is entered as a payment of its amount out of the same bank, within 30 days: its bills are
      then open again.
    </p>
    <p>
      Type the four day boundaries; a zero leaves its range unused. Parties with no area are left out unless
      No area is ticked.
    </p>
    <p>
      Click a column title to sort within the areas; Creditors/Debtors St. (7 A) has all parties in one list,
      to see who owes most. F2 marks parties and F10 then prints only them; F8 marks all. Enter opens the
      party's ledger.
    </p>
  </>
);
