/*
 * Shows the vouchers of a period as a list to sift, open, edit, print and export. The choices,
 * marks and cursor live in the address: the fields write them with `patch`, and they come back
 * through the route's search. Type and period decide what is asked of the books, while mode and
 * find text only sift the answer. The sifted rows then feed the columns, the view, the status line
 * and the slips. The active row is the one piece of state that the component itself holds.
 */
import { Link, useNavigate } from '@tanstack/react-router';
import { isBillType } from '@zarvo/bill-model/bill-line';
import {
  readVoucherRegister,
  type VoucherRegisterRow,
} from '@zarvo/native-contract/books/vouchers/voucher-register';
import { counted, formatMoney } from '@zarvo/values/format';
import { useMemo, useState } from 'react';
import { halfPaperParams } from '~/bills/print-choices';
import { toolbarButtonClass } from '~/kit/document/toolbar-button';
import { SelectField } from '~/kit/fields/select';
import { focusWhen } from '~/kit/keyboard/focus-rules';
import { KeyHint, shortcutProps } from '~/kit/keyboard/key-hint';
import { type AskedPeriod, daysInParts } from '~/kit/report/ask-in-parts';
import { dateRangeLine } from '~/kit/report/print/print-model';
import { printMarked } from '~/kit/report/print-marked';
import { useLastDays, useLongReportAnswer } from '~/kit/report/report-answer';
import { PeriodFields, useReportPeriod } from '~/kit/report/report-period';
import { useSearchPatch } from '~/kit/report/report-search';
import { plainView } from '~/kit/report/report-view';
import { useOnceShown } from '~/kit/report/shown-answer';
import { StockVariantScreen } from '~/kit/report/stock-variant-screen';
import { ExportButton } from '~/kit/report/tools';
import { useViewInSteps } from '~/kit/report/view-in-steps';
import { usePhoneLayout } from '~/runtime/appearance/input-mode';
import { booksQuery } from '~/runtime/books/call-books';
import { keyText } from '~/runtime/keyboard/key-text';
import { useOpenVoucher } from '~/runtime/navigation/open-voucher';
import { isReadOnlyRuntime } from '~/runtime/session/runtime-config';
import { useRuntime } from '~/runtime/session/runtime-provider';
import { printSlips } from '../print-slips';
import { voucherColumns } from './columns';
import {
  filterVoucherRegister,
  newVoucherOfFilter,
  voucherModeOfCode,
  voucherNames,
  voucherRegisterTitle,
} from './model';
import {
  parseVoucherRegisterSearch,
  AppTransactionsAccountingVouchersIndexRoute as Route,
  voucherModeOptions,
  voucherTypeOptions,
} from './route';

/**
 * One array for all renders: a fresh `[]` as the default would look like a new answer each time
 * and make the memos below run again.
 */
const NO_ROWS: VoucherRegisterRow[] = [];

/**
 * The types are part of the key, so that the answer for receipts is not taken for that of payments
 * over the same days.
 */
const listedVouchers = (types: string, period: AskedPeriod) =>
  daysInParts([readVoucherRegister.path, types], period, part =>
    booksQuery(readVoucherRegister, { query: { ...part, types } }),
  );

export function Screen() {
  const search = Route.useSearch();
  const { voucher_type: types, mode, q, sel, at } = search;
  const patch = useSearchPatch(parseVoucherRegisterSearch);
  const navigate = useNavigate();
  const openVoucher = useOpenVoucher();
  const period = useReportPeriod(search, patch);
  const { start, end } = period;
  const readOnly = isReadOnlyRuntime(useRuntime());
  const [active, setActive] = useState<VoucherRegisterRow>();

  const query = { start_date: start, end_date: end };
  // The voucher at the cursor comes first, or else the marks as one text: marks a and b give
  // "a,b", and no marks give an empty text.
  const lastDays = useLastDays(at || sel.join(), period);
  // Nothing is asked until both ends of the period are filled. Where `lastDays` has a date, a
  // second question goes with it, for the same types and end but starting at that date.
  const { answer: answered = NO_ROWS, state } = useLongReportAnswer(
    listedVouchers(types, query),
    Boolean(start && end),
    lastDays ? listedVouchers(types, { ...query, start_date: lastDays }) : undefined,
  );
  // The sifting runs in steps and can lag behind the choices. The list is therefore given
  // `shown.q` and not `q` as the text sought, and a late result counts as loading.
  const { view: found, shown, isLate } = useViewInSteps(answered, { mode, q }, filterVoucherRegister);
  const { rows, meant, total } = found;
  // The total goes in under `amount`, the name that `paperAmount` reads from its sums. `listed`
  // keeps the answer before sifting beside the rows that are left.
  const view = useMemo(
    () => ({ ...plainView(rows, { amount: total }), meant, listed: answered }),
    [rows, meant, total, answered],
  );
  const isPhone = usePhoneLayout();
  const table = useMemo(() => voucherColumns(rows, types, isPhone), [rows, types, isPhone]);
  // Asked of the whole answer and not of the sifted rows, so the Mode field does not vanish when a
  // mode matches nothing. A mode still set in the address also keeps the field, or it could not be
  // cleared there.
  const hasModes = useMemo(() => answered.some(({ kind }) => voucherModeOfCode(kind) !== ''), [answered]);

  const title = voucherRegisterTitle(types);
  // Null when read-only or when the filter spans several kinds, such as all vouchers; the key and
  // the link for a new voucher then both go.
  const newEntry = readOnly ? null : newVoucherOfFilter(types);
  // A voucher that a bill has posted is changed with the bill.
  const editable = !readOnly && active !== undefined && !isBillType(active.kind);
  // The voucher is noted in the address before leaving, so that the list can find its place on
  // return. The wait matters: both steps navigate, and the second must not overtake the first.
  const edit = async ({ id }: VoucherRegisterRow) => {
    await patch({ at: id });
    await navigate({ to: '/transactions/accounting/vouchers/$voucherId/edit', params: { voucherId: id } });
  };
  // `toReversed` copies, so the ids handed over keep their own order: vouchers listed as 12, 11,
  // 10 print as 10, 11, 12.
  const print = useOnceShown(() =>
    // The newest stands first here, but the slips are filed by their numbers.
    printMarked({ rows, active, sel, things: 'vouchers' }, ids =>
      printSlips(ids.toReversed(), halfPaperParams()),
    ),
  );

  // A new type drops the marks, since they may name vouchers that the new list lacks; a new mode
  // keeps them. `loading` has to follow the spread of `state`, whose own value it replaces: it is
  // "soon" only when the answer is there but the sifting is late.
  return (
    <StockVariantScreen
      title={title}
      help={HELP}
      prefix="vouchers"
      search={search}
      patch={patch}
      choicesLabel="Register choices"
      fields={
        <>
          <SelectField
            label="Show"
            fieldWidth="12rem"
            data-autofocus={at ? undefined : ''}
            value={types}
            options={voucherTypeOptions}
            onValueChange={value => void patch({ voucher_type: value, sel: [] })}
          />
          <PeriodFields prefix="vouchers" period={period} patch={patch} />
          {(hasModes || mode) && (
            <SelectField
              label="Mode"
              fieldWidth="7rem"
              value={mode}
              options={voucherModeOptions}
              onValueChange={value => void patch({ mode: value })}
            />
          )}
        </>
      }
      findPlaceholder="Voucher no, account, narration…"
      things="vouchers"
      table={table}
      view={view}
      sortKeys={[]}
      widthKey="voucher-register"
      pinned={1}
      {...state}
      loading={state.loading || (isLate && 'soon')}
      sought={shown.q}
      emptyText={answered.length ? 'No vouchers match these choices.' : 'No vouchers in this period.'}
      totalLabel=""
      status={
        <span>
          {counted(rows.length, 'voucher')} · {formatMoney(total)}
        </span>
      }
      markedText="these vouchers"
      onActiveChange={setActive}
      onOpen={({ id }) => openVoucher(id)}
      openLabel="Open voucher"
      jumpText={({ number }) => number}
      namesOf={voucherNames}
      keys={{
        details: editable ? { run: () => void edit(active), when: focusWhen.list } : undefined,
        new: newEntry ? () => void navigate(newEntry) : undefined,
        print: { run: print, enabled: rows.length > 0 },
      }}
      legend={editable ? [['details', 'Edit']] : []}
      printLabel="Print slips"
      printTools={work => (
        <>
          {newEntry && (
            <Link {...newEntry} className={toolbarButtonClass()} {...shortcutProps('new')}>
              New <KeyHint job="new" />
            </Link>
          )}
          <ExportButton onExport={work.exportReport} />
          <button type="button" className={toolbarButtonClass()} onClick={print} {...shortcutProps('print')}>
            Print slips <KeyHint job="print" />
          </button>
          <button type="button" className={toolbarButtonClass()} onClick={work.print}>
            Print list
          </button>
        </>
      )}
      prints={({ marked, find }) => [
        {
          title: `${title.toUpperCase()} - CHECK LIST`,
          lines: [{ label: dateRangeLine(start, end) }],
          choices: [mode && `Mode : ${mode}`, find, marked],
        },
      ]}
    />
  );
}

/**
 * Made once, when the module loads. Only the delete key is looked up; the other keys are written
 * out, so a changed shortcut must be changed here too.
 */
const HELP = (
  <>
    <p>
      The vouchers of the period, one line each, to view, change, delete and print them. Enter opens a voucher
      ({keyText('delete')} deletes it there), F4 edits it and F9 starts a new one.
    </p>
    <p>
      F2 marks vouchers and F8 marks them all. F10 prints the marked vouchers (or the one under the cursor) as
      slips, the oldest first. Print list prints the check list of the marked vouchers, or all. F12 exports it
      to Excel.
    </p>
  </>
);
