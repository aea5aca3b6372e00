/*
 * Builds a request as the engine's handlers take it, with the body as UTF-8 JSON.
 */
import type { HttpRequest } from '@zarvo/service/http-message';

export function httpRequest(
  method: string,
  url: string,
  body?: unknown,
  headers: Record<string, string> = {},
): HttpRequest {
  // No body gives zero bytes, while null is sent as the text null.
  const bytes = new TextEncoder().encode(body === undefined ? '' : JSON.stringify(body));
  return { method, url, headers, body: bytes, caller: '127.0.0.1' };
}
