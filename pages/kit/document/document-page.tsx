import type { UseQueryResult } from '@tanstack/react-query';
import type { ReactNode } from 'react';
import { errorMessage, isNotFound } from '~/runtime/books/api-error';
import { PageTitle } from '~/runtime/page-title';
import { ErrorState, LoadingState, NotFoundState } from '../screen/view-states';

interface DocumentPageProps<Document> {
  /** Such as "bill". */
  what: string;
  query: UseQueryResult<Document>;
  children: (document: Document) => ReactNode;
}

/** Shows a document as soon as it is there, and until then why it isn't. */
export function DocumentPage<Document>({ what, query, children }: DocumentPageProps<Document>) {
  const { data, error, refetch } = query;
  if (data !== undefined && !isNotFound(error)) return children(data);
  return (
    <>
      <PageTitle title={what.charAt(0).toUpperCase() + what.slice(1)} />
      {!error && <LoadingState label={`Loading ${what}`} />}
      {isNotFound(error) && <NotFoundState what={what} />}
      {error && !isNotFound(error) && (
        <ErrorState message={errorMessage(error)} onRetry={() => void refetch()} />
      )}
    </>
  );
}
