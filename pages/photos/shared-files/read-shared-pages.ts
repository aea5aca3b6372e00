import type { EinvoiceQr } from '@zarvo/bill-model/bill-read/read-entries';
import { MAX_BILL_PHOTOS } from '@zarvo/native-contract/control/bill-reads';
import type { BillPhoto } from '~/runtime/photo-bill/photo-bill';
import { releasePhotos } from '~/runtime/photo-bill/photo-bill-store';
import { photoFromFile } from '~/runtime/photo-bill/photos';
import { decodeQrCodes } from '~/runtime/photo-bill/qr/decode-qr-codes';
import { firstEinvoiceQr } from '~/runtime/photo-bill/qr/einvoice-qr';
import { pdfPages } from './pdf-pages';

interface SharedPages {
  photos: BillPhoto[];
  qr: EinvoiceQr | null;
  /** Pages and pictures for which there was no room. */
  leftOut: number;
}

/** Makes the pages of shared files into photos of a bill; `say` tells what is being done. */
export async function readSharedPages(
  files: readonly (() => Promise<File>)[],
  say: (text: string) => void,
): Promise<SharedPages> {
  const pages: Blob[] = [];
  let seen = 0;
  for (const read of files) {
    const file = await read();
    const room = MAX_BILL_PHOTOS - pages.length;
    if (file.type === 'application/pdf') {
      say(`Drawing the pages of ${file.name}…`);
      const drawn = await pdfPages(await file.arrayBuffer(), room);
      pages.push(...drawn.pages);
      seen += drawn.count;
    } else {
      if (room > 0) pages.push(file);
      seen += 1;
    }
  }
  if (!pages.length) throw new Error('The shared files have no pages to read.');
  say('Looking for the e-invoice QR code…');
  const qr = await findQr(pages);
  say('Getting the pages ready…');
  return { photos: await preparePages(pages), qr, leftOut: seen - pages.length };
}

/** The first code of an e-invoice on these pages. A page that can't be searched counts as one without. */
async function findQr(pages: readonly Blob[]): Promise<EinvoiceQr | null> {
  for (const page of pages) {
    const { qr } = firstEinvoiceQr(await decodeQrCodes(page, true).catch(() => []));
    if (qr) return qr;
  }
  return null;
}

async function preparePages(pages: readonly Blob[]): Promise<BillPhoto[]> {
  const photos: BillPhoto[] = [];
  try {
    for (const page of pages) photos.push(await photoFromFile(page));
    return photos;
  } catch (error) {
    releasePhotos(photos);
    throw error;
  }
}
