/*
 * Turns invoice pages and report documents into paper or PDF files. An invoice is loaded from the
 * engine with the session's headers, a report arrives as HTML in the request. From there a print
 * goes either to the window's dialog or silently to a printer, and a PDF is offered through the
 * window's file saving. Silent prints and PDFs share one path, which writes the HTML into a
 * temporary folder and opens it in a print view. Printers are checked by name before a silent
 * print, but a system that is slow to answer doesn't stop it.
 */
import { mkdtemp, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { PrinterInfo } from '@zarvo/native-contract/bridge';
import { RUNTIME_SECRET_HEADER } from '@zarvo/native-contract/headers';
import type { LedgerSession } from '@zarvo/native-contract/ledger-session';
import { forwardable } from '@zarvo/native-contract/relay-job';
import { checkSavedFile } from '@zarvo/native-contract/saved-file';
import type { RunningEngine } from '@zarvo/native-runtime/native-host';
import { discard } from '@zarvo/service/held-files';
import { requestBytes } from '@zarvo/service/http-client';
import type { AppWindow, Platform, PrintKind, PrintView, Sheet } from '../platform/platform';
import { KnownPrinters } from './known-printers';
import { pdfName } from './print-names';
import { secureReport } from './report-document';

const PRINT_VIEWS = '/api/zarvo/invoice/print-view/';
const LOAD_TIMEOUT_MS = 25_000;
const RELAYED_TIMEOUT_MS = 15_000;

type Fields = Record<string, unknown>;

/** Brings pages onto paper and into files; they reach neither by themselves. */
export class Printing {
  readonly #platform: Pick<Platform, 'openPrintView' | 'temp'>;
  readonly #printers: KnownPrinters;
  readonly #window: Pick<AppWindow, 'printWithDialog' | 'saveFile'>;

  constructor(
    platform: Pick<Platform, 'openPrintView' | 'printers' | 'temp'>,
    window: Pick<AppWindow, 'printWithDialog' | 'saveFile'>,
    printerPatienceMs?: number,
  ) {
    this.#platform = platform;
    // Without a patience given, `KnownPrinters` uses its own default.
    this.#printers = new KnownPrinters(() => platform.printers(), printerPatienceMs);
    this.#window = window;
  }

  /** Asks the system for its printers early, so that the first bill needn't wait for that. */
  learnPrinters(): void {
    // A failure is dropped here, since the next need for the printers asks again.
    this.#printers.refresh().catch(() => undefined);
  }

  async printers(): Promise<PrinterInfo[]> {
    const printers = await this.#printers.list();
    // Sorts a copy, because the list is the very one that `KnownPrinters` keeps.
    return printers.toSorted((one, other) => one.label.localeCompare(other.label));
  }

  /** Prints an invoice page of the open year: without a dialog when a printer is named, be it by the empty text. */
  async print({ apiBaseUrl, headers }: LedgerSession, { url, output, printer }: Fields): Promise<void> {
    // Parsing resolves dots before the comparison, so `print-view/../../runtime/status` is judged
    // as `/api/zarvo/runtime/status` and refused. What can't be parsed becomes the empty text,
    // which fails the same check.
    const address = typeof url === 'string' && URL.canParse(url) ? new URL(url).href : '';
    if (!address.startsWith(apiBaseUrl + PRINT_VIEWS)) {
      throw new Error('Only this ledger’s invoice print pages can be opened');
    }
    const html = await loadPage(address, headers, LOAD_TIMEOUT_MS).catch(() => {
      throw new Error('Unable to load the invoice for printing');
    });
    // The type decides, not the content: an empty printer name is silent too, while a missing one
    // leads to the dialog.
    const isSilent = output === 'printer' && typeof printer === 'string';
    if (!isSilent) return this.#render(html, 'invoice', output, 'invoice');
    // The empty name has nothing to look up and goes straight on to the print.
    if (printer && !(await this.#mayHave(printer))) {
      throw new Error(
        `This computer has no printer named ${printer}. Choose its printer in Print Settings (8 W).`,
      );
    }
    await this.#printSilently(html, printer);
  }

  /** Prints a bill that another device made through this main device. The failures end a sentence of the relay. */
  async printRelayed(engine: RunningEngine | null, route: string, printer: string): Promise<void> {
    // Nobody at this computer sees a dialog for such a bill, so everything that can be refused is
    // checked before the page is loaded.
    if (!engine) throw new Error('its books are not open');
    if (!route.startsWith(PRINT_VIEWS) || !forwardable(route)) {
      throw new Error('only this ledger’s invoice print pages can be printed');
    }
    if (printer && !(await this.#mayHave(printer))) {
      throw new Error(`it has no printer named ${printer}; choose its printer in Quick Bill setup`);
    }
    // With no name given, one printer of whatever name will do. This fails only when the system
    // has answered with an empty list.
    if (!printer && !(await this.#printers.mayHave(() => true))) throw new Error('it has no printer yet');
    const headers = { [RUNTIME_SECRET_HEADER]: engine.secret };
    const html = await loadPage(engine.baseUrl + route, headers, RELAYED_TIMEOUT_MS).catch(() => {
      throw new Error('the bill could not be loaded for printing');
    });
    await this.#printSilently(html, printer);
  }

  async printDocument({ html, title, output }: Fields): Promise<void> {
    // `html` is still of unknown type here; `secureReport` makes the text that is printed or
    // saved.
    await this.#render(secureReport(html), 'report', output, title);
  }

  async saveFile(input: Fields): Promise<void> {
    const { name, data, mimeType } = checkSavedFile(input);
    await this.#window.saveFile(name, Buffer.from(data, 'base64'), mimeType);
  }

  /**
   * The dialog gets the HTML itself, while a PDF is first made in a print view. Any other output
   * is refused, for an invoice only after its page has been loaded.
   */
  async #render(html: string, kind: PrintKind, output: unknown, title: unknown): Promise<void> {
    if (output === 'printer') return this.#window.printWithDialog(html, kind);
    if (output !== 'pdf') throw new Error('Unsupported print output');
    const pdf = await this.#withPrintView(html, kind, (view, sheet) => view.pdf(sheet));
    await this.#window.saveFile(pdfName(title), pdf, 'application/pdf');
  }

  #printSilently(html: string, printer: string): Promise<void> {
    return this.#withPrintView(html, 'invoice', (view, sheet) => view.print(sheet, printer));
  }

  #mayHave(name: string): Promise<boolean> {
    return this.#printers.mayHave(printer => printer.name === name);
  }

  /**
   * Lends `use` a view that lives just as long as its promise. The folder has a name of its own
   * for each call, so prints that overlap don't share a file.
   */
  async #withPrintView<Result>(
    html: string,
    kind: PrintKind,
    use: (view: PrintView, sheet: Sheet) => Promise<Result>,
  ): Promise<Result> {
    const folder = await mkdtemp(join(this.#platform.temp, 'zarvo-print-'));
    let view: PrintView | undefined;
    try {
      const file = join(folder, 'print.html');
      await writeFile(file, html, { mode: 0o600 });
      view = await this.#platform.openPrintView(file, kind);
      // The `await` is needed: without it the `finally` block would close the view while `use` is
      // still printing.
      return await use(view, await view.ready());
    } finally {
      // The view is closed before its file goes. It is undefined where writing the file or opening
      // the view failed, and the folder is discarded then as well.
      await view?.close();
      // Nobody waits for the end of this folder, since the paper has come.
      void discard(folder, { recursive: true });
    }
  }
}

async function loadPage(url: string, headers: Record<string, string>, timeoutMs: number): Promise<string> {
  return Buffer.from(await requestBytes(url, { headers, timeoutMs })).toString('utf8');
}
