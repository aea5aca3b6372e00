/*
 * Shows the files that wait, settles which company they are for, and offers to read them. The
 * shared-file store holds the set and the chosen company; `Waiting` compares that choice with the
 * active session to tell whether the right books are open. `CompanyBox` then opens the books and
 * `ReadAsBill` reads the files, which stays disabled until they are open. Dropping the set, after
 * reading or by putting it aside, brings back the text that nothing is waiting.
 */
import { useNavigate } from '@tanstack/react-router';
import type { SharedFileSet } from '@zarvo/native-contract/bridge';
import { useState } from 'react';
import { Button } from '~/kit/fields/button';
import { ContextHelp } from '~/kit/fields/context-help';
import { Icon } from '~/kit/fields/icons';
import { WorkbenchHeader } from '~/kit/screen/workbench-header';
import {
  assignSharedFilesStore,
  describeSharedFiles,
  dropSharedFiles,
  formatFileSize,
  leftOutText,
  useSharedFiles,
} from '~/runtime/host/shared-files';
import { PageTitle } from '~/runtime/page-title';
import { useActiveSession } from '~/runtime/session/active-session';
import { useActionState } from '~/stores/action-state';
import { useManagedBooks } from '~/stores/managed-books';
import { SharedCompanyChoice } from '~/stores/shared-company-choice';
import { useStoreDirectory } from '~/stores/store-directory';
import { CompanyBox } from './company-box';
import { ReadAsBill } from './read-as-bill';
import styles from './shared-files.module.css';

const TITLE = 'Shared files';

/** What other applications on the phone shared, and what becomes of it. */
export function Screen() {
  const { shared } = useSharedFiles();
  const navigate = useNavigate();
  // `Waiting` is keyed by the set's id, so a newly shared set mounts it afresh and no state of the
  // previous one carries over.
  return (
    <>
      <PageTitle title={TITLE} />
      <WorkbenchHeader title={TITLE} beside={<Help />} />
      <div className={styles.screen}>
        {shared ? (
          <Waiting key={shared.id} shared={shared} />
        ) : (
          <>
            <p>No shared file is waiting. Share a PDF or a picture from another app and choose Zarvo.</p>
            <div>
              <Button onClick={() => void navigate({ to: '/' })}>Main menu</Button>
            </div>
          </>
        )}
      </div>
    </>
  );
}

function Help() {
  return (
    <ContextHelp label="Shared files help">
      <p>
        A PDF or pictures shared with Zarvo from another app, such as a supplier's bill from mail: choose
        Zarvo in the app's Share menu.
      </p>
      <p>
        With more than one company, choose the one it is for; its current year opens. The entry is made
        through the main device, so the main device has to be online with its books open until the entry is
        saved.
      </p>
      <p>
        Then choose what it is. A purchase bill opens Bill from photos with the file's pages, and the bill is
        read from them when you ask; an e-invoice QR code on a page gives its supplier, number, date and value
        exactly.
      </p>
    </ContextHelp>
  );
}

/**
 * Works out the company in order: the one chosen for these files, else the only one there is, else
 * none until the user chooses. What is rendered follows from that.
 */
function Waiting({ shared }: { shared: SharedFileSet }) {
  const navigate = useNavigate();
  const account = useStoreDirectory();
  const session = useActiveSession();
  const { storeId } = useSharedFiles();
  const { busy } = useActionState();
  // Kept here and not in `ReadAsBill` because the buttons below depend on it too: putting the
  // files aside or changing the company must not happen in the middle of reading.
  const [doing, setDoing] = useState('');
  const { stores, loading } = account;
  // Without a list of companies the files are for the books that are open.
  const hasCompanies = useManagedBooks() && (loading || stores.length > 0);
  // With two companies and no choice this is null, and the choice is shown. With a single company
  // it is that one, without asking. A stored id that is not in the list counts as no choice.
  const store =
    stores.find(({ store_id }) => store_id === storeId) ?? (stores.length === 1 ? stores[0] : null);
  // Another company's books may be open when files arrive, so an active session isn't enough: its
  // id has to match. While the list is loading there is no store, and this is false.
  const isOpen = !hasCompanies || (store != null && session?.storeId === store.store_id);
  const putAside = () => {
    dropSharedFiles(shared.id);
    void navigate({ to: '/' });
  };
  // While the companies load, neither the choice nor the reading is offered, as the list is still
  // empty. Assigning an empty id undoes the choice, and with several companies the question comes
  // back; with one there is nothing to change to, so that button is left out.
  return (
    <>
      <Files shared={shared} />
      {hasCompanies && !store && stores.length > 1 && (
        <SharedCompanyChoice
          account={account}
          openStoreId={session?.storeId ?? ''}
          onChoose={({ key }) => assignSharedFilesStore(key)}
        />
      )}
      {hasCompanies && store && <CompanyBox account={account} store={store} isOpen={isOpen} />}
      {(!hasCompanies || store) && (
        <ReadAsBill shared={shared} isOpen={isOpen} doing={doing} onDoing={setDoing} />
      )}
      <div className={styles.ways}>
        <Button disabled={doing !== ''} onClick={putAside}>
          Put aside
        </Button>
        {storeId && stores.length > 1 && (
          <Button disabled={doing !== '' || busy !== ''} onClick={() => assignSharedFilesStore('')}>
            Another company
          </Button>
        )}
      </div>
    </>
  );
}

/**
 * Lists the files as they were described when shared, without reading their contents. `skipped`
 * counts files that are not in the list, and is told only when above zero.
 */
function Files({ shared: { files, skipped } }: { shared: SharedFileSet }) {
  return (
    <section aria-label="The shared files">
      <ul aria-label={describeSharedFiles(files)} className={styles.files}>
        {files.map(({ name, mimeType, size }, index) => {
          // Whatever isn't a PDF is shown as a picture, the same division that `readSharedPages`
          // makes by the file's type.
          const isPdf = mimeType === 'application/pdf';
          return (
            // biome-ignore lint/suspicious/noArrayIndexKey: the files stay as they are, and may have one name
            <li key={index}>
              <Icon>
                {isPdf ? (
                  <path d="M3.5 1.75h6l3 3v9.5h-9zM5.75 7h4.5m-4.5 2.5h4.5" />
                ) : (
                  <path d="M2 3h12v10H2zm0 8 3.5-3.5L9 11l2-2 3 3M10.5 6v.01" />
                )}
              </Icon>
              <span className={styles.name}>{name}</span>
              <span className={styles.size}>
                {isPdf ? 'PDF' : 'Picture'}, {formatFileSize(size)}
              </span>
            </li>
          );
        })}
      </ul>
      {skipped > 0 && <p className={styles.failure}>{leftOutText(skipped)}</p>}
    </section>
  );
}
