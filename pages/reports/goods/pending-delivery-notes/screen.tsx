/*
 * Shows goods that moved on a challan and that no bill has taken yet, under their suppliers. The
 * search in the address holds the choices: the kind and the period go into the query, while the
 * suppliers, the find text and the sort only reshape the rows already answered. The controls write
 * through `patch`, and the changed search then runs the same path again.
 */
import {
  getPendingDeliveryNotes,
  type PendingDeliveryNote,
} from '@zarvo/native-contract/books/reports/goods/pending-delivery-notes';
import { counted } from '@zarvo/values/format';
import { useMemo } from 'react';
import { SelectField } from '~/kit/fields/select';
import { formatFixedAmount } from '~/kit/figures/formats';
import { ReportMultiSelect } from '~/kit/filters/report-multi-select';
import { dateRangeLine } from '~/kit/report/print/print-model';
import { useReportAnswer } from '~/kit/report/report-answer';
import { PeriodFields, useReportPeriod } from '~/kit/report/report-period';
import { useSearchPatch } from '~/kit/report/report-search';
import { isGroupRow, type ReportRow } from '~/kit/report/report-view';
import { StockVariantScreen } from '~/kit/report/stock-variant-screen';
import { useOpenStockLedger } from '~/reports/stock/open-stock-ledger';
import { booksQuery } from '~/runtime/books/call-books';
import { pendingDeliveryColumns } from './columns';
import { buildPendingDeliveryLines, isUnpriced, pendingDeliveryParties } from './model';
import {
  parsePendingDeliverySearch,
  pendingDeliveryKindOptions,
  pendingDeliveryOptionalColumns,
  pendingDeliverySortKeys,
  AppReportsSpecialReportsPendingDeliveryNotesRoute as Route,
} from './route';

/**
 * One shared array for the time without an answer. A new `[]` on each render would change the
 * memo's dependency and rebuild the view every time.
 */
const NO_ROWS: PendingDeliveryNote[] = [];
const PREFIX = 'pending-dc';

/**
 * A new kind brings other rows, so its field also empties `party`, `sel` and `at`, which refer to
 * the old ones. Choosing suppliers empties only `sel`. The kind field asks for the focus only when
 * `at` is empty.
 */
export function Screen() {
  const search = Route.useSearch();
  const { kind, party, q, sort, at } = search;
  const patch = useSearchPatch(parsePendingDeliverySearch);
  const openLedger = useOpenStockLedger();
  const period = useReportPeriod(search, patch);
  // The query, the ledger and the printed date line all take these two dates rather than those in
  // `search`, so they agree with each other.
  const { start, end } = period;
  // The flag is true only when both dates are filled. Suppliers aren't part of the query, so
  // choosing one needs no new answer.
  const { answer, state } = useReportAnswer(
    booksQuery(getPendingDeliveryNotes, {
      query: { start_date: start, end_date: end, business_purpose: kind },
    }),
    Boolean(start && end),
  );
  const rows = answer?.data.rows ?? NO_ROWS;
  // Lists the single choices instead of `search`, so that a change of `at` alone doesn't rebuild
  // the lines.
  const view = useMemo(
    () => buildPendingDeliveryLines(rows, { kind, party, q, sort }, pendingDeliveryColumns),
    [rows, kind, party, q, sort],
  );
  // Headings stand among the rows of the view, one counted per supplier, whereas `view.count` is
  // shown as the number of lines.
  const suppliers = view.rows.filter(isGroupRow).length;

  return (
    <StockVariantScreen
      title="Pending DC List"
      help={HELP}
      prefix={PREFIX}
      search={search}
      patch={patch}
      things="lines"
      fields={
        <>
          <SelectField
            id={`${PREFIX}-kind`}
            label="Purch./Returns"
            fieldWidth="14rem"
            data-autofocus={at ? undefined : ''}
            value={kind}
            options={pendingDeliveryKindOptions}
            onValueChange={value => void patch({ kind: value, party: [], sel: [], at: '' })}
          />
          <PeriodFields prefix={PREFIX} period={period} patch={patch} />
          <ReportMultiSelect
            dense
            label="Supplier"
            allLabel="* All"
            value={party}
            options={pendingDeliveryParties(rows, kind)}
            onChange={chosen => void patch({ party: chosen, sel: [] })}
          />
        </>
      }
      findPlaceholder="Item, D.C. number…"
      table={pendingDeliveryColumns}
      view={view}
      sortKeys={pendingDeliverySortKeys}
      hideable={pendingDeliveryOptionalColumns}
      {...state}
      emptyText={rows.length ? 'No pending D.C. lines match these choices.' : 'No pending D.C. found.'}
      status={
        <>
          <span>
            {counted(view.count, 'line')} · {counted(suppliers, 'supplier')}
          </span>
          <span>Total value {formatFixedAmount(view.totals.amount ?? 0)}</span>
        </>
      }
      unvalued={{
        count: view.lines.filter(isUnpriced).length,
        // Gives 1 or 0, so that adding up works as counting: three lines of which two are unpriced
        // make 2.
        countOf: line => Number(isUnpriced(line)),
        line: 'line',
        lacks: 'price',
        sums: 'the value',
      }}
      jumpsToGroups
      onOpen={row => {
        // A supplier's heading has no item, and a line can lack one too. Neither has a ledger to
        // open.
        if (isGroupRow(row) || !row.item) return;
        openLedger(row, start, end);
      }}
      prints={({ total, marked, find, order }) => [
        {
          title: 'PENDING DC STATEMENT',
          lines: [{ label: dateRangeLine(start, end), value: marked }],
          choices: [kind === 'purchase' ? '' : 'Returns', find, order],
          groupLabel: (row: ReportRow) => (isGroupRow(row) ? row.label : undefined),
          totals: [{ ...total, label: 'Total Stock Value :' }],
          emptyText: 'No pending D.C. found.',
        },
      ]}
    />
  );
}

/**
 * `Screen` reads this only when it renders, after the module has loaded, so it can stand below it.
 */
const HELP = (
  <>
    <p>
      Goods received on a delivery challan, or sent back on a return challan, and not yet billed. Units are
      what no bill has taken yet, Amount is their value at the challan's price.
    </p>
    <p>
      A column title sorts within the suppliers. F2 marks lines; F10 prints only the marked lines, otherwise
      every line. Enter opens the item's stock ledger.
    </p>
  </>
);
