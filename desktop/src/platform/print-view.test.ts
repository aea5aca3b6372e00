/*
 * Prints small HTML pages through a real browser and measures the PDFs that come out: sheet size,
 * number of pages, what a page may load, and what reaches the print command. The tests share one
 * temporary folder and, except for the last, one platform, and each closes a view before it opens
 * another. The last test drives a PrintBrowser of its own, whose binary is a script that can be
 * made to fail.
 */
import { chmod, mkdtemp, readFile, rm, writeFile } from 'node:fs/promises';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { delimiter, join } from 'node:path';
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest';
import { BROWSER_WAIT_MS, BUILT } from '../../testing/open-window';
import { pdfSize } from '../../testing/pdf-size';
import { secureReport } from '../printing/report-document';
import { browserPlatform } from './browser-platform';
import { findBrowser } from './find-browser.mjs';
import type { Platform, PrintKind } from './platform';
import { PrintBrowser } from './print-view';

let folder: string;
let platform: Platform;

beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), 'zarvo-print-test-'));
  const environment = { ...process.env, ZARVO_HEADLESS: '1' };
  platform = browserPlatform({ userData: folder, resources: BUILT, environment });
});

afterEach(() => {
  vi.unstubAllEnvs();
  vi.restoreAllMocks();
});

// The platform is closed before its folder goes, since that folder is its userData and may still
// be written to. Retries cover files that are released late.
afterAll(async () => {
  await platform.close();
  await rm(folder, { recursive: true, force: true, maxRetries: 5 });
}, BROWSER_WAIT_MS);

/**
 * Each call overwrites the same print.html, so a test must be done with one view before it opens
 * the next.
 */
async function openPage(html: string, kind: PrintKind) {
  const file = join(folder, 'print.html');
  await writeFile(file, html);
  return platform.openPrintView(file, kind);
}

// Sizes are width and height in millimetres. The invoice gets the A5 it declares, turned from 148
// by 210 to 210 by 148; the report declares A5 as well, yet comes out on A4.
test.each<[string, PrintKind, string, number[]]>([
  [
    'an invoice on the sheet it declares',
    'invoice',
    'data-paper="A5" data-orientation="landscape"',
    [210, 148],
  ],
  ['a report upright on A4', 'report', 'data-paper="A5"', [210, 297]],
])(
  'prints %s',
  async (_, kind, sheet, size) => {
    // The mark is set 50 ms after the script runs, which covers a page that becomes ready only
    // after it has loaded.
    const late = `<script>setTimeout(() => { document.documentElement.dataset.printReady = 'true' }, 50)</script>`;
    const view = await openPage(`<!doctype html><html ${sheet}><body>Bill${late}</body></html>`, kind);
    expect(pdfSize(await view.pdf(await view.ready()))).toEqual(size);
    await view.close();
  },
  BROWSER_WAIT_MS,
);

test(
  'a long invoice is printed to its last sheet, and nothing of it on the next one',
  async () => {
    // Each paragraph ends its page, so 150 of them must give 150 pages, with no blank one after
    // the last break. The single page that follows would show whatever the long invoice had left
    // behind.
    const sheets = (count: number) => `<p>${'Neem Gold 1LTR '.repeat(100)}`.repeat(count);
    const pages: number[] = [];
    for (const count of [150, 1]) {
      const html = `<!doctype html><html data-print-ready="true"><style>p { break-after: page }</style>`;
      const view = await openPage(html + sheets(count), 'invoice');
      const pdf = await view.pdf(await view.ready());
      // Latin-1 turns each byte into one character, so binary data can be searched as text. The
      // word boundary leaves out "/Type /Pages", the node that groups the pages.
      pages.push(pdf.toString('latin1').match(/\/Type \/Page\b/g)?.length ?? 0);
      await view.close();
    }
    expect(pages).toEqual([150, 1]);
  },
  BROWSER_WAIT_MS,
);

test(
  'a report keeps its sheet and runs nothing, however it begins',
  async () => {
    const script = `<script>document.documentElement.dataset.paper = 'A5'</script>`;
    // HTML parsers end a comment at "<!-->" at once, so the script after it is live, though a
    // plain search for "-->" would take it for part of the comment.
    const report = `<!-->${script}<!-- --><html data-orientation="landscape" data-print-ready="true"><head>${script}`;
    // The kind is invoice because an invoice follows the paper that the page declares: had a
    // script run, the sheet would be A5, 210 by 148, and not A4 across.
    const view = await openPage(secureReport(report), 'invoice');
    expect(pdfSize(await view.pdf(await view.ready()))).toEqual([297, 210]);
    await view.close();
  },
  BROWSER_WAIT_MS,
);

test(
  'a printed page loads nothing but itself',
  async () => {
    const asked: (string | undefined)[] = [];
    // The server notes whatever is asked of it, so an image, a frame, a fetch or a new window that
    // got through would leave its path in the list.
    const server = createServer((request, response) => {
      asked.push(request.url);
      response.end();
    });
    // Port 0 lets the system choose a free one, which is known only once the server listens.
    await new Promise<void>(resolve => server.listen(0, '127.0.0.1', resolve));
    const { port } = server.address() as AddressInfo;
    const outside = `http://127.0.0.1:${port}`;
    const view = await openPage(
      `<!doctype html><img src="${outside}/image"><iframe src="${outside}/frame"></iframe>
       <script>fetch('${outside}/call'); window.open('${outside}/window')</script>`,
      'report',
    );
    await view.ready();
    await view.close();
    server.close();
    expect(asked).toEqual([]);
  },
  BROWSER_WAIT_MS,
);

test.runIf(process.platform !== 'win32')(
  'prints without a dialog on the printer named, and tells why it refuses',
  async () => {
    const program = join(folder, 'lp');
    await writeFile(
      program,
      `#!/bin/sh
cat > "${folder}/printed.pdf"
echo "$@" > "${folder}/arguments"
case "$*" in *Broken*) echo 'lp: The printer or class does not exist.' >&2; exit 1;; esac
`,
    );
    await chmod(program, 0o755);
    // The folder comes first in the search path, so this lp is found before an installed one. The
    // stub is undone after the test.
    vi.stubEnv('PATH', `${folder}${delimiter}${process.env.PATH}`);

    const view = await openPage('<!doctype html><p>Bill', 'report');
    const sheet = await view.ready();
    // The sheet passed in decides, not the one that the page reported: A5 must show both in the
    // media option and in the size of the PDF.
    await view.print({ ...sheet, paper: 'A5' }, 'Counter');
    expect(await readFile(join(folder, 'arguments'), 'utf8')).toBe('-d Counter -o media=A5\n');
    expect(pdfSize(await readFile(join(folder, 'printed.pdf')))).toEqual([148, 210]);
    // An empty name stands for the default printer, so no "-d" may be passed.
    await view.print(sheet, '');
    expect(await readFile(join(folder, 'arguments'), 'utf8')).toBe('-o media=A4\n');
    // The anchored pattern also demands that the "lp: " prefix and the closing line break are
    // gone.
    await expect(view.print(sheet, 'Broken')).rejects.toThrow(/^The printer or class does not exist\.$/);
    await view.close();
  },
  BROWSER_WAIT_MS,
);

test.runIf(process.platform !== 'win32')(
  'prints again after a browser that would not end, and after one that would not start',
  async () => {
    vi.spyOn(console, 'error').mockImplementation(() => undefined);
    const binary = join(folder, 'browser');
    // The script ends in exec, which keeps the process id, so the number written here is that of
    // the browser itself.
    const pidFile = join(folder, 'pid');
    // This browser fails once where there is a file "ill".
    await writeFile(
      binary,
      `#!/bin/sh
rm "${folder}/ill" 2>/dev/null && exit 1
echo $$ > "${pidFile}"
exec "${findBrowser()}" "$@"
`,
      { mode: 0o755 },
    );
    // With no idle time the browser is told to end as soon as its last view closes, and it gets
    // 100 ms to do so.
    const printing = new PrintBrowser({
      binary,
      profile: join(folder, 'own'),
      idleMs: 0,
      endPatienceMs: 100,
    });
    const file = join(folder, 'print.html');
    await writeFile(file, '<!doctype html><p>Bill');
    for (const isStuck of [true, false]) {
      // The script deletes this file as it fails, so it is written anew for each round: the first
      // start fails and the second one succeeds.
      await writeFile(join(folder, 'ill'), '');
      const view = await printing.open(file, 'report');
      expect(pdfSize(await view.pdf(await view.ready()))).toEqual([210, 297]);
      // A stopped process cannot end by itself, so the next round opens only if the old browser's
      // end does not wait for it forever.
      if (isStuck) process.kill(Number(await readFile(pidFile, 'utf8')), 'SIGSTOP');
      await view.close();
      // The browser may be idle for no time, so that its end begins at once.
      await new Promise(resolve => setTimeout(resolve));
    }
    await printing.close();
    // Now both the first start and its repetition fail, which is when the message for the user
    // appears.
    await writeFile(binary, '#!/bin/sh\nexit 1', { mode: 0o755 });
    await expect(printing.open(file, 'report')).rejects.toThrow(/^Printing could not start. Try again.$/);
  },
  BROWSER_WAIT_MS,
);
