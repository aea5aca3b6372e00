import type { PrintOutput } from '@zarvo/native-contract/bridge';
import { type Properties, track } from '~/runtime/analytics/events';
import { errorMessage } from '~/runtime/books/api-error';
import { hostBridge } from '~/runtime/host/bridges';
import { activeSession } from '~/runtime/session/active-session';
import { keptPrinter } from './print-choices';

const PAGE_HELD_MS = 60_000;

/**
 * Prints a page that the books lay out, by its address (`printViewUrl` and its kind). It goes to this computer's
 * kept printer at once, unless `ask` wants the print dialog.
 */
export async function printView(
  address: string,
  output: PrintOutput = 'printer',
  { ask = false }: { ask?: boolean } = {},
): Promise<void> {
  if (typeof window === 'undefined') return;
  const printer = output === 'printer' && !ask ? keptPrinter() : undefined;
  const facts = { ...printedFacts(address), output };
  try {
    await handOver(address, output, printer);
  } catch (error) {
    track('document_print_failed', { ...facts, message: errorMessage(error) });
    throw error;
  }
  track('document_printed', { ...facts, silent: printer !== undefined });
}

async function handOver(address: string, output: PrintOutput, printer: string | undefined): Promise<void> {
  const host = hostBridge();
  const session = activeSession();
  if (host) await host.print({ url: address, output, ...(printer !== undefined && { printer }) });
  else if (session?.mode === 'connected_primary') await showFetched(address, session.headers);
  else printOpened(address);
}

/** Prints in a page of its own, which stays after the browser's dialog has printed it or saved it as a PDF. */
function printOpened(address: string): void {
  const page = openPage(address);
  page.addEventListener('load', () => {
    // Where the sign-in has ended, or the backup is gone, the application opens in its place and leads on.
    if (!page.document.getElementById('root')) page.print();
  });
}

/** Opens a page that can't reach this one. */
function openPage(address: string): Window {
  const page = window.open(address, '_blank');
  if (!page) throw new Error('Allow a print window for Zarvo, then try again.');
  page.opener = null;
  return page;
}

/**
 * Opens a page with what the main device answers. It answers only to the session's headers, which an address opened by
 * itself doesn't carry.
 */
async function showFetched(address: string, headers: Record<string, string>): Promise<void> {
  // The page is opened before anything is waited for: later it would count as a pop-up that nobody asked for.
  const page = openPage('');
  try {
    const answer = await fetch(address, { headers });
    if (!answer.ok) throw new Error(`Unable to load the print view (${answer.status}).`);
    const url = URL.createObjectURL(new Blob([await answer.text()], { type: 'text/html' }));
    page.location.replace(url);
    setTimeout(() => URL.revokeObjectURL(url), PAGE_HELD_MS);
  } catch (error) {
    page.close();
    throw error;
  }
}

/** What is printed, as its address tells it, for the usage statistics. */
export function printedFacts(address: string): Properties {
  const { pathname, searchParams } = new URL(address, location.href);
  const [first, ...others] = pathname.split('/print-view/')[1]?.split('/') ?? [];
  const what = first === 'voucher' ? 'voucher' : first === 'ewb' ? 'eway_bill' : 'bill';
  return {
    what,
    documents: others.length + Number(what === 'bill'),
    page_size: searchParams.get('page_size') || 'usual',
    paper: searchParams.get('paper') || 'a4',
    copies: Number(searchParams.get('number_of_copies')) || 1,
  };
}
