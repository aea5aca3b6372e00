/*
 * Shows the issued cheques in the view that the address names and lets one issue, edit, clear,
 * cancel or reopen them in a strip below the list. The address holds the choices; bank, payee,
 * status and "as on" go to the books with the query, while dates and numbers are applied here to
 * the answer. `action` says which strip is open and `active` which cheque the cursor is on. Keys
 * and buttons set `action` by way of `begin`, which first lets unsaved edits be settled.
 */
import { useQuery } from '@tanstack/react-query';
import {
  type ListedCheque,
  listIssuedCheques,
} from '@zarvo/native-contract/books/issued-cheques/issued-cheques';
import { counted, formatDate, formatMoney } from '@zarvo/values/format';
import { BANK_TYPES } from '@zarvo/values/money-types';
import { type ComponentProps, useMemo, useState } from 'react';
import { toolbarButtonClass } from '~/kit/document/toolbar-button';
import { focusWhen } from '~/kit/keyboard/focus-rules';
import { KeyHint, shortcutProps } from '~/kit/keyboard/key-hint';
import { whenEditsMayGo } from '~/kit/question/unsaved-edits';
import { usePaperWaits } from '~/kit/report/paper-waits';
import { useReportAnswer } from '~/kit/report/report-answer';
import { useSearchPatch } from '~/kit/report/report-search';
import { isGroupRow, type ReportRow } from '~/kit/report/report-view';
import { StockVariantScreen } from '~/kit/report/stock-variant-screen';
import { accountOptionsFor } from '~/masters/account-lookup';
import { useAccountOptions } from '~/masters/account-picker';
import { accountTypesQuery } from '~/masters/account-queries';
import { booksQuery } from '~/runtime/books/call-books';
import { useCompanyInfo } from '~/runtime/company/company-info';
import { useOpenVoucher } from '~/runtime/navigation/open-voucher';
import { isReadOnlyRuntime } from '~/runtime/session/runtime-config';
import { useRuntime } from '~/runtime/session/runtime-provider';
import { useNextRow } from '../next-row';
import type { ChequeAction } from './cheque-action';
import { ChequeChoices } from './choices';
import { ClearStrip, ReopenStrip } from './clear-strip';
import { chequeColumns } from './columns';
import { IssueStrip } from './issue-strip';
import { buildIssuedChequeRows, type ChequeLine } from './model';
import { chequePaper } from './paper';
import {
  type ChequeView,
  parseIssuedChequesSearch,
  AppTransactionsAccountingIssuedChequesRoute as Route,
} from './route';
import styles from './rows.module.css';

const chequeViewTitles: Record<ChequeView, string> = {
  register: 'Chq. Issued Register',
  clearance: 'Chq. Clearance Regi.',
  pending: 'Pending Chq.s List',
  list: 'Check List (Chq.s)',
};
/**
 * One array for all renders, so that the rows are not built anew each time while there is no
 * answer.
 */
const NO_CHEQUES: ListedCheque[] = [];
const NO_MATCH = 'No cheques match these choices.';
const NO_CHEQUE_ISSUED =
  'No cheques are registered here. Those of payments that were typed (1 C) stand in the bank book.';

export function Screen() {
  const search = Route.useSearch();
  // Renamed to `shown` because `view` below is the built rows.
  const { view: shown, status, bank, payee, from, to, from_no, to_no, as_of } = search;
  const patch = useSearchPatch(parseIssuedChequesSearch);
  const openVoucher = useOpenVoucher();
  const { options: banks } = useAccountOptions(BANK_TYPES, true);
  // Accounts of the same type as the first one. If there is just one, a new cheque starts with it
  // even when accounts of other types exist; with two, nothing is preselected.
  const usualBanks = banks.filter(({ typeId }) => typeId === banks[0]?.typeId);
  const { options: accounts, loading } = useAccountOptions();
  const { data: types, isPending: awaitsTypes } = useQuery(accountTypesQuery);
  // Until the types have come the payees are worked out with none, and again once they are there.
  const payees = useMemo(() => accountOptionsFor('payment', accounts, types ?? []), [accounts, types]);
  usePaperWaits(loading);
  // The list as on a past day is for reading only: its statuses may no longer hold.
  const canChange = !isReadOnlyRuntime(useRuntime()) && !as_of;
  const [action, setAction] = useState<ChequeAction | null>(null);
  // The cheque under the cursor, as the list last reported it; undefined when there is none.
  const [active, setActive] = useState<ListedCheque>();

  // Choices that are empty are left out of the query. Days and numbers are missing on purpose:
  // changing them narrows the same answer and fetches nothing.
  const query = {
    ...(as_of && { as_of }),
    ...(status && { status }),
    ...(bank && { bank }),
    ...(payee && { payee }),
  };
  // Nothing can be typed until the open year is known: the working date may lie outside it, and with it a new cheque's.
  const isYearKnown = useCompanyInfo().data !== undefined;
  const { answer, state } = useReportAnswer(booksQuery(listIssuedCheques, { query }), isYearKnown);
  const cheques = answer?.data ?? NO_CHEQUES;
  const table = useMemo(() => chequeColumns(shown), [shown]);
  const view = useMemo(
    () => buildIssuedChequeRows(cheques, { view: shown, from, to, from_no, to_no }, table),
    [cheques, shown, from, to, from_no, to_no, table],
  );

  // Gets the lines without the headings, so the row after a changed cheque is again a cheque.
  const { activeKey, leaveRow, hearCurrent } = useNextRow(view.lines, search.at);
  /** Its other status takes a cheque out of a list of one status. */
  const leaveChanged = ({ id }: ListedCheque) => {
    // With all statuses shown the cheque keeps its row and the cursor can stay. It stays, too, if
    // it has moved to another cheque meanwhile.
    if (status && active?.id === id) leaveRow(id);
  };

  const begin = (next: ChequeAction) => whenEditsMayGo(() => setAction(next));
  const issue = () => {
    // While a new cheque is being typed, asking for one again must not start it over.
    if (action?.kind !== 'issue') begin({ kind: 'issue' });
  };
  // Without an argument this takes the cheque under the cursor. The keys call it through an arrow
  // function, so that nothing they pass is mistaken for a cheque.
  const edit = (cheque = active) => {
    if (cheque?.status === 'pending') begin({ kind: 'edit', cheque });
  };
  // A cancelled cheque matches neither case, so nothing opens for it.
  const change = (cheque = active) => {
    if (cheque?.status === 'pending') begin({ kind: 'clear', cheque });
    if (cheque?.status === 'cleared') begin({ kind: 'reopen', cheque });
  };
  const open = (row: ReportRow<ChequeLine>) => {
    if (isGroupRow(row)) return;
    const { cheque } = row;
    if (cheque.status === 'pending') {
      // Enter clears in the clearance view and edits in the others.
      if (canChange) (shown === 'clearance' ? change : edit)(cheque);
    } else if (cheque.payment_voucher) {
      // Needs no right to change, so the payment of a cleared cheque can be opened in a read-only
      // session or as on a past day. Without a voucher nothing happens.
      openVoucher(cheque.payment_voucher);
    }
  };
  // Gives an empty text for an id that is empty or not among the payees, as before they have
  // loaded.
  const nameOf = (id: string) => payees.find(({ value }) => value === id)?.label ?? '';
  const close = () => setAction(null);
  // Closes the strip before the choice changes, so that it does not stay open over a list its
  // cheque may have left.
  const leaveCheque = (change: () => void) =>
    whenEditsMayGo(() => {
      close();
      change();
    });
  // With a strip open these keys are off, so the list cannot start a second action beneath it.
  const inList = { enabled: canChange && !action, when: focusWhen.list };
  // The register asks for pending cheques by default, and that counts as narrowing.
  // NO_CHEQUE_ISSUED therefore appears only with the status set to all and no other choice made.
  const isNarrowed = [status, bank, payee, from, to, from_no, to_no, as_of].some(Boolean);
  const isPendingList = shown === 'clearance' || shown === 'pending';

  return (
    <StockVariantScreen
      title={chequeViewTitles[shown]}
      help={HELP}
      prefix="cheques"
      search={{ ...search, at: activeKey }}
      patch={patch}
      choicesLabel="Register choices"
      fields={
        <ChequeChoices search={search} patch={patch} banks={banks} payees={payees} onLeave={leaveCheque} />
      }
      findable={false}
      things="cheques"
      table={table}
      view={view}
      sortKeys={[]}
      pinned={1}
      totalLabel={counted(view.count, 'cheque')}
      rowClass={({ cheque }) => (cheque.status === 'cancelled' ? styles.cancelled : undefined)}
      emptyText={isPendingList ? 'No pending cheques.' : isNarrowed ? NO_MATCH : NO_CHEQUE_ISSUED}
      {...state}
      status={
        <>
          <span>
            {counted(view.count, 'cheque')} · {formatMoney(view.totals.amount ?? 0)}
          </span>
          {as_of && <span>Status as on {formatDate(as_of)} — clear the date to change cheques</span>}
        </>
      }
      onActiveChange={line => {
        setActive(line?.cheque);
        hearCurrent(line?.id);
      }}
      onOpen={open}
      openLabel={shown === 'clearance' ? 'Clear' : 'Edit / open payment'}
      keys={{
        new: { run: issue, label: 'Issue', enabled: canChange && isYearKnown && !action },
        details: { run: () => edit(), label: 'Edit', ...inList },
        change: {
          // The label follows the cheque under the cursor, and `change` decides by the same
          // status.
          run: () => change(),
          label: active?.status === 'cleared' ? 'Reopen' : 'Clear / cancel',
          ...inList,
        },
      }}
      actions={
        canChange && (
          <button type="button" className={toolbarButtonClass()} onClick={issue} {...shortcutProps('new')}>
            Issue cheque <KeyHint job="new" />
          </button>
        )
      }
      below={
        canChange &&
        action && (
          <ActionStrip
            // Another cheque has a strip of its own, so that nothing typed for the one before goes to it.
            key={'cheque' in action ? `${action.kind}:${action.cheque.id}` : action.kind}
            action={action}
            newest={'cheque' in action ? cheques.find(({ id }) => id === action.cheque.id) : undefined}
            bank={bank || (usualBanks.length === 1 ? (usualBanks[0]?.value ?? '') : '')}
            banks={banks}
            payees={payees}
            awaitsPayees={loading || awaitsTypes}
            onChanged={leaveChanged}
            onClose={close}
          />
        )
      }
      prints={list => [chequePaper(list, search, { bank: nameOf(bank), payee: nameOf(payee) })]}
    />
  );
}

/**
 * `cheque` is left out because it comes with the action; a new cheque has none.
 */
type ActionStripProps = Omit<ComponentProps<typeof IssueStrip>, 'cheque'> & {
  action: ChequeAction;
  /** Called with a cheque that was cleared, cancelled or reopened. */
  onChanged: (cheque: ListedCheque) => void;
};

/**
 * What is left in `issuing` suits IssueStrip as it stands, including `newest`, which is undefined
 * for a new cheque.
 */
function ActionStrip({ action, onChanged, ...issuing }: ActionStripProps) {
  const { onClose } = issuing;
  switch (action.kind) {
    case 'issue':
      return <IssueStrip {...issuing} />;
    case 'edit':
      // `onChanged` is not called here: an edit is no change of status, so the cursor has no row
      // to leave.
      return <IssueStrip {...issuing} cheque={action.cheque} />;
    case 'clear':
      // Passes on the cheque as it was when the strip opened; `leaveChanged` uses only its id.
      return <ClearStrip cheque={action.cheque} onSaved={() => onChanged(action.cheque)} onClose={onClose} />;
    case 'reopen':
      return (
        <ReopenStrip cheque={action.cheque} onSaved={() => onChanged(action.cheque)} onClose={onClose} />
      );
  }
}

/**
 * Depends on no state, so it is made once, outside the component.
 */
const HELP = (
  <>
    <p>
      The cheques issued from the bank accounts, in four views that Show picks: the issued register,
      clearance, pending list and check list. F9 issues a cheque; on a pending cheque Enter or F4 edits it,
      and F6 clears or cancels it (choose on the line); F6 on a cleared cheque reopens it.
    </p>
    <p>
      When clearing, tick "Post bank payment" only if the payment has not been entered already: the payment is
      then made in the chosen series. Reopening a cleared cheque reverses the payment its clearance made. "As
      on" shows the status on a past date. F2 marks cheques and F10 prints the marked ones, or all.
    </p>
  </>
);
