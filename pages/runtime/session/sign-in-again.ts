import { signInPath } from '@zarvo/native-contract/online/sign-in-path';

/** For a reader in a browser whose sign-in has ended: this page comes back after the next one. */
export function signInAgain(): void {
  location.assign(signInPath(location.pathname + location.search, true));
}
