/*
 * Pauses chosen requests of the browser and settles each in one of three ways: with content from
 * this process, with a failure, or by letting it go on. The host page comes from a string, and the
 * views' files come from `serve` if there is one.
 */
import type { PageFile } from '@zarvo/service/serve-ui';
import type { Protocol } from 'devtools-protocol';
import type { WindowOptions } from './platform';
import type { ProtocolSession } from './protocol';

/** Answers the browser's requests for the window's pages from this process, without any server or port. */
export function answerPageRequests(
  browser: ProtocolSession,
  host: { url: string; page: string },
  { pageOrigin, serve }: Pick<WindowOptions, 'pageOrigin' | 'serve'>,
  isViewFrame: (frameId: string) => boolean,
): Promise<void> {
  const hostOrigin = new URL(host.url).origin;

  const find = async (url: URL): Promise<PageFile | null> => {
    if (url.href === host.url) return { type: 'text/html; charset=utf-8', body: Buffer.from(host.page) };
    // Other addresses on the host's origin get a 404 and never reach `serve`.
    if (url.origin === hostOrigin) return null;
    return (await serve?.(url.pathname)) ?? null;
  };

  browser.on('Fetch.requestPaused', async ({ requestId, request, frameId }) => {
    const url = new URL(request.url);
    if (url.origin === hostOrigin || (serve && url.origin === pageOrigin)) {
      // A failing `serve` ends as a 404 too; without an answer the paused request would hang.
      const file = await find(url).catch(() => null);
      return browser.post('Fetch.fulfillRequest', answer(requestId, file));
    }
    // A view stays where it is rather than show another origin. Frames inside its page may.
    if (url.origin !== pageOrigin && isViewFrame(frameId)) {
      return browser.post('Fetch.failRequest', { requestId, errorReason: 'Aborted' });
    }
    browser.post('Fetch.continueRequest', { requestId });
  });

  // Documents are paused for every address, because the check on view frames needs them. Other
  // resources of foreign origins load without a pause.
  const patterns = [
    { urlPattern: `${hostOrigin}/*` },
    { urlPattern: '*', resourceType: 'Document' as const },
  ];
  if (serve) patterns.push({ urlPattern: `${pageOrigin}/*` });
  return browser.send('Fetch.enable', { patterns });
}

function answer(requestId: string, file: PageFile | null): Protocol.Fetch.FulfillRequestRequest {
  if (!file) return { requestId, responseCode: 404, responsePhrase: 'Not Found' };
  // The protocol carries the body as base64.
  return {
    requestId,
    responseCode: 200,
    responseHeaders: [{ name: 'Content-Type', value: file.type }],
    body: file.body.toString('base64'),
  };
}
