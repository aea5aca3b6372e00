import { signInPath } from '@zarvo/native-contract/online/sign-in-path';

/** Leads a reader in a browser whose sign-in has ended to a new one, after which this page comes back. */
export function signInAgain(): void {
  location.assign(signInPath(location.pathname + location.search, true));
}
