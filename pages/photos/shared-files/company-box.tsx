/*
 * Opens a company's books with `openYear` and shows its progress, its error, or the reason why no
 * entry can be made. While the books are not open, an effect makes one attempt for each `store_id`
 * and remembers it in `tried`; the retry button clears that. Once they are open,
 * `sharedCompanyStatus` decides whether a sentence is shown, and whether a button offers to reopen
 * them as 'connected'.
 */
import { useNavigate } from '@tanstack/react-router';
import type { ControlStore } from '@zarvo/native-contract/control/stores';
import { useEffect, useState } from 'react';
import { Button } from '~/kit/fields/button';
import { useActiveSession } from '~/runtime/session/active-session';
import { useRuntime } from '~/runtime/session/runtime-provider';
import { useActionState } from '~/stores/action-state';
import { openYear } from '~/stores/open-year';
import { OperationProgressBar } from '~/stores/operation-progress-bar';
import { busyMessage } from '~/stores/operation-text';
import type { StoreDirectory } from '~/stores/store-directory';
import { sharedCompanyStatus } from './company-status';
import styles from './shared-files.module.css';

interface CompanyBoxProps {
  account: StoreDirectory;
  /** The company that the files are for. */
  store: ControlStore;
  isOpen: boolean;
}

/** Opens the books of the company, once by itself, and tells what keeps an entry from being made in them. */
export function CompanyBox({ account, store, isOpen }: CompanyBoxProps) {
  const session = useActiveSession();
  const mayWrite = useRuntime().permissions.includes('accounting.write');
  const { busy, error, progress } = useActionState();
  const navigate = useNavigate();
  const [tried, setTried] = useState('');
  const { store_id, trade_name } = store;
  const input = account.input(store);
  const comeBack = () => void navigate({ to: '/shared' });

  // Without a dependency list this runs after each render, so the attempt starts as soon as `busy`
  // and `checking` have cleared. The guard alone prevents repeats: a failed company stays in
  // `tried`, while another `store_id` counts as new.
  useEffect(() => {
    if (isOpen || busy || input.checking || tried === store_id) return;
    // Set before the opening starts, so that a render during it doesn't begin a second one.
    setTried(store_id);
    void openYear(account, input, comeBack);
  });

  if (!isOpen) {
    return (
      <div role="status" className={styles.box}>
        <p>{busyMessage(busy, progress) || error || `Opening ${trade_name}…`}</p>
        {busy && <OperationProgressBar progress={progress} label="Opening the books" />}
        {!busy && error && <Button onClick={() => setTried('')}>Try again</Button>}
      </div>
    );
  }
  const status = session && sharedCompanyStatus(session, input, mayWrite);
  if (!status) return null;
  const { text, editThrough } = status;
  return (
    <div role="status" className={styles.box}>
      <p>{text}</p>
      {editThrough && (
        <Button
          look="primary"
          disabled={!editThrough.isOnline || busy !== ''}
          onClick={() => void openYear(account, input, comeBack, 'connected')}
        >
          Edit through {editThrough.keeper}
        </Button>
      )}
    </div>
  );
}
