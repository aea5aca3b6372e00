import type { HttpRequest } from '@zarvo/service/http-message';

/**
 * Where a call comes from. A service that is reached from outside stands behind a proxy on the same computer, which
 * adds the caller's address as the last one of its header; nobody else is believed.
 */
export function callerAddress({ caller, headers }: HttpRequest): string {
  const isOwnComputer = caller === '::1' || /^(::ffff:)?127\./.test(caller);
  const forwarded = isOwnComputer ? headers['x-forwarded-for']?.split(',').at(-1)?.trim() : undefined;
  return (forwarded || caller).replace(/^::ffff:/, '');
}

/** The same for counting. */
export function callerNetwork(request: HttpRequest): string {
  const address = callerAddress(request);
  if (!address.includes(':')) return address;
  // Whoever has one IPv6 address has all that share its first half.
  const [start = ''] = address.split('::');
  return start.split(':').slice(0, 4).join(':');
}
