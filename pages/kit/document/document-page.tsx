import type { UseQueryResult } from '@tanstack/react-query';
import { capitalised } from '@zarvo/values/format';
import { type ReactNode, useState } from 'react';
import { errorMessage, isNotFound } from '~/runtime/books/api-error';
import { PageTitle } from '~/runtime/page-title';
import { useKeysAhead } from '../keyboard/keys-ahead';
import { ErrorState, LoadingState, NotFoundState } from '../screen/view-states';

interface DocumentPageProps<Document> {
  /** What the document is, such as "bill". */
  what: string;
  query: UseQueryResult<Document>;
  /** The document opens as the books have it now: an earlier answer may be from before a change. */
  newest?: boolean;
  /** The document is typed over: once open it stays on the screen, whoever deletes it meanwhile. */
  edited?: boolean;
  children: (document: Document) => ReactNode;
}

/** Shows a document as soon as it is there, and until then why it isn't. */
export function DocumentPage<Document>({
  what,
  query,
  newest = false,
  edited = false,
  children,
}: DocumentPageProps<Document>) {
  const { data, error, refetch } = query;
  const [isOpen, setIsOpen] = useState(!newest);
  if (!isOpen && !query.isFetching) setIsOpen(true);
  useKeysAhead(isOpen && !query.isPending);
  const [isEdited, setIsEdited] = useState(false);
  const isThere = isOpen && data !== undefined && !isNotFound(error);
  if (edited && isThere && !isEdited) setIsEdited(true);
  if (data !== undefined && (isThere || isEdited)) return children(data);
  const failure = isOpen ? error : null;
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
