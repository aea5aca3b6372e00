import { Link } from '@tanstack/react-router';
import { Fragment, type ReactNode } from 'react';
import { Button } from '~/kit/fields/button';
import { useKeysAhead } from '~/kit/keyboard/keys-ahead';
import { LoadingState } from '~/kit/screen/view-states';
import { errorMessage } from '~/runtime/books/api-error';
import type { LoadedEntryDraft } from '~/runtime/drafts/draft-keeper';
import { activateDraftTab, type DraftHolder } from '~/runtime/drafts/draft-presence';
import type { EntryDraftFamily } from '~/runtime/drafts/entry-drafts-api';
import { tabsBridge } from '~/runtime/host/bridges';
import type { EntryDraftContext } from './draft-context';
import styles from './draft-host.module.css';
import { DraftSwitcher } from './draft-switcher';
import { useHostDraft } from './use-host-draft';

export interface EntryDraftHostProps {
  family: EntryDraftFamily;
  /** The saved document under edit. */
  document?: string | undefined;
  /** Whether a draft's value has the shape that the entry restores from. */
  valid?: (value: unknown) => boolean;
  /** Draws the entry; it is built afresh whenever `roundKey` changes. */
  children: (context: EntryDraftContext, roundKey: string) => ReactNode;
}

/** Stands around every entry screen that keeps its unfinished work: finds its draft and lets the user switch. */
export function EntryDraftHost({ family, document, valid = () => true, children }: EntryDraftHostProps) {
  const host = useHostDraft(family, document);
  const { steps, round, draft, where, error } = host;
  useKeysAhead(!host.isWaiting);
  if (host.isWaiting) return <LoadingState label="Opening the entry" />;
  if (where) return <HeldElsewhere where={where} />;
  if (error) {
    return (
      <p role="alert" className={styles.alert}>
        {errorMessage(error)} <Button onClick={() => void host.retry()}>Try again</Button>
      </p>
    );
  }
  if (draft && (draft.family !== family || !valid(draft.value))) {
    return (
      <p role="alert" className={styles.alert}>
        This draft could not be read here. <Link to="/transactions/drafts">Drafts</Link> lists it to delete.
      </p>
    );
  }

  const { opener, adopt, finish, restart } = steps;
  const loaded: LoadedEntryDraft | undefined = draft;
  return (
    <>
      <Fragment key={round}>{children({ loaded, opener, adopt, finish, restart }, String(round))}</Fragment>
      <DraftSwitcher family={family} current={host.current} edit={Boolean(document)} onNew={restart} />
    </>
  );
}

function HeldElsewhere({ where }: { where: DraftHolder }) {
  return (
    <p role="alert" className={styles.alert}>
      The unfinished changes to this document are open in another tab.{' '}
      {where.tab && tabsBridge() ? (
        <Button data-autofocus="" onClick={() => void activateDraftTab(where)}>
          Go to that tab
        </Button>
      ) : (
        'Finish them there, or close that tab and open the document again.'
      )}
    </p>
  );
}
