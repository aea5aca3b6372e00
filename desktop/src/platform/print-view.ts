import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { type Browser, startBrowser } from './browser';
import { printInKiosk } from './kiosk-print';
import type { PrintKind, PrintView, Sheet } from './platform';
import { allowFilesOnly, printSheet } from './print-page';
import { printPdf } from './printers';
import type { ProtocolSession } from './protocol';

/** Millimetres and inches of the sheets, upright. */
const INCHES = { A4: [210 / 25.4, 297 / 25.4], A5: [148 / 25.4, 210 / 25.4] } as const;

/**
 * The browser stays so long after a print: a shop prints a bill every few minutes, and starting the browser takes
 * longer than printing one.
 */
const IDLE_MS = 5 * 60_000;

const EMPTY_FILE = 'empty.html';

interface PrintBrowserOptions {
  binary: string;
  profile: string;
  idleMs?: number;
  /** How long the browser may take to end by itself. */
  endPatienceMs?: number;
}

interface HiddenPage {
  browserContextId: string;
  targetId: string;
  session: ProtocolSession;
}

/** The hidden browser that lays out what is printed without a dialog or written as PDF. */
export class PrintBrowser {
  readonly #options: PrintBrowserOptions;
  /** The one file that each page may load. */
  readonly #files = new Map<string, string>();
  #browser: Promise<Browser> | null = null;
  /** Settles once no earlier browser has the profile any more. */
  #ending: Promise<unknown> = Promise.resolve();
  /** A page that is ready for what is printed next: the browser takes longer to make a page than to print it. */
  #spare: Promise<HiddenPage> | null = null;
  #open = 0;
  #idle: NodeJS.Timeout | undefined;

  constructor(options: PrintBrowserOptions) {
    this.#options = options;
  }

  async open(htmlFile: string, kind: PrintKind): Promise<PrintView> {
    clearTimeout(this.#idle);
    const browser = await (this.#browser ?? this.#start());
    const page = this.#spare ?? this.#newPage(browser);
    this.#spare = null;
    const { browserContextId, targetId, session } = await page;
    this.#open += 1;
    const url = pathToFileURL(htmlFile).href;
    this.#files.set(targetId, url);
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
        this.#spare ??= this.#newPage(browser);
        this.#spare.catch(() => undefined);
        this.#open -= 1;
        if (!this.#open) this.#idle = setTimeout(() => this.close(), this.#options.idleMs ?? IDLE_MS);
      },
    };
  }

  /** Makes a page that shows an empty file: from there on, the browser needs no further process for another one. */
  async #newPage(browser: Browser): Promise<HiddenPage> {
    const { browserContextId } = await browser.session.send('Target.createBrowserContext');
    const { targetId } = await browser.session.send('Target.createTarget', {
      url: 'about:blank',
      browserContextId,
    });
    const url = pathToFileURL(join(this.#options.profile, EMPTY_FILE)).href;
    this.#files.set(targetId, url);
    const session = await browser.attach(targetId);
    await session.send('Page.navigate', { url });
    return { browserContextId, targetId, session };
  }

  async close(): Promise<void> {
    clearTimeout(this.#idle);
    const browser = this.#browser;
    this.#browser = null;
    this.#spare = null;
    const end = async () => (await browser)?.close(this.#options.endPatienceMs);
    this.#ending = Promise.all([this.#ending, end().catch(() => undefined)]);
    await this.#ending;
  }

  #start(): Promise<Browser> {
    const browser = this.#ending
      .then(() => this.#launch())
      .catch(error => {
        console.error(error);
        return this.#launch();
      })
      .catch(error => {
        console.error(error);
        throw new Error('Printing could not start. Try again.');
      });
    this.#browser = browser;
    const forget = () => {
      // Another browser may have taken the place of this one by now.
      if (this.#browser !== browser) return;
      this.#browser = null;
      this.#spare = null;
    };
    browser.then(({ ended }) => ended.then(forget), forget);
    return browser;
  }

  async #launch(): Promise<Browser> {
    const { binary, profile } = this.#options;
    this.#files.clear();
    const browser = await startBrowser({ binary, profile, headless: true });
    await writeFile(join(profile, EMPTY_FILE), '');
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
    // Tags for screen readers are left out: they take as long as all the rest, and make the file of a long register
    // many times as large.
    generateTaggedPDF: false,
    marginTop: 0,
    marginBottom: 0,
    marginLeft: 0,
    marginRight: 0,
  });
  return Buffer.from(data, 'base64');
}
