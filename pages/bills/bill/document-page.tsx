import type { UseQueryResult } from '@tanstack/react-query';
import type { ReactNode } from 'react';
import { ErrorState, LoadingState, NotFoundState } from '~/kit/screen/view-states';
import { errorMessage, isNotFound } from '~/runtime/books/api-error';

interface DocumentPageProps<Document> {
  /** Such as "bill". */
  what: string;
  query: UseQueryResult<Document>;
  children: (document: Document) => ReactNode;
}

/** Shows a document as soon as it is there, and until then why it isn't. */
export function DocumentPage<Document>({ what, query, children }: DocumentPageProps<Document>) {
  const { data, error, refetch } = query;
  if (isNotFound(error)) return <NotFoundState what={what} />;
  if (data !== undefined) return children(data);
  if (error) return <ErrorState message={errorMessage(error)} onRetry={() => void refetch()} />;
  return <LoadingState label={`Loading ${what}`} />;
}
