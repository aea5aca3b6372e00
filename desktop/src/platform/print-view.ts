import { pathToFileURL } from 'node:url';
import { type Browser, startBrowser } from './browser';
import { printInKiosk } from './kiosk-print';
import type { PrintKind, PrintView, Sheet } from './platform';
import { allowFilesOnly, printSheet } from './print-page';
import { printPdf } from './printers';
import type { ProtocolSession } from './protocol';

/** Millimetres and inches of the sheets, upright. */
const INCHES = { A4: [210 / 25.4, 297 / 25.4], A5: [148 / 25.4, 210 / 25.4] } as const;

/** A shop prints bill after bill: the hidden browser stays for a while. */
const IDLE_MS = 60_000;

interface PrintBrowserOptions {
  binary: string;
  profile: string;
  idleMs?: number;
}

/** The hidden browser that lays out what is printed without a dialog or written as PDF. */
export class PrintBrowser {
  readonly #options: PrintBrowserOptions;
  /** The one file that each page may load. */
  readonly #files = new Map<string, string>();
  #browser: Promise<Browser> | null = null;
  #idle: NodeJS.Timeout | undefined;

  constructor(options: PrintBrowserOptions) {
    this.#options = options;
  }

  async open(htmlFile: string, kind: PrintKind): Promise<PrintView> {
    clearTimeout(this.#idle);
    this.#browser ??= this.#start().catch(error => {
      this.#browser = null;
      throw error;
    });
    const browser = await this.#browser;
    const { browserContextId } = await browser.session.send('Target.createBrowserContext');
    const { targetId } = await browser.session.send('Target.createTarget', {
      url: 'about:blank',
      browserContextId,
    });
    const url = pathToFileURL(htmlFile).href;
    this.#files.set(targetId, url);
    const session = await browser.attach(targetId);
    await session.send('Page.navigate', { url });
    return {
      ready: () => printSheet(session, kind),
      pdf: sheet => pagePdf(session, sheet),
      print: async (sheet, printer) => {
        if (process.platform === 'win32') await printInKiosk(this.#options.binary, htmlFile, kind, printer);
        else await printPdf(await pagePdf(session, sheet), sheet, printer);
      },
      close: async () => {
        this.#files.delete(targetId);
        browser.session.post('Target.disposeBrowserContext', { browserContextId });
        if (!this.#files.size) this.#idle = setTimeout(() => this.close(), this.#options.idleMs ?? IDLE_MS);
      },
    };
  }

  async close(): Promise<void> {
    clearTimeout(this.#idle);
    const browser = this.#browser;
    this.#browser = null;
    await (await browser)?.close();
  }

  async #start(): Promise<Browser> {
    const { binary, profile } = this.#options;
    const browser = await startBrowser({ binary, profile, headless: true });
    browser.ended.then(() => {
      this.#browser = null;
    });
    await allowFilesOnly(browser.session, this.#files);
    return browser;
  }
}

async function pagePdf(session: ProtocolSession, { paper, orientation }: Sheet): Promise<Buffer> {
  const [paperWidth, paperHeight] = INCHES[paper];
  const { data } = await session.send('Page.printToPDF', {
    paperWidth,
    paperHeight,
    landscape: orientation === 'landscape',
    printBackground: true,
    preferCSSPageSize: true,
    marginTop: 0,
    marginBottom: 0,
    marginLeft: 0,
    marginRight: 0,
  });
  return Buffer.from(data, 'base64');
}
