/*
 * Turns a route's error into a message with a way to try again. What could not be found gets a
 * fixed text, and other errors their own.
 */
import { type ErrorComponentProps, useRouter } from '@tanstack/react-router';
import { useEffect } from 'react';
import { Button } from '~/kit/fields/button';
import { captureException } from '~/runtime/analytics/events';
import { ApiError, errorMessage, isNotFound } from '~/runtime/books/api-error';
import { reloadPage, ScreenNotLoaded } from '../screens/load-screen';
import { MessagePage } from './message-page';

/** Stands in the place of a route whose guard, loader or screen failed. */
export function RouteErrorPage({ error, reset }: ErrorComponentProps) {
  const router = useRouter();
  useEffect(() => {
    // An ApiError is not reported; other errors are, once for each error object and not at every
    // render.
    if (!(error instanceof ApiError)) captureException(error, { boundary: 'route' });
  }, [error]);

  const missing = isNotFound(error);
  return (
    <MessagePage
      warning
      heading={missing ? 'Not found' : 'Something went wrong'}
      message={missing ? 'This page or record could not be found.' : errorMessage(error)}
    >
      <Button
        onClick={() => {
          // Missing screen code needs a new page; otherwise reset() clears the error and
          // invalidate() loads the route again.
          if (error instanceof ScreenNotLoaded) return void reloadPage();
          reset();
          void router.invalidate();
        }}
      >
        Try again
      </Button>
    </MessagePage>
  );
}
