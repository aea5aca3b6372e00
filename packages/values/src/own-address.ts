const OWN_HOSTS = ['127.0.0.1', 'localhost', '[::1]'];

/** Whether an address leads to the very computer that asks. */
export function isOwnAddress(address: string): boolean {
  return URL.canParse(address) && OWN_HOSTS.includes(new URL(address).hostname);
}
