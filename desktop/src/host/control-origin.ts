/** Checks where the control service is said to be: everything that this computer keeps secret is sent there. */
export function trustedControlURL(address: string): string {
  const { protocol, hostname, username, password, pathname, search, hash, origin } = new URL(address);
  if (username || password || search || hash || pathname !== '/') {
    throw new Error('Control URL must be an origin');
  }
  const isLoopback = ['127.0.0.1', 'localhost', '[::1]'].includes(hostname);
  if (protocol !== 'https:' && !(protocol === 'http:' && isLoopback)) {
    throw new Error('Control service requires HTTPS');
  }
  return origin;
}
