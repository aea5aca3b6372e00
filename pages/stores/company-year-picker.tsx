/*
 * Lists the account's companies with their years and opens the one that is chosen. A choice goes
 * through `choose`, which turns it into a decision and either explains why it can't open or hands
 * it to `openOther`, which deals with unsaved work, the address and then the opening itself. The
 * dialog has one status line: the running action comes first, then the message set here, then the
 * error of the shared action state. `OpenBooksPicker` wraps the same picker for a page with books
 * open and supplies the navigation.
 */
import { useNavigate } from '@tanstack/react-router';
import { useEffect, useEffectEvent, useState } from 'react';
import { mayLoseEdits } from '~/kit/question/unsaved-edits';
import { NOT_KEPT } from '~/runtime/drafts/draft-keeper';
import { storeOpenEntries } from '~/runtime/drafts/open-entries';
import { keyText } from '~/runtime/keyboard/key-text';
import { isYearOfPage, useActiveSession } from '~/runtime/session/active-session';
import { useActionState } from './action-state';
import { type DecisionInput, openDecision } from './open-decision';
import { openYear } from './open-year';
import { busyMessage } from './operation-text';
import { CompanyYearDialog } from './picker/company-year-dialog';
import { type StoreChoice, storeRows, type YearChoice } from './picker/store-rows';
import { type StoreDirectory, useStoreDirectory } from './store-directory';
import { todayIst } from './years';

interface CompanyYearPickerProps {
  account: StoreDirectory;
  open: boolean;
  onClose: () => void;
  openStoreId?: string | undefined;
  openLedgerId?: string | undefined;
  /** Called when a year has opened. */
  onOpened: () => void;
  onDevices: (storeId: string) => void;
}

/** Picks a company and one of its years, and opens it. */
export function CompanyYearPicker(props: CompanyYearPickerProps) {
  const { account, open, onClose, openStoreId = '', openLedgerId = '', onOpened, onDevices } = props;
  const { busy, error, progress } = useActionState();
  const navigate = useNavigate();
  const [message, setMessage] = useState('');
  // The effect event reads the latest `refresh` without being a dependency, so only a change of
  // `open` starts a refresh, not a render that brings a new function.
  const refresh = useEffectEvent(account.refresh);
  useEffect(() => {
    // Whoever looks for a company or year that was just made needn't wait for the next round.
    if (open) void refresh();
  }, [open]);
  const companies = open
    ? storeRows(account.stores, account.input, todayIst(account.now), {
        storeId: openStoreId,
        ledgerId: openLedgerId,
      })
    : [];

  // Clears the message as well, so the next opening doesn't begin with the last refusal.
  const close = () => {
    setMessage('');
    onClose();
  };
  const choose = (company: StoreChoice, year: YearChoice) => {
    const store = account.stores.find(({ store_id }) => store_id === company.key);
    // A choice made while another action runs is dropped, as is one whose key matches no store.
    if (!store || busy) return;
    const input = account.input(store, year.key);
    const decision = openDecision(input);
    if (decision.kind === 'none') return setMessage(decision.reason);
    if (decision.kind === 'setup') {
      return setMessage(`${decision.step.label} in Devices and backups (${keyText('details')}).`);
    }
    setMessage('');
    void openOther(input);
  };
  const openOther = async (input: DecisionInput) => {
    // Either false result ends the attempt before the navigation and the opening, so the user
    // stays on the page.
    if (!(await mayLoseEdits())) return;
    if (!(await storeOpenEntries())) return setMessage(NOT_KEPT);
    // The address leads into the books before: over other books it would show what they don't have, so it gives way to
    // Home.
    const year = { storeId: input.store.store_id, ledgerId: input.ledger?.ledger_id ?? '' };
    // `ignoreBlocker` skips the router's own blockers, because the question about unsaved edits
    // has been answered by now.
    if (!isYearOfPage(year)) await navigate({ to: '/', ignoreBlocker: true });
    await openYear(account, input, () => {
      close();
      onOpened();
    });
  };

  return (
    <CompanyYearDialog
      open={open}
      onClose={close}
      companies={companies}
      loading={account.loading}
      emptyText={account.error || 'No companies in this account.'}
      status={busyMessage(busy, progress) || message || error}
      statusError={!busy && !message && error !== ''}
      working={busy !== ''}
      progress={progress}
      onChoose={choose}
      detailsLabel="Devices and backups"
      onDetails={company => {
        close();
        onDevices(company.key);
      }}
    />
  );
}

/** The picker over open books: the year that is picked takes the place of the open one. */
export function OpenBooksPicker({ open, onClose }: { open: boolean; onClose: () => void }) {
  const account = useStoreDirectory();
  const session = useActiveSession();
  const navigate = useNavigate();
  return (
    <CompanyYearPicker
      account={account}
      open={open}
      onClose={onClose}
      openStoreId={session?.storeId}
      openLedgerId={session?.ledgerId}
      onOpened={() => void navigate({ to: '/' })}
      onDevices={store => void navigate({ to: '/settings/devices', search: { store } })}
    />
  );
}
