/*
 * Shows the requests of a period in the shared report screen and opens the record that a request
 * made or changed. The address holds the days, the Find text and the selected row; the days decide
 * what is read from the books, while Find only filters what was read. The filtered rows feed the
 * view, the column table and the status line. Opening a row first remembers the list under the
 * record's id, so that the way back finds it.
 */
import { useRouter } from '@tanstack/react-router';
import type { RequestLogRow } from '@zarvo/native-contract/books/request-log/request-log';
import { counted } from '@zarvo/values/format';
import { useMemo } from 'react';
import { formatCount } from '~/kit/figures/formats';
import { useReportAnswer } from '~/kit/report/report-answer';
import { PeriodFields, useMovingPeriod } from '~/kit/report/report-period';
import { useSearchPatch } from '~/kit/report/report-search';
import { isGroupRow, plainView, type ReportRow } from '~/kit/report/report-view';
import { StockVariantScreen } from '~/kit/report/stock-variant-screen';
import { keyText } from '~/runtime/keyboard/key-text';
import { rememberRegister } from '~/runtime/navigation/register-return';
import { calendarDate } from '~/runtime/working-date';
import { requestLogColumns, requestLogPaper } from './columns';
import { actionText, changedRecord, readRequestLog, requestMatcher } from './model';
import styles from './request-log.module.css';
import { parseRequestLogSearch, AppSettingsRequestLogRoute as Route } from './route';

/**
 * One shared array, so that while there is no answer the memos below see the same value on each
 * render and don't run again.
 */
const NO_REQUESTS: RequestLogRow[] = [];

export function Screen() {
  const search = Route.useSearch();
  const patch = useSearchPatch(parseRequestLogSearch);
  const router = useRouter();
  const { start_date: start = '', end_date: end = '', q } = search;
  // Both ends of the period get the same day, so the log opens on today alone.
  useMovingPeriod(search, patch, day => ({ start: day, end: day }), calendarDate);

  // The days are part of the query key, so another period is another answer. While either day is
  // missing the condition is false, as readRequestLog needs both.
  const { answer, state } = useReportAnswer(
    { queryKey: ['request-log', start, end], queryFn: () => readRequestLog(start, end) },
    Boolean(start && end),
  );
  const all = answer?.items ?? NO_REQUESTS;
  // Filters on this side, so typing in Find asks the books for nothing. With more requests than
  // were read, the older ones can't be found here.
  const shown = useMemo(() => all.filter(requestMatcher(q)), [all, q]);
  const view = useMemo(() => plainView(shown), [shown]);
  // Rebuilt when the number of shown rows changes, because the total under the first column holds
  // it.
  const table = useMemo(() => requestLogColumns(shown.length), [shown.length]);

  const open = (row: ReportRow<RequestLogRow>) => {
    // Group rows have no changes to look at. A request that only deleted records, or changed
    // tables without a screen, gives null too, and Enter then does nothing.
    const record = isGroupRow(row) ? null : changedRecord(row.changes);
    if (!record) return;
    // Has to come before the navigation, while the router is still at the list with its Find text
    // and row.
    rememberRegister(router, record.id);
    void router.navigate({ to: record.to });
  };

  return (
    <StockVariantScreen
      title="Request Log"
      help={<Help />}
      prefix="request-log"
      search={search}
      patch={patch}
      choicesLabel="Request log choices"
      fields={
        <PeriodFields
          prefix="request-log"
          // The period isn't bound to the year: books are changed after their year, too.
          period={{ start, end, fyStart: '', fyEnd: '' }}
          patch={patch}
          autoFocus={!search.at}
        />
      }
      findPlaceholder="Who, device, request, bill…"
      things="requests"
      table={table}
      view={view}
      sortKeys={[]}
      markable={false}
      {...state}
      emptyText={all.length ? 'No request matches this Find.' : 'No changes were made in this period.'}
      totalLabel=""
      status={<Status all={all} shown={shown.length} total={answer?.total ?? 0} />}
      jumpText={actionText}
      jumpLabel="Jump to request"
      onOpen={open}
      openLabel="Open what it changed"
      prints={printed => [requestLogPaper(printed, search)]}
    />
  );
}

/**
 * The count of rows follows Find, but the relayed, failed and stopped counts are taken from all
 * the rows read, so narrowing the list doesn't hide that something failed. The last line appears
 * only when the period has more requests than were read: with 25,000 in the period and 20,000
 * read, it asks for fewer days.
 */
function Status({ all, shown, total }: { all: readonly RequestLogRow[]; shown: number; total: number }) {
  const count = (isMeant: (row: RequestLogRow) => boolean) => all.filter(isMeant).length;
  const relayed = count(({ via }) => via === 'relay');
  const failed = count(({ outcome }) => outcome === 'refused' || outcome === 'failed');
  const stopped = count(({ outcome }) => outcome === 'stopped');
  return (
    <>
      <span>
        {shown < all.length
          ? `${formatCount(shown)} of ${counted(all.length, 'request')}`
          : counted(shown, 'request')}
      </span>
      {relayed > 0 && <span>{formatCount(relayed)} through the main device</span>}
      {failed > 0 && <span className={styles.failed}>{formatCount(failed)} refused or failed</span>}
      {stopped > 0 && <span className={styles.failed}>{formatCount(stopped)} stopped</span>}
      {total > all.length && (
        <span>
          Showing the last {formatCount(all.length)} of {formatCount(total)}: choose fewer days
        </span>
      )}
    </>
  );
}

/**
 * The result words explained here are those of OUTCOMES in the model, and the openable records
 * those of its SCREENS; a change there needs the same change in this text. The key names come from
 * keyText and are not written out.
 */
function Help() {
  return (
    <>
      <p>
        Every change made to these books, on any device: bills, notes, vouchers, accounts, items and setup,
        with who made it on which device and from which address, when, how it ended and what it changed. A
        change made on a phone through the main device names the phone and the address it came from. Drafts
        and reading are not listed.
      </p>
      <p>
        Refused or Failed was not done (an admin PIN was needed, or a rule was broken); what it changed before
        it failed, if anything, is listed. Repeat is a save sent again after its answer was lost: the books
        answered it with the first save instead of saving it twice. Working is a change Zarvo is making now.
        Stopped: Zarvo stopped while making it (it was closed or the computer went off), and what it had saved
        is listed; sent again, it is made if it had saved nothing, and refused if it had saved something, so
        look for it before entering it again. Each change has a request id, the same on every resend, and the
        handling id the books gave it.
      </p>
      <p>
        Enter opens the bill, voucher or account a change created or changed. {keyText('print')} prints the
        list, {keyText('export')} exports it.
      </p>
    </>
  );
}
