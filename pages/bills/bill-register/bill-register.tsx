import { useNavigate, useRouter } from '@tanstack/react-router';
import { readDocumentRegister } from '@zarvo/native-contract/books/documents/document-register';
import { useMemo, useRef, useState } from 'react';
import { formatCount, formatReportAmount } from '~/kit/figures/formats';
import { ReportGrid } from '~/kit/grid/report-grid';
import { focusWhen } from '~/kit/keyboard/focus-rules';
import { useScreenKeys } from '~/kit/keyboard/screen-keys';
import { KeyLegend } from '~/kit/legend/key-legend';
import { usePrintOnDemand } from '~/kit/report/print-on-demand';
import { useReportAnswer } from '~/kit/report/report-answer';
import { useReportPeriod } from '~/kit/report/report-period';
import { useSearchPatch } from '~/kit/report/report-search';
import report from '~/kit/report/stock-variant-screen.module.css';
import { ErrorLine } from '~/kit/screen/error-line';
import { useLiveRefresh } from '~/kit/screen/live-refresh';
import { WorkbenchHeader } from '~/kit/screen/workbench-header';
import { tellWhenSlow } from '~/kit/toast/tell-when-slow';
import { toast } from '~/kit/toast/toast';
import { printViewUrl } from '~/runtime/bills/print-addresses';
import { errorMessage } from '~/runtime/books/api-error';
import { booksQuery } from '~/runtime/books/call-books';
import { keyText } from '~/runtime/keyboard/key-text';
import { rememberRegister } from '~/runtime/navigation/register-return';
import { PageTitle } from '~/runtime/page-title';
import { formatSortSpec, parseSortSpec, toggleSortKey } from '~/runtime/search/sort-keys';
import { isReadOnlyRuntime } from '~/runtime/session/runtime-config';
import { useRuntime } from '~/runtime/session/runtime-provider';
import { calendarDate } from '~/runtime/working-date';
import { halfPaperParams } from '../print-choices';
import { printView } from '../print-view';
import { registerColumns, registerLeadColumns, registerRowClass } from './columns';
import { RegisterHelp } from './help';
import {
  filterInvoiceRegister,
  invoiceRegisterTitle,
  isInvoiceColumnShown,
  markedRows,
  newEntryRouteOfType,
  type RegisterRow,
  summariseInvoiceRegister,
} from './model';
import { registerPrint } from './print';
import { RegisterChoices } from './register-choices';
import { RegisterTools } from './register-tools';
import { type InvoiceRegisterSearch, invoiceSortKeys, parseInvoiceRegisterSearch } from './route';

const BILL_PRINT_LIMIT = 200;
const NO_ROWS: RegisterRow[] = [];
const rowKey = (row: RegisterRow) => row.id;

interface BillRegisterProps {
  search: InvoiceRegisterSearch;
  /** Lists what bills were before each change, instead of the bills. */
  changed?: boolean;
}

export function BillRegister({ search, changed = false }: BillRegisterProps) {
  const { invoice_types: types, book, mode, category, q, hide, show, page_size, at } = search;
  const patch = useSearchPatch(parseInvoiceRegisterSearch);
  const period = useReportPeriod(search, patch, changed ? calendarDate() : undefined);
  const { start, end } = period;
  const navigate = useNavigate();
  const router = useRouter();
  const readOnly = isReadOnlyRuntime(useRuntime());
  const grid = useRef<HTMLDivElement>(null);
  const [active, setActive] = useState<RegisterRow>();
  useLiveRefresh();

  const query = { start_date: start, end_date: end, types, changed: changed ? 'true' : '' };
  const { answer, state } = useReportAnswer(
    booksQuery(readDocumentRegister, { query }),
    Boolean(start && end),
  );
  const answered = answer?.data ?? NO_ROWS;
  const filtered = useMemo(
    () => filterInvoiceRegister(answered, { book, mode, category, sort: search.sort }),
    [answered, book, mode, category, search.sort],
  );
  const summary = useMemo(() => summariseInvoiceRegister(filtered, q), [filtered, q]);
  const isShown = useMemo(() => isInvoiceColumnShown(summary, { hide, show }), [summary, hide, show]);
  const columns = useMemo(() => registerColumns(summary, isShown, changed), [summary, isShown, changed]);
  const sort = useMemo(() => parseSortSpec(search.sort, invoiceSortKeys), [search.sort]);
  const selected = useMemo(() => new Set(search.sel), [search.sel]);
  const marked = useMemo(() => markedRows(summary.rows, search.sel), [summary.rows, search.sel]);
  const title = invoiceRegisterTitle(types, changed);
  const newEntry = readOnly || changed ? null : newEntryRouteOfType(types);

  const toggle = ({ id }: RegisterRow) =>
    void patch(({ sel }) => ({ sel: sel.includes(id) ? sel.filter(other => other !== id) : [...sel, id] }));
  const toggleAll = () => {
    const listed = new Set(summary.rows.map(rowKey));
    const others = search.sel.filter(id => !listed.has(id));
    void patch({ sel: marked.length === listed.size ? others : [...others, ...listed] });
  };
  const open = async ({ id }: RegisterRow) => {
    // The way back then leads to this row.
    await patch({ at: id });
    rememberRegister(id, router.history.location.href);
    const to = changed ? '/transactions/altered-invoices/$invoiceId' : '/transactions/invoices/$invoiceId';
    await navigate({ to, params: { invoiceId: id } });
  };
  const edit = async ({ id }: RegisterRow) => {
    await patch({ at: id });
    await navigate({ to: '/transactions/invoices/$invoiceId/edit', params: { invoiceId: id } });
  };
  const printBills = () => {
    const current = active && summary.rows.includes(active) ? [active] : [];
    const bills = marked.length ? marked : current;
    if (!bills.length) {
      toast.info('Mark the bills to print with F2, or move to one.');
      return;
    }
    if (bills.length > BILL_PRINT_LIMIT) {
      toast.warning(`Print at most ${BILL_PRINT_LIMIT} bills at a time; mark fewer.`);
      return;
    }
    const layout = { ...(page_size && { page_size }), ...halfPaperParams() };
    const printing = printView(printViewUrl(bills.map(rowKey), layout));
    tellWhenSlow('Printing the bills…', printing).catch((error: unknown) => {
      toast.error(errorMessage(error));
    });
  };

  const {
    print: printList,
    exportReport,
    printout,
  } = usePrintOnDemand(() => [registerPrint(summary, search, changed)]);
  useScreenKeys({
    details:
      changed || readOnly
        ? undefined
        : { run: () => active && void edit(active), when: focusWhen.list, enabled: summary.rows.length > 0 },
    markAll: toggleAll,
    new: newEntry ? () => void navigate(newEntry) : undefined,
    print: changed ? printList : { run: printBills, enabled: summary.rows.length > 0 },
    export: exportReport,
  });

  return (
    <div className={report.screen}>
      <PageTitle title={title} />
      <WorkbenchHeader title={title} help={<RegisterHelp changed={changed} />}>
        <RegisterTools
          {...{ search, patch, summary, isShown, changed, newEntry, exportReport, printBills, printList }}
        />
      </WorkbenchHeader>
      <RegisterChoices {...{ search, patch, period, summary, changed, grid }} />
      <ErrorLine error={state.error} />
      <ReportGrid
        label={title}
        widthKey={changed ? 'changed-bills' : 'bill-register'}
        columns={columns}
        rows={summary.rows}
        rowKey={rowKey}
        selected={selected}
        onToggle={toggle}
        onOpen={row => void open(row)}
        activeKey={at}
        onActiveChange={setActive}
        autoFocus={at !== ''}
        loading={state.loading}
        jumpText={row => jumpText(row, sort[0]?.key)}
        sort={sort}
        onSort={(key, adding) =>
          void patch({ sort: formatSortSpec(toggleSortKey(sort, key, adding, key === 'net')) })
        }
        rowClass={registerRowClass}
        emptyText={emptyText(answered.length > 0, changed)}
        belowRem={3}
        pinned={registerLeadColumns(changed)}
        pinnedEnd={1}
        gridRef={grid}
      />
      <div className={report.status}>
        <span>
          {formatCount(summary.rows.length)} bills · Net ₹{formatReportAmount(summary.totals.net)}
        </span>
        {marked.length > 0 && (
          <span>
            {formatCount(marked.length)} marked — {keyText('print')} prints{' '}
            {changed ? 'only these' : 'these bills'}
          </span>
        )}
        {state.updating && <span>Updating…</span>}
      </div>
      <KeyLegend
        keys={[
          'move',
          'jump',
          ['open', 'Open bill'],
          ...(changed || readOnly ? [] : [['details', 'Edit'] as const]),
          'mark',
          'markAll',
          ['print', changed ? 'Print list' : 'Print bills'],
          'back',
        ]}
      />
      {printout}
    </div>
  );
}

/** Letters lead to what the list is sorted by. */
function jumpText(row: RegisterRow, sortedBy: string | undefined): string {
  if (sortedBy === 'party') return row.party;
  return sortedBy === 'place' ? row.place : row.number;
}

function emptyText(hasRows: boolean, changed: boolean): string {
  if (hasRows) return 'No bills match these choices.';
  return changed ? 'No bills were changed in this period.' : 'No bills in this period.';
}
