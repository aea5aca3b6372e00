import type { HttpRequest } from '@zarvo/service/http-message';

/**
 * The address that a call comes from. A service that is reached from outside stands behind a proxy on the same
 * computer, which adds the caller's address as the last one of its header; nobody else is believed.
 */
export function callerAddress({ caller, headers }: HttpRequest): string {
  const isOwnComputer = caller === '::1' || /^(::ffff:)?127\./.test(caller);
  const forwarded = isOwnComputer ? headers['x-forwarded-for']?.split(',').at(-1)?.trim() : undefined;
  return (forwarded || caller).replace(/^::ffff:/, '');
}

/** The network that a call comes from, for counting its tries. */
export function callerNetwork(request: HttpRequest): string {
  const address = callerAddress(request);
  if (!address.includes(':')) return address;
  // An IPv6 network counts by its first half, since whoever has one address has all that share it.
  const [start = ''] = address.split('::');
  return start.split(':').slice(0, 4).join(':');
}
