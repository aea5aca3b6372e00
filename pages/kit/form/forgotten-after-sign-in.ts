import { useEffect, useEffectEvent, useRef } from 'react';
import { ApiError } from '~/runtime/books/api-error';
import { ACCOUNT_CHANGED } from '~/runtime/control/control-account';

/**
 * Calls `forget` after a new sign-in, if the last refusal was only that the save didn't get to the books. Answers how to
 * note a refusal.
 */
export function useForgottenAfterSignIn(forget: () => void) {
  const reason = useRef<unknown>(null);
  const check = useEffectEvent(() => {
    if (reason.current instanceof ApiError && reason.current.save === 'not-saved') forget();
  });
  useEffect(() => {
    window.addEventListener(ACCOUNT_CHANGED, check);
    return () => window.removeEventListener(ACCOUNT_CHANGED, check);
  }, []);
  return (error: unknown) => {
    reason.current = error;
  };
}
