import { isOwnAddress } from '@zarvo/values/own-address';

/** Checks where the control service is said to be: everything that this computer keeps secret is sent there. */
export function trustedControlURL(address: string): string {
  const { protocol, username, password, pathname, search, hash, origin } = new URL(address);
  if (username || password || search || hash || pathname !== '/') {
    throw new Error('Control URL must be an origin');
  }
  if (protocol !== 'https:' && !(protocol === 'http:' && isOwnAddress(address))) {
    throw new Error('Control service requires HTTPS');
  }
  return origin;
}
