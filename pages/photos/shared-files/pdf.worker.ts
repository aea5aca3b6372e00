/*
 * Draws the first pages of a PDF as JPEG pictures in a worker, answering the calls made by
 * `pdfPages`. The PDFium library is loaded once and shared by the calls; each call opens its own
 * document, draws its pages in turn and destroys it.
 */
import { type PDFiumDocument, PDFiumLibrary } from '@hyzyla/pdfium';
import libraryFile from '@hyzyla/pdfium/pdfium.wasm?url';
import { answerCalls } from '~/runtime/worker-calls';
import type { PdfPagesAnswer, PdfPagesRequest } from './pdf-pages';

/** The longest side of a page's picture: as sharp as a phone's photo of the page, so that codes are found. */
const LONGEST_SIDE = 4_000;
const MOST_PIXELS = 12_000_000;

/** Sentences for the failures that users can do something about, by the library's own words. */
const FAILURES = [
  {
    says: /password|security/i,
    sentence: 'This PDF is locked with a password. Open it, save or print it without one, and share that.',
  },
  { says: /corrupted|page not found|unknown/i, sentence: 'This PDF is damaged and cannot be read.' },
];

const library = PDFiumLibrary.init({ wasmUrl: libraryFile });
// Keeps a failed load from being reported as an unhandled rejection. `library` itself stays
// rejected, so each call still fails with the load's error.
library.catch(() => undefined);

answerCalls<PdfPagesRequest, PdfPagesAnswer>(async ({ bytes, limit }) => {
  const document = await openDocument(new Uint8Array(bytes));
  try {
    const count = document.getPageCount();
    const pages: Blob[] = [];
    // The number of pages drawn is also the index of the next one. With a limit of 0 nothing is
    // drawn, but `count` is still answered.
    while (pages.length < Math.min(limit, count)) pages.push(await drawPage(document, pages.length));
    return { pages, count };
  } finally {
    // The document lives in the library's own memory, which garbage collection doesn't free, so it
    // is released after a failed drawing too.
    document.destroy();
  }
});

async function openDocument(bytes: Uint8Array): Promise<PDFiumDocument> {
  // Awaited outside the `try`, so a library that fails to load is not taken for a damaged PDF.
  const opener = await library;
  try {
    return await opener.loadDocument(bytes);
  } catch (error) {
    const text = String(error);
    const known = FAILURES.find(({ says }) => says.test(text));
    throw known ? new Error(known.sentence) : error;
  }
}

async function drawPage(document: PDFiumDocument, index: number): Promise<Blob> {
  const page = document.getPage(index);
  const { originalWidth, originalHeight } = page.getOriginalSize();
  // The tighter limit wins. An A4 page of 595 × 842 gets min(4.75, 4.89), so its long side becomes
  // 4,000; a square one of 600 gets min(6.67, 5.77), about 3,464 each way.
  const scale = Math.min(
    LONGEST_SIDE / Math.max(originalWidth, originalHeight),
    Math.sqrt(MOST_PIXELS / (originalWidth * originalHeight)),
  );
  const { width, height, data } = await page.render({ scale });
  const canvas = new OffscreenCanvas(width, height);
  const context = canvas.getContext('2d', { alpha: false, willReadFrequently: true });
  context?.putImageData(new ImageData(new Uint8ClampedArray(data), width, height), 0, 0);
  return canvas.convertToBlob({ type: 'image/jpeg', quality: 0.92 });
}
