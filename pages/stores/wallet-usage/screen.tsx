/*
 * Shows what a wallet was charged and credited, to its owner alone. The wallet is asked for first,
 * and its answer decides whether the entries are asked for at all. The entries then go through
 * usageColumns and usageView into the report screen, which also shows the balance, the errors and
 * the print. Books that are not managed get a plain notice instead.
 */
import { useNavigate } from '@tanstack/react-router';
import type { WalletEntry } from '@zarvo/native-contract/control/wallet';
import { useMemo } from 'react';
import { KeyLegend } from '~/kit/legend/key-legend';
import { StockVariantScreen } from '~/kit/report/stock-variant-screen';
import { WorkbenchHeader } from '~/kit/screen/workbench-header';
import { PageTitle } from '~/runtime/page-title';
import { reportSearchDefaults } from '~/runtime/search/report-choices';
import { isSnapshotReadonly } from '~/runtime/session/runtime-config';
import { useRuntime } from '~/runtime/session/runtime-provider';
import styles from '../account/account.module.css';
import { useManagedBooks } from '../managed-books';
import { useStoreDirectory } from '../store-directory';
import { formatPaise, useWallet, useWalletUsage } from '../wallet';
import { entryCount, usageColumns, usagePaper, usageView } from './columns';

const TITLE = 'Wallet Usage';
/**
 * One constant array, because a new one at each render would make the memos below work anew while
 * nothing has come.
 */
const NO_ENTRIES: WalletEntry[] = [];

export function Screen() {
  // Two components rather than a condition inside one: without managed books, none of the wallet's
  // queries are set up.
  return useManagedBooks() ? <WalletUsage /> : <NoWallet />;
}

function NoWallet() {
  return (
    <>
      <PageTitle title={TITLE} />
      <WorkbenchHeader title={TITLE} />
      <p className={styles.plain}>
        {isSnapshotReadonly()
          ? 'Zarvo Online shows the books alone.'
          : "These books are opened from this computer's own server."}{' '}
        The wallet is in the Zarvo app.
      </p>
      <KeyLegend keys={['back']} />
    </>
  );
}

function WalletUsage() {
  const { storeId } = useRuntime();
  const directory = useStoreDirectory();
  const navigate = useNavigate();
  const { data: wallet, error, isPending, refetch } = useWallet({ ...directory, storeId });
  // False also while the wallet is still unknown, so the usage is not requested before the service
  // has named the owner.
  const isMine = wallet?.mine === true;
  // A query that is not enabled stays pending. Its isPending therefore counts as loading only for
  // the owner; anyone else would wait for ever.
  const usage = useWalletUsage({ ...directory, storeId }, isMine);
  const entries = usage.data ?? NO_ENTRIES;
  const { stores } = directory;
  // The number of entries belongs to the table because the total of the first column is their
  // count.
  const table = useMemo(() => usageColumns(stores, entries.length), [stores, entries.length]);
  const view = useMemo(() => usageView(entries, table), [entries, table]);
  // This is an answer and not a failure, so it is kept apart from the errors below and gets no
  // retry.
  const notOwner =
    wallet && !isMine ? new Error(`Only the wallet's owner, ${wallet.owner_email}, sees its usage.`) : null;
  // The wallet's error goes first, since the usage depends on the wallet. The retry follows the
  // same order and asks again only for the one that failed.
  const failure = error ?? usage.error;

  return (
    <StockVariantScreen
      title={TITLE}
      help={null}
      prefix="wallet-usage"
      search={reportSearchDefaults}
      // Nothing can be chosen in this list, so its address holds nothing.
      patch={async () => undefined}
      fields={
        wallet && (
          <span>
            Balance <b>{formatPaise(wallet.balance)}</b>
          </span>
        )
      }
      findable={false}
      markable={false}
      beginsInList
      things="entries"
      table={table}
      view={view}
      sortKeys={[]}
      loading={isPending || (isMine && usage.isPending)}
      error={notOwner ?? failure}
      retry={failure ? () => void (error ? refetch() : usage.refetch()) : undefined}
      emptyText="Nothing has been paid from or added to this wallet."
      totalLabel=""
      status={<span>{entryCount(entries.length)}</span>}
      jumpText={({ request }) => request}
      keys={{ back: { run: () => void navigate({ to: '/settings/account' }), label: 'Account & Wallet' } }}
      prints={printed => [usagePaper(printed, directory.session?.email ?? '')]}
    />
  );
}
