/*
 * Shows who is signed in, the open company and the balance of its wallet, or a plain explanation
 * where the books have no managed account. The store directory gives the session and the stores,
 * and its fields together with the store's id feed the wallet query. Usage history opens by key or
 * by button through one handler, and both depend on the wallet being the user's own.
 */
import { useNavigate } from '@tanstack/react-router';
import type { Wallet } from '@zarvo/native-contract/control/wallet';
import { ToolButton } from '~/kit/document/tool-button';
import { Button } from '~/kit/fields/button';
import { focusWhen } from '~/kit/keyboard/focus-rules';
import { useScreenKeys } from '~/kit/keyboard/screen-keys';
import { KeyLegend } from '~/kit/legend/key-legend';
import { WorkbenchHeader } from '~/kit/screen/workbench-header';
import { PageTitle } from '~/runtime/page-title';
import { isSnapshotReadonly } from '~/runtime/session/runtime-config';
import { useRuntime } from '~/runtime/session/runtime-provider';
import { actionErrorMessage } from '../action-state';
import { openCompanyAndYear } from '../company-band-button';
import { useManagedBooks } from '../managed-books';
import { signOut } from '../sign-out';
import { useStoreDirectory } from '../store-directory';
import { formatPaise, useWallet } from '../wallet';
import styles from './account.module.css';

const TITLE = 'Account & Wallet';

export function Screen() {
  // The choice is made above the two views, so the directory, the wallet query and the shortcut of
  // `AccountAndWallet` don't run at all for books without an account.
  const isManaged = useManagedBooks();
  return (
    <>
      <PageTitle title={TITLE} />
      {isManaged ? <AccountAndWallet /> : <NoAccount />}
    </>
  );
}

function NoAccount() {
  // The first sentence depends on the kind of session, a read-only snapshot or a local server; the
  // last one stands for both.
  return (
    <>
      <WorkbenchHeader title={TITLE} />
      <p className={styles.plain}>
        {isSnapshotReadonly()
          ? 'Zarvo Online shows the books alone.'
          : "These books are opened from this computer's own server, without signing in."}{' '}
        The account is in the Zarvo app.
      </p>
      <KeyLegend keys={['back']} />
    </>
  );
}

function AccountAndWallet() {
  // A missing store id becomes an empty string, so the lookup and `toUpperCase` below have a
  // string to work on.
  const { storeId = '' } = useRuntime();
  const directory = useStoreDirectory();
  const { bridge, session, stores, offline } = directory;
  const { data: wallet, error } = useWallet({ ...directory, storeId });
  const navigate = useNavigate();
  const showUsage = () => void navigate({ to: '/settings/wallet-usage' });
  // Also false while the wallet is being read or after that failed, so the shortcut stays off
  // until ownership is known.
  const isMine = wallet?.mine === true;
  useScreenKeys({
    details: { run: showUsage, label: 'Usage history', enabled: isMine, when: focusWhen.anywhere },
  });

  const store = stores.find(({ store_id }) => store_id === storeId);
  // A store without a GSTIN shows the store's id in that place. If the directory doesn't list the
  // store, the id in capitals is all that is shown.
  const company = store
    ? `${store.trade_name} · GSTIN ${(store.gstin || storeId).toUpperCase()}`
    : storeId.toUpperCase();
  // In the wallet row a balance already read wins over a later error, an error wins over being
  // offline, and "Reading…" is what remains. The payer is named just when a wallet is there and
  // isn't the user's own.
  return (
    <>
      <WorkbenchHeader title={TITLE}>
        <ToolButton job="company" label="Company and year" onClick={openCompanyAndYear} />
        {session && (
          <Button size="small" onClick={() => void signOut(bridge)}>
            Sign out
          </Button>
        )}
      </WorkbenchHeader>
      <dl className={styles.facts}>
        <dt>Signed in as</dt>
        <dd>{session?.email || 'Not signed in'}</dd>
        <dt>Company</dt>
        <dd>{company}</dd>
        <dt>Wallet</dt>
        <dd>
          {wallet ? (
            <>
              {formatPaise(wallet.balance)}
              {!isMine && ` · paid by ${ownerText(wallet)}`}{' '}
              {isMine && <ToolButton job="details" label="Usage history" onClick={showUsage} />}
            </>
          ) : (
            <span className={error ? styles.failure : undefined}>
              {error ? actionErrorMessage(error) : offline ? 'Not known without the internet' : 'Reading…'}
            </span>
          )}
        </dd>
      </dl>
      <KeyLegend keys={['back']} omit={['company', 'details']} />
    </>
  );
}

/**
 * The name comes with the email in brackets; without a name the email stands alone.
 */
function ownerText({ owner_name, owner_email }: Wallet): string {
  return owner_name ? `${owner_name} (${owner_email})` : owner_email;
}
