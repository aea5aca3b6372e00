import type { PrintOutput } from '@zarvo/native-contract/bridge';
import { messageOf } from '@zarvo/values/message-of';
import { track } from '../analytics/events';
import { markedRowCount } from '../analytics/screen-visit';
import { hostBridge } from './bridges';
import { snapshotReport } from './report-snapshot';

const printPage = typeof window === 'undefined' ? () => undefined : window.print.bind(window);
let installed = false;

const onReport = () => location.pathname.startsWith('/reports');

/**
 * Prints the report on the screen, or saves it as PDF, through the host where there is one. `apart`, a party's name
 * or "2 of 5", keeps the files of a report apart.
 */
export async function printReport(output: PrintOutput = 'printer', apart = ''): Promise<void> {
  const host = hostBridge();
  if (!host) {
    printPage();
    return;
  }
  try {
    if (!onReport()) throw new Error('Open a report before printing it.');
    const { html, title } = await snapshotForPrint();
    await host.printDocument({ html, title: fileTitle(`${title} ${apart}`), output });
    track('report_printed', { output, marked_rows: markedRowCount() });
  } catch (error) {
    track('report_print_failed', { output, message: messageOf(error, '') });
    throw error;
  }
}

/**
 * The report's title as a part of a file's name, which keeps letters, digits and hyphens: "TCS - TDS Statement",
 * "Cust-Supp Analysis".
 */
function fileTitle(title: string): string {
  return title
    .replace(/\.?\//g, '-')
    .replace(/[^\p{L}\p{M}\p{N}_-]+/gu, ' ')
    .trim();
}

/**
 * Takes the page as it is printed: screens lay themselves out for paper between these two events, as they do for the
 * browser's own print.
 */
async function snapshotForPrint() {
  window.dispatchEvent(new Event('beforeprint'));
  try {
    return await snapshotReport();
  } finally {
    window.dispatchEvent(new Event('afterprint'));
  }
}

/** Prints what the page shows by now, a report through the host. Ends once the user has closed the print dialog. */
export async function printShown(output?: PrintOutput, apart?: string): Promise<void> {
  if (hostBridge() && onReport()) await printReport(output, apart);
  else printPage();
}

type SavePaper = () => Promise<void>;
/**
 * How the screen saves its paper, and then the dialog over it: the last one stands in front, and is what the user
 * means.
 */
const ownPapers: SavePaper[] = [];

/**
 * For a screen that lays out its paper itself, and so also saves it itself: what is too long for one document becomes
 * several.
 */
export function savesOwnPaper(save: SavePaper): () => void {
  ownPapers.push(save);
  return () => void ownPapers.splice(ownPapers.indexOf(save), 1);
}

export function isPaperInFront(save: SavePaper): boolean {
  return ownPapers.at(-1) === save;
}

/** Saves the report on the screen as PDF. */
export async function saveReport(): Promise<void> {
  await (ownPapers.at(-1) ?? (() => printReport('pdf')))();
}

/** Sends the page's own print command through the host, too. */
export function installReportPrinting(): void {
  if (installed || !hostBridge()) return;
  installed = true;
  window.print = () => {
    printShown().catch((error: unknown) => {
      alert(messageOf(error, 'Unable to print report'));
    });
  };
}
