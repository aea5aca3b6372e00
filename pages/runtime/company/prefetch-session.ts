import { queryClient } from '../books/query-cache';
import { hasOpenBooks, runtimeConfig } from '../session/runtime-config';
import { companyInfoQuery } from './company-info';

/**
 * Asks for what the frame shows first. Nobody waits for the answer: the frame is drawn at once, also over
 * books that don't answer.
 */
export function prefetchSession(): void {
  if (hasOpenBooks(runtimeConfig())) void queryClient.prefetchQuery(companyInfoQuery);
}
