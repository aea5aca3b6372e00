import { useNavigate, useRouter } from '@tanstack/react-router';
import { counted, formatMoney } from '@zarvo/values/format';
import { useMemo, useState } from 'react';
import { focusWhen } from '~/kit/keyboard/focus-rules';
import { useLastDays, useLongReportAnswer } from '~/kit/report/report-answer';
import { useReportPeriod } from '~/kit/report/report-period';
import { useSearchPatch } from '~/kit/report/report-search';
import { plainView } from '~/kit/report/report-view';
import { useOnceShown } from '~/kit/report/shown-answer';
import { StockVariantScreen } from '~/kit/report/stock-variant-screen';
import { useViewInSteps } from '~/kit/report/view-in-steps';
import { rememberRegister } from '~/runtime/navigation/register-return';
import { isReadOnlyRuntime } from '~/runtime/session/runtime-config';
import { useRuntime } from '~/runtime/session/runtime-provider';
import { calendarDate } from '~/runtime/working-date';
import { registerColumns, registerLeadColumns, registerRowClass } from './columns';
import { RegisterHelp } from './help';
import {
  billNames,
  buildInvoiceRegister,
  invoiceRegisterTitle,
  newEntryRouteOfType,
  type RegisterRow,
} from './model';
import { checkListPaper, registerPaper } from './print';
import { printMarkedBills } from './print-marked-bills';
import { RegisterChoices } from './register-choices';
import { listedDocuments, ratedDocuments } from './register-query';
import { RegisterTools } from './register-tools';
import {
  type InvoiceRegisterSearch,
  invoiceOptionalColumns,
  invoiceSortKeys,
  parseInvoiceRegisterSearch,
} from './route';

const NO_ROWS: RegisterRow[] = [];

interface BillRegisterProps {
  search: InvoiceRegisterSearch;
  /** Lists what bills were before each change, instead of the bills. */
  changed?: boolean;
}

export function BillRegister({ search, changed = false }: BillRegisterProps) {
  const { invoice_types: types, book, mode, category, q, sort } = search;
  const patch = useSearchPatch(parseInvoiceRegisterSearch);
  const period = useReportPeriod(search, patch, changed ? calendarDate() : undefined);
  const { start, end } = period;
  const navigate = useNavigate();
  const router = useRouter();
  const readOnly = isReadOnlyRuntime(useRuntime());
  const [active, setActive] = useState<RegisterRow>();

  const query = { start_date: start, end_date: end, types };
  // A marked bill may stand anywhere in the list, as the one that the user comes back to: then it is read as a whole.
  const lastDays = useLastDays(search.at || search.sel.join(), period);
  const begins = lastDays && !changed && sort.startsWith('-date');
  const { answer, state } = useLongReportAnswer(
    listedDocuments(query, changed),
    Boolean(start && end),
    begins ? listedDocuments({ ...query, start_date: lastDays }, changed) : undefined,
  );
  const answered = answer ?? NO_ROWS;
  const choices = { book, mode, category, sort, q };
  const { view: summary, shown, isLate } = useViewInSteps(answered, choices, buildInvoiceRegister);
  const view = useMemo(
    () => ({
      ...plainView(summary.rows, summary.totals),
      meant: summary.meant,
      listed: answered,
      filled: summary.filled,
    }),
    [summary, answered],
  );
  const table = useMemo(() => registerColumns(summary, changed), [summary, changed]);
  const newEntry = readOnly || changed ? null : newEntryRouteOfType(types);
  const canEdit = !changed && !readOnly;

  const open = ({ id }: { id: string }) => {
    rememberRegister(router, id);
    const to = changed ? '/transactions/altered-invoices/$invoiceId' : '/transactions/invoices/$invoiceId';
    void navigate({ to, params: { invoiceId: id } });
  };
  const edit = async ({ id }: RegisterRow) => {
    await patch({ at: id });
    await navigate({ to: '/transactions/invoices/$invoiceId/edit', params: { invoiceId: id } });
  };
  const isWhole = answer !== undefined && !state.loading && !isLate;
  const printBills = useOnceShown(() => printMarkedBills(summary.rows, active, search));

  return (
    <StockVariantScreen
      title={invoiceRegisterTitle(types, changed)}
      help={<RegisterHelp changed={changed} />}
      prefix="bills"
      search={search}
      patch={patch}
      choicesLabel="Register choices"
      fields={<RegisterChoices {...{ search, patch, period, summary, changed, isWhole }} />}
      findPlaceholder="Bill no, party, place, phone…"
      beginsAtFind={!changed}
      things="bills"
      table={table}
      view={view}
      sortKeys={invoiceSortKeys}
      hideable={
        answer ? invoiceOptionalColumns.filter(key => summary.filled[key]?.listed) : invoiceOptionalColumns
      }
      widthKey={changed ? 'changed-bills' : 'bill-register'}
      pinned={registerLeadColumns(changed)}
      {...state}
      loading={state.loading || (isLate && 'soon')}
      sought={shown.q}
      emptyText={emptyText(answered.length > 0, changed)}
      totalLabel=""
      status={
        <span>
          {counted(summary.rows.length, 'bill')} · Net {formatMoney(summary.totals.net)}
        </span>
      }
      markedText={changed ? 'only these' : 'these bills'}
      rowClass={registerRowClass}
      onActiveChange={setActive}
      onOpen={open}
      openLabel="Open bill"
      jumpText={row => jumpText(row, sort)}
      namesOf={billNames}
      keys={{
        details: canEdit
          ? { run: () => active && void edit(active), when: focusWhen.list, enabled: summary.rows.length > 0 }
          : undefined,
        new: newEntry ? () => void navigate(newEntry) : undefined,
        ...(!changed && { print: { run: printBills, enabled: summary.rows.length > 0 } }),
      }}
      legend={canEdit ? [['details', 'Edit']] : []}
      printLabel={changed ? 'Print list' : 'Print bills'}
      printTools={work => <RegisterTools {...{ search, patch, changed, newEntry, printBills, ...work }} />}
      prints={printed => {
        if (changed || !search.list) return [registerPaper(printed, search, changed)];
        return ratedDocuments(query).then(bills => [checkListPaper(printed, search, bills)]);
      }}
    />
  );
}

/** The text of a row that typed letters look for: the one that the list is sorted by. */
function jumpText(row: RegisterRow, sort: string): string {
  if (/^-?party/.test(sort)) return row.party;
  return /^-?place/.test(sort) ? row.place : row.number;
}

function emptyText(hasRows: boolean, changed: boolean): string {
  if (hasRows) return 'No bills match these choices.';
  return changed ? 'No bills were changed in this period.' : 'No bills in this period.';
}
