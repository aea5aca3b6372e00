import { mkdtemp } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { discard } from '@zarvo/service/held-files';
import { startBrowser } from './browser';
import type { PrintKind } from './platform';
import { allowFilesOnly, printScript, printSheet } from './print-page';

/**
 * How long the printer's driver may take: as long as the browser itself waits for it. Many bills in one print may need
 * a good part of it.
 */
const HAND_OVER_MS = 2 * 60_000;

const OFF_SCREEN = ['--window-position=-32000,-32000', '--window-size=800,600'];

/**
 * Windows has no command that prints a PDF. There a browser beyond the screen's edge prints the page itself: in its
 * kiosk mode the print dialog takes the printer that the profile names and confirms itself.
 */
export async function printInKiosk(
  binary: string,
  htmlFile: string,
  kind: PrintKind,
  printer: string,
  handOverMs = HAND_OVER_MS,
): Promise<void> {
  const profile = await mkdtemp(join(tmpdir(), 'zarvo-kiosk-'));
  try {
    const browser = await startBrowser({
      binary,
      profile,
      headless: false,
      preferences: { printing: { print_preview_sticky_settings: { appState: dialogState(printer) } } },
      arguments: ['--kiosk-printing', ...OFF_SCREEN, '--app=data:text/html,'],
    });
    const targetId = await browser.firstPage;
    const url = pathToFileURL(htmlFile).href;
    await allowFilesOnly(browser.session, new Map([[targetId, url]]));
    const session = await browser.attach(targetId);
    await session.send('Page.navigate', { url });
    const sheet = await printSheet(session, kind);
    await session.send('Runtime.evaluate', { expression: printScript(sheet), userGesture: true });
    // The browser ends once the printer's driver has all pages.
    if (await browser.close(handOverMs)) return;
    throw new Error(
      'The printer did not take all pages in time. Check that it is on, and which pages have come out, before you print again.',
    );
  } finally {
    void discard(profile, { recursive: true });
  }
}

/** What the print dialog remembers of its last use. Without a printer in it, the dialog takes the default one. */
function dialogState(printer: string): string {
  const destination = { id: printer, origin: 'local', account: '', capabilities: {}, displayName: printer };
  return JSON.stringify({
    version: 2,
    recentDestinations: printer ? [destination] : [],
    isCssBackgroundEnabled: true,
  });
}
