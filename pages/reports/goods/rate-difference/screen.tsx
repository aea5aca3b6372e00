/*
 * Shows what a party was billed against the prices agreed, lets these prices be typed and saved,
 * and starts a credit note from marked lines. The search holds the choices, the books answer with
 * rows, and typed prices are laid over the rows before the view is built, so the differences
 * change ahead of a save. Typed prices, messages and the open price form belong to one party and
 * period. A credit note has to wait until the typed prices are saved.
 */
import { useNavigate } from '@tanstack/react-router';
import {
  getRateDifference,
  type RateDifferenceRow,
} from '@zarvo/native-contract/books/reports/goods/rate-difference';
import { addMonths } from '@zarvo/values/calendar-date';
import { PARTY_TYPES } from '@zarvo/values/party-types';
import { useMemo, useRef, useState } from 'react';
import { ToolButton } from '~/kit/document/tool-button';
import { SelectField } from '~/kit/fields/select';
import { formatFixedAmount } from '~/kit/figures/formats';
import { askQuestion } from '~/kit/question/question';
import { useReportAnswer } from '~/kit/report/report-answer';
import { PeriodFields, useReportPeriod } from '~/kit/report/report-period';
import { useSearchPatch } from '~/kit/report/report-search';
import type { ReportLine } from '~/kit/report/report-view';
import { StockVariantScreen } from '~/kit/report/stock-variant-screen';
import { AccountPicker, useAccountOptions } from '~/masters/account-picker';
import { errorMessage } from '~/runtime/books/api-error';
import { booksQuery } from '~/runtime/books/call-books';
import { useOpenBill } from '~/runtime/navigation/open-bill';
import { isReadOnlyRuntime } from '~/runtime/session/runtime-config';
import { useRuntime } from '~/runtime/session/runtime-provider';
import { rateDifferenceColumns, rateDifferencePaper } from './columns';
import { DifferenceStatus } from './difference-status';
import { HELP } from './help';
import { buildRateDifferenceLines } from './model';
import { linesToCredit, prepareCreditNote } from './prepare-note';
import { PriceForm } from './price-form';
import {
  parseRateDifferenceSearch,
  AppReportsSpecialReportsRateDifferenceRoute as Route,
  rateDifferenceOptionalColumns,
  rateDifferenceOrderOptions,
  rateDifferenceSortKeys,
} from './route';
import { useAgreedPrices } from './use-agreed-prices';

/**
 * One shared array: a new one at each render would make the memo of the view run every time while
 * there is no answer.
 */
const NO_ROWS: RateDifferenceRow[] = [];

export function Screen() {
  const search = Route.useSearch();
  const { party, order, q, sort, at, sel } = search;
  const patch = useSearchPatch(parseRateDifferenceSearch);
  const navigate = useNavigate();
  const openBill = useOpenBill();
  // In a read-only runtime both the buttons and their keys are left out, so neither way leads to a
  // save.
  const canChange = !isReadOnlyRuntime(useRuntime());
  const period = useReportPeriod(search, patch);
  const { start, end } = period;
  const parties = useAccountOptions(PARTY_TYPES);
  // The books take the accounts as a JSON list, so a party p1 goes as ["p1"].
  const query = { start_date: start, end_date: end, accounts: JSON.stringify([party]), order };
  const asked = booksQuery(getRateDifference, { query: { ...query, view: 'detail', kind: 'all' } });
  const { answer, state } = useReportAnswer(asked, Boolean(start && end && party));

  // No party means no rows, whatever the answer still holds.
  const rows = party ? (answer?.data.rows ?? NO_ROWS) : NO_ROWS;
  // Names what the typed prices belong to. The order isn't part of it, so typed prices outlive a
  // change of order, but not one of party or dates.
  const about = `${party} ${start} ${end}`;
  // The query key goes along so that a save can have this very answer fetched again and wait for
  // it.
  const prices = useAgreedPrices(about, rows, asked.queryKey);
  const { typed, saving, say } = prices;
  // Each kept price makes a new map, which is what lets this memo notice it. A map changed in
  // place would leave the old differences on the screen.
  const view = useMemo(
    () => buildRateDifferenceLines(rows, { q, sort }, rateDifferenceColumns, typed),
    [rows, q, sort, typed],
  );
  const balance = balanceText(answer?.data.account_balances.find(({ account_id }) => account_id === party));

  const grid = useRef<HTMLDivElement>(null);
  // A ref and not state: the line under the cursor is wanted when the price key is pressed, and
  // moving through the grid needn't render the whole screen for that.
  const current = useRef<ReportLine>(undefined);
  const [opened, setOpened] = useState<{ about: string; line: ReportLine } | null>(null);
  // The form goes when another party is chosen, which has other lines.
  const priced = opened?.about === about ? opened.line : null;
  const [preparing, setPreparing] = useState(false);

  // The focus returns to the grid, so that its keys work again at once, and without scrolling, so
  // that the rows stay where they are.
  const closeForm = () => {
    setOpened(null);
    grid.current?.focus({ preventScroll: true });
  };
  // Keeps the price and goes to the next line as the view lists them, so that prices can be typed
  // one after another. With lines a, b and c, the price of a leads to b, while that of c stays at
  // c.
  const keepPrice = async (line: ReportLine, price: number) => {
    // A price above the bill turns the difference negative: billed 100 and agreed 110 give a rate
    // of -10. It's asked about first, and a refusal leaves the form open with its text.
    const isHigher = price > (line.figures.billed ?? 0);
    if (isHigher && !(await askQuestion('Actual Price is more than the Bill Price. Continue?', 'Continue'))) {
      return;
    }
    prices.keep(line.id, price);
    const next = view.lines[view.lines.findIndex(({ id }) => id === line.id) + 1] ?? line;
    // Waited for, so that the form closes and the grid gets the focus after the move to the next
    // line.
    await patch({ at: next.id });
    closeForm();
  };
  // Makes a draft from the marked lines and passes it to the note screen in the navigation state;
  // nothing is saved here. A second call while one is under way does nothing.
  const credit = async () => {
    if (preparing) return;
    // The lines in the view already count with typed prices, so a note made now would credit
    // differences that the books don't know of.
    if (typed.size) return say('Save the actual prices (F3) before preparing a credit note.');
    setPreparing(true);
    try {
      // The marks are looked up in the lines that the view holds, so a marked line that Find hides
      // isn't credited.
      const marked = view.lines.filter(({ id }) => sel.includes(id));
      // Both functions throw a sentence meant for the user, which the catch below puts into the
      // status. The end of the period becomes the date of the note.
      const noteDraft = await prepareCreditNote(linesToCredit(marked, rows), end);
      say('');
      await navigate({ to: '/transactions/notes/new', search: { type: 'CNI' }, state: { noteDraft } });
    } catch (error) {
      say(errorMessage(error));
    }
    setPreparing(false);
  };
  const saveLabel = typed.size ? `Save prices (${typed.size})` : 'Save prices';

  return (
    <StockVariantScreen
      title="Rate Difference Statement"
      help={HELP}
      prefix="rate"
      search={search}
      patch={patch}
      things="lines"
      fields={
        <>
          <AccountPicker
            id="rate-party"
            label="Party"
            value={party}
            options={parties.options}
            loading={parties.loading}
            autoFocus={!at}
            onSelect={({ value }) => void patch({ party: value, sel: [], at: '' })}
          />
          <PeriodFields
            prefix="rate"
            period={period}
            patch={patch}
            earliest={(period.fyStart && addMonths(period.fyStart, -12)) || ''}
          />
          <SelectField
            id="rate-order"
            label="Order"
            fieldWidth="10rem"
            value={order}
            options={rateDifferenceOrderOptions}
            onValueChange={value => void patch({ order: value, sort: '' })}
          />
        </>
      }
      findPlaceholder="Product, invoice…"
      table={rateDifferenceColumns}
      view={view}
      sortKeys={rateDifferenceSortKeys}
      hideable={rateDifferenceOptionalColumns}
      {...state}
      loading={party !== '' && state.loading}
      error={parties.error ?? state.error}
      unchosen={!party && 'No party chosen'}
      emptyText={party ? 'No stock lines billed with this party in the period.' : 'Choose the party.'}
      pinned={4}
      gridRef={grid}
      onActiveChange={line => {
        current.current = line;
      }}
      onOpen={row => {
        // Group rows have no bill, and a line of last year carries a blank id, so opening does
        // nothing on either.
        if (row.kind === 'line' && row.hidden?.invoice) openBill(row.hidden.invoice);
      }}
      openLabel="Bill"
      actions={
        canChange && (
          <>
            <ToolButton
              job="save"
              label={saving ? 'Saving…' : saveLabel}
              look={typed.size ? 'primary' : 'outline'}
              disabled={!typed.size || saving}
              onClick={() => void prices.save()}
            />
            <ToolButton
              job="new"
              label={preparing ? 'Preparing…' : 'Credit note'}
              disabled={preparing}
              onClick={() => void credit()}
            />
          </>
        )
      }
      keys={
        canChange
          ? {
              details: {
                // Stores the line as it is now together with its party and period, so the form
                // drops out by itself when one of these changes.
                run: () => current.current && setOpened({ about, line: current.current }),
                label: 'Act.Price',
                enabled: !priced && !state.loading && view.count > 0,
              },
              save: { run: () => void prices.save(), enabled: typed.size > 0 && !saving },
              new: { run: () => void credit(), label: 'Credit note', enabled: !preparing },
            }
          : {}
      }
      below={
        priced && (
          <PriceForm
            key={priced.id}
            line={priced}
            onKeep={price => void keepPrice(priced, price)}
            onCancel={closeForm}
          />
        )
      }
      status={
        <DifferenceStatus
          byKind={view.byKind}
          balance={balance}
          unsaved={typed.size}
          message={prices.message || (answer?.data.notice ?? '')}
          isDone={prices.isDone}
        />
      }
      prints={printed => [
        rateDifferencePaper(printed, {
          search,
          party: parties.options.find(({ value }) => value === party)?.label ?? '',
          balance,
          unsaved: typed.size,
        }),
      ]}
    />
  );
}

/** A balance such as "250.00 Dr"; one of zero stands on the account's own side. */
function balanceText(balance: { closing: number; zero_direction: 'credit' | 'debit' } | undefined): string {
  if (!balance) return '';
  const { closing, zero_direction } = balance;
  // A negative closing is a credit: -250 gives "250.00 Cr". The sign is taken off the amount
  // because the side tells it already. Zero has no sign, so the account's own direction decides,
  // and 0 with credit gives "0.00 Cr".
  const isCredit = closing < 0 || (closing === 0 && zero_direction === 'credit');
  return `${formatFixedAmount(Math.abs(closing))} ${isCredit ? 'Cr' : 'Dr'}`;
}
