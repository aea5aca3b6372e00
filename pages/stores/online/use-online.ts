import { useQuery } from '@tanstack/react-query';
import { useEffect } from 'react';
import { isSignedOut, listOnlineLedgers, onlineLedgersKey } from './online-client';

/** The years that the reader may see. Whoever isn't signed in any more is told by `onSignedOut`. */
export function useOnlineLedgers(onSignedOut: () => void = goToSignIn, enabled = true) {
  const ledgers = useQuery({
    queryKey: onlineLedgersKey,
    queryFn: listOnlineLedgers,
    retry: false,
    enabled,
    // The shop goes on billing while its books are read: what was the latest backup soon isn't.
    staleTime: 0,
    refetchInterval: 60_000,
    refetchOnWindowFocus: true,
  });
  useSignedOut(ledgers.error, onSignedOut);
  return ledgers;
}

export function useSignedOut(error: unknown, onSignedOut: () => void = goToSignIn): void {
  const signedOut = isSignedOut(error);
  // biome-ignore lint/correctness/useExhaustiveDependencies: it's told once.
  useEffect(() => {
    if (signedOut) onSignedOut();
  }, [signedOut]);
}

export function goToSignIn(): void {
  location.assign('/');
}
