import { WorkerCalls } from '~/runtime/worker-calls';

export interface PdfPagesRequest {
  id: number;
  bytes: ArrayBuffer;
  limit: number;
}

export interface PdfPagesAnswer {
  id: number;
  /** The first pages, as pictures. */
  pages: Blob[];
  /** How many pages the document has. */
  count: number;
}

const drawer = new WorkerCalls<PdfPagesRequest, PdfPagesAnswer>(
  () => new Worker(new URL('./pdf.worker.ts', import.meta.url), { type: 'module' }),
  'The PDF could not be opened.',
);

/** Draws at most so many first pages of a PDF, whose bytes are given away. */
export function pdfPages(
  bytes: ArrayBuffer,
  limit: number,
): Promise<Pick<PdfPagesAnswer, 'pages' | 'count'>> {
  return drawer.ask({ bytes, limit }, [bytes]);
}
