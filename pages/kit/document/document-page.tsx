import type { UseQueryResult } from '@tanstack/react-query';
import { useLocation } from '@tanstack/react-router';
import { capitalised } from '@zarvo/values/format';
import { type ReactNode, useEffect, useState } from 'react';
import { errorMessage, isNotFound } from '~/runtime/books/api-error';
import { PageTitle } from '~/runtime/page-title';
import { parseDraftSearch } from '~/runtime/search/draft-search';
import { useKeysAhead } from '../keyboard/keys-ahead';
import { ErrorState, LoadingState, NotFoundState } from '../screen/view-states';

/** The document that was opened last to be changed, with its address. */
export interface EditedDocument<Document> {
  address?: string;
  document?: Document;
}

interface DocumentPageProps<Document> {
  /** What the document is, such as "bill". */
  what: string;
  query: UseQueryResult<Document>;
  /** The document opens as the books have it now: an earlier answer may be from before a change. */
  newest?: boolean;
  /**
   * It is typed over: once open it stays, whoever deletes the document meanwhile. It also comes back with what was typed
   * where the books are replaced by some that lack it.
   */
  edited?: EditedDocument<Document>;
  children: (document: Document) => ReactNode;
}

/** Shows a document as soon as it is there, and until then why it isn't. */
export function DocumentPage<Document>({
  what,
  query,
  newest = false,
  edited,
  children,
}: DocumentPageProps<Document>) {
  const { data, error, refetch } = query;
  const [isOpen, setIsOpen] = useState(!newest);
  if (!isOpen && !query.isFetching) setIsOpen(true);
  useKeysAhead(isOpen && !query.isPending);
  const [isEdited, setIsEdited] = useState(false);
  const isThere = isOpen && data !== undefined && !isNotFound(error);
  if (edited && isThere && !isEdited) setIsEdited(true);
  const { pathname, search } = useLocation();
  useEffect(() => {
    if (edited && isThere) Object.assign(edited, { address: pathname, document: data });
  }, [edited, isThere, pathname, data]);
  if (data !== undefined && (isThere || isEdited)) return children(data);
  const failure = isOpen ? error : null;
  const isTyped = edited?.address === pathname && parseDraftSearch(search).draft !== undefined;
  if (isTyped && edited.document !== undefined && isNotFound(failure)) return children(edited.document);
  return (
    <>
      <PageTitle title={capitalised(what)} />
      {!failure && <LoadingState label={`Loading ${what}`} />}
      {isNotFound(failure) && <NotFoundState what={what} />}
      {failure && !isNotFound(failure) && (
        <ErrorState message={errorMessage(failure)} onRetry={() => void refetch()} />
      )}
    </>
  );
}
