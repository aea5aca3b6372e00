/*
 * Builds a router with two pages, a small journal entry and the list of drafts, to try how an
 * entry keeps its work. What is typed lives in the state of `SmallEntry` and is passed to the
 * draft keeping on each render. Saving runs through the relayed save, which calls the draft
 * keeping, which in turn calls the books. After that the draft is completed, the voucher read back
 * and the entry restarted.
 */
import { createRoute, createRouter, Link, type RouterHistory } from '@tanstack/react-router';
import {
  type AccountingVoucherBody,
  createAccountingVoucher,
  getAccountingVoucher,
} from '@zarvo/native-contract/books/vouchers/vouchers';
import { savedDocumentIds } from '@zarvo/native-contract/saved-documents';
import { useState } from 'react';
import type { EntryDraftContext } from '~/entry/draft-context';
import { EntryDraftHost } from '~/entry/draft-host';
import { useDraftKeeping, useDraftSession } from '~/entry/use-draft-keeping';
import { useRelayedSave } from '~/entry/use-relayed-save';
import { TextField } from '~/kit/fields/text-field';
import { useScreenKeys } from '~/kit/keyboard/screen-keys';
import { errorMessage } from '~/runtime/books/api-error';
import { callBooks } from '~/runtime/books/call-books';
import { AppRoute, rootRoute } from '~/runtime/routes/app-route';
import { screenSearch } from '~/runtime/routes/screen-search';
import { parseDraftSearch } from '~/runtime/search/draft-search';
import { AppTransactionsDraftsRoute } from '~/vouchers/drafts/route';
import { Screen as DraftsScreen } from '~/vouchers/drafts/screen';

// The least that an entry screen does to keep its work: a journal of one amount between two accounts.

interface SmallJournal {
  narration: string;
  /**
   * Kept as typed; it becomes a number only for the draft's summary, where an empty field counts
   * as 0.
   */
  amount: string;
}

export const JOURNAL_PATH = '/transactions/accounting/new';
const BLANK: SmallJournal = { narration: '', amount: '' };

interface SmallEntryProps {
  context: EntryDraftContext;
  /** Makes the voucher that is sent. */
  voucherOf: (journal: SmallJournal) => AccountingVoucherBody;
}

function SmallEntry({ context, voucherOf }: SmallEntryProps) {
  const keeper = useDraftSession('voucher', context);
  // The restored draft is read at the first render only; later renders keep what has been typed
  // since.
  const [journal, setJournal] = useState(() => restoredJournal(keeper.restored));
  const guard = useRelayedSave();
  const [message, setMessage] = useState('');
  const keeping = useDraftKeeping(keeper, context, journal, {
    kind: 'journal',
    document_id: '',
    party: journal.narration,
    number: '',
    lines: 2,
    amount: Number(journal.amount),
  });
  const save = async () => {
    setMessage('Saving…');
    try {
      await guard.save({
        noun: 'voucher',
        // The headers of the relayed save go through the draft keeping, and what that makes of
        // them is spread into the call. Calling the books directly here would leave both out.
        send: headers =>
          keeping.send(headers, manner =>
            callBooks(createAccountingVoucher, { body: voucherOf(journal), ...manner }),
          ),
        // The draft is completed first, so a failure to read the voucher back comes after the
        // draft is dealt with. The title is set last and tells that the whole chain has run.
        done: async answer => {
          await keeping.complete();
          const [id = ''] = savedDocumentIds('voucher', answer);
          const voucher = await callBooks(getAccountingVoucher, { parameters: { id } });
          context.restart();
          document.title = `Saved ${voucher.voucher_number}`;
        },
        report: setMessage,
      });
    } catch (error) {
      // Errors that come out of the save end in the same status line as its reports.
      setMessage(errorMessage(error));
    }
  };
  useScreenKeys({
    save: () => void save(),
    hold: () => void keeping.hold(),
    clear: () => void keeping.clear(),
  });
  const field = (name: keyof SmallJournal) => ({
    value: journal[name],
    onChange: ({ target }: { target: HTMLInputElement }) => {
      // The keeper hears of each change to a field, right before the new text goes into the state.
      keeper.touch();
      // Built on the latest state, so changes to both fields before a render do not undo each
      // other.
      setJournal(before => ({ ...before, [name]: target.value }));
    },
  });
  return (
    <>
      <h1>Journal</h1>
      <TextField label="Narration" data-autofocus="" {...field('narration')} />
      <TextField label="Amount" {...field('amount')} />
      <p role="status">{message}</p>
      <Link to="/transactions/drafts">Drafts</Link>
    </>
  );
}

function restoredJournal(value: unknown): SmallJournal {
  return isJournal(value) ? value : BLANK;
}

/**
 * Asks only whether both names are there: `{ narration: 'Rent' }` alone is refused and the entry
 * starts blank. The draft host uses the same test, so a new field of the journal has to be added
 * here too.
 */
function isJournal(value: unknown): value is SmallJournal {
  return typeof value === 'object' && value !== null && 'narration' in value && 'amount' in value;
}

/** The entry at its real address, beside the Drafts page. */
export function smallEntryRouter(voucherOf: SmallEntryProps['voucherOf'], history?: RouterHistory) {
  // Made anew for each router, because the component closes over the `voucherOf` of this call.
  const entry = createRoute({
    getParentRoute: () => AppRoute,
    path: JOURNAL_PATH,
    ...screenSearch(parseDraftSearch),
    component: () => (
      <EntryDraftHost family="voucher" valid={isJournal}>
        {context => <SmallEntry context={context} voucherOf={voucherOf} />}
      </EntryDraftHost>
    ),
  });
  // This changes the shared route object itself, and comes before the tree is put together.
  AppTransactionsDraftsRoute.update({ component: DraftsScreen });
  // Without a history the key is left out altogether, and the router takes its default, the
  // browser's own.
  return createRouter({
    routeTree: rootRoute.addChildren([AppRoute.addChildren([entry, AppTransactionsDraftsRoute])]),
    ...(history && { history }),
  });
}
