import { useNavigate } from '@tanstack/react-router';
import type { OnlineLedger } from '@zarvo/native-contract/online/online';
import { useState } from 'react';
import { errorMessage } from '~/runtime/books/api-error';
import { useRuntime } from '~/runtime/session/runtime-provider';
import { CompanyYearDialog } from '../picker/company-year-dialog';
import { todayIst } from '../years';
import { onlineCompanyChoices, rememberOnlineStore, snapshotAppPath } from './online-books';
import { useOnlineLedgers } from './use-online';

/** Leaves this page for the latest backup of a year, at the address `next` in its books. */
export function openLatestBackup(ledger: OnlineLedger, next = ''): void {
  rememberOnlineStore(ledger.store_id);
  location.assign(snapshotAppPath(ledger.latest_backup_id, next));
}

/**
 * Puts the latest backup of a year in this page's place, for a reader who had no choice: the browser's Back would only
 * lead here, and on again.
 */
export function replaceByLatestBackup(ledger: OnlineLedger): void {
  rememberOnlineStore(ledger.store_id);
  location.replace(snapshotAppPath(ledger.latest_backup_id));
}

interface OnlineCompanyDialogProps {
  open: boolean;
  onClose: () => void;
  openLedgerId: string;
  onBackups: (ledgerId: string) => void;
  /** The address in the books at which to begin. */
  next?: string;
}

export function OnlineCompanyDialog(props: OnlineCompanyDialogProps) {
  const { open, onClose, openLedgerId, onBackups, next = '' } = props;
  const { data: ledgers = [], isLoading, error } = useOnlineLedgers(open);
  const [status, setStatus] = useState('');
  const [wasOpen, setWasOpen] = useState(open);
  if (open !== wasOpen) {
    setWasOpen(open);
    setStatus('');
  }
  return (
    <CompanyYearDialog
      open={open}
      onClose={onClose}
      companies={onlineCompanyChoices(ledgers, openLedgerId, todayIst())}
      loading={isLoading}
      emptyText={error ? errorMessage(error) : 'No financial years you can view.'}
      status={status}
      statusError={false}
      working={false}
      progress={null}
      onChoose={({ name }, year) => {
        const ledger = ledgers.find(({ ledger_id }) => ledger_id === year.key);
        if (!ledger?.latest_backup_id) {
          setStatus(`${name} ${year.label} has no verified backup yet.`);
          return;
        }
        setStatus(`Opening ${name} ${year.label}…`);
        openLatestBackup(ledger, next);
      }}
      detailsLabel="Backups"
      onDetails={(_, year) => {
        onClose();
        onBackups(year?.key ?? '');
      }}
    />
  );
}

/** The dialog over an opened backup. */
export function SnapshotCompanyDialog({ open, onClose }: { open: boolean; onClose: () => void }) {
  const { ledgerId = '' } = useRuntime();
  const navigate = useNavigate();
  return (
    <OnlineCompanyDialog
      open={open}
      onClose={onClose}
      openLedgerId={ledgerId}
      onBackups={ledger => void navigate({ to: '/settings/devices', search: { ledger } })}
    />
  );
}
