import { useQuery } from '@tanstack/react-query';
import { useEffect } from 'react';
import { signInAgain } from '~/runtime/session/sign-in-again';
import { isSignedOut, listOnlineLedgers, onlineLedgersKey, watchSignOuts } from './online-client';

/** The years that the reader may see. */
export function useOnlineLedgers(enabled = true) {
  const ledgers = useQuery({
    queryKey: onlineLedgersKey,
    queryFn: listOnlineLedgers,
    retry: false,
    enabled,
    // An answer never counts as fresh. The shop goes on billing while its books are read, and what was the latest
    // backup soon isn't.
    staleTime: 0,
    refetchInterval: 60_000,
    refetchOnWindowFocus: true,
  });
  useSignedOut(ledgers.error);
  return ledgers;
}

export function useSignedOut(error: unknown): void {
  const signedOut = isSignedOut(error);
  useEffect(() => {
    if (signedOut) signInAgain();
  }, [signedOut]);
}

/** Whoever signs out leaves no books behind in another tab, also where the line is too bad to ask the server. */
export function useSignOutElsewhere(): void {
  useEffect(() => watchSignOuts(signInAgain), []);
}
