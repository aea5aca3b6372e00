import { setTimeout as pause } from 'node:timers/promises';
import type { PrintKind, Sheet } from './platform';
import type { ProtocolSession } from './protocol';

const MOST_TRIES = 1000;
const TRY_EVERY_MS = 10;

/**
 * When a page of each kind has its content. An invoice marks itself, which may come before its last lines; both kinds
 * wait for their fonts and images.
 */
const READY = {
  invoice: `document.documentElement.dataset.printReady === 'true'`,
  // The frame shows an empty page before the report.
  report: 'document.body.hasChildNodes()',
};
const CONTENT_READY = `document.readyState === 'complete' && document.fonts?.status !== 'loading' && [...document.images].every(image => image.complete)`;

const DECLARED_SHEET = '({ ...document.documentElement.dataset })';

/** Waits until a page can be printed as it should look, and tells the sheet it is meant for. */
export async function printSheet(session: ProtocolSession, kind: PrintKind): Promise<Sheet> {
  const evaluate = async (expression: string): Promise<unknown> => {
    const { result } = await session.send('Runtime.evaluate', { expression, returnByValue: true });
    return result.value;
  };
  for (let tries = 0; (await evaluate(`${READY[kind]} && ${CONTENT_READY}`)) !== true; tries += 1) {
    if (tries === MOST_TRIES) throw new Error('Print layout did not finish rendering');
    await pause(TRY_EVERY_MS);
  }
  return kind === 'invoice'
    ? declaredSheet(await evaluate(DECLARED_SHEET))
    : { paper: 'A4', orientation: 'portrait' };
}

function declaredSheet(declared: unknown): Sheet {
  const { paper, orientation } = { paper: '', orientation: '', ...Object(declared) };
  return {
    paper: paper === 'A5' ? 'A5' : 'A4',
    orientation: orientation === 'landscape' ? 'landscape' : 'portrait',
  };
}

/** The script that prints through the browser's dialog. The page's own rules for its sheet come later and so win. */
export function printScript({ paper, orientation }: Sheet): string {
  const style = `@page { size: ${paper} ${orientation}; margin: 0 } * { print-color-adjust: exact }`;
  return `{
    const style = document.createElement('style');
    style.textContent = ${JSON.stringify(style)};
    document.head.prepend(style);
    print();
  }`;
}

/** Lets each page load its own file and refuses every other request, whoever makes it. */
export function allowFilesOnly(browser: ProtocolSession, files: ReadonlyMap<string, string>): Promise<void> {
  browser.on('Fetch.requestPaused', ({ requestId, request, frameId }) => {
    if (files.get(frameId) === request.url) browser.post('Fetch.continueRequest', { requestId });
    else browser.post('Fetch.failRequest', { requestId, errorReason: 'BlockedByClient' });
  });
  return browser.send('Fetch.enable', { patterns: [{ urlPattern: '*' }] });
}
