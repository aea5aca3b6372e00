/*
 * Shows the QR scanner behind a button and writes out the number of the code it found. Beside that
 * it puts two functions on `window` for whoever drives the page: one draws a bill for a test
 * camera, the other times the work on a large photo. Both draw the same token.
 */
import type { EinvoiceQr } from '@zarvo/bill-model/bill-read/read-entries';
import { useState } from 'react';
import { createRoot } from 'react-dom/client';
import '~/app/page.css';
import { QrScanner } from '~/photos/qr-scanner';
import { preparePhoto } from '~/runtime/photo-bill/prepare-photo';
import { decodeQrCodes } from '~/runtime/photo-bill/qr/decode-qr-codes';
import { einvoiceToken, photographBill } from './photographed-bill';

// The scanner before the browser's own test camera, and how long a photo takes.

declare global {
  interface Window {
    photoPage: {
      /** A frame for the camera, as a JPEG in Base64. */
      readonly frame: () => Promise<string>;
      /** For a photo of 12 megapixels, in milliseconds; `empty` for opening the file alone. */
      readonly times: () => Promise<{ ready: number; code: number; opened: number }>;
    };
  }
}

const token = einvoiceToken();

window.photoPage = {
  frame: async () => {
    const photo = await photographBill({
      width: 1280,
      height: 720,
      codeText: token,
      codeMm: 170,
      turnedBy: 8,
    });
    const bytes = new Uint8Array(await photo.arrayBuffer());
    // `btoa` takes only characters up to 255, so each byte becomes one character first. Mapping
    // avoids handing some hundred thousand arguments to a single `fromCharCode` call.
    return btoa(Array.from(bytes, byte => String.fromCharCode(byte)).join(''));
  },
  times: async () => {
    // Without a size the photo is 3000 by 4000, which makes the 12 megapixels.
    const photo = await photographBill({ codeText: token, turnedBy: 14 });
    const timed = async (work: () => Promise<unknown>) => {
      const start = performance.now();
      await work();
      return performance.now() - start;
    };
    // The three are awaited one after another, so none slows another down.
    return {
      ready: await timed(() => preparePhoto(photo, 0)),
      code: await timed(async () => {
        const [text] = await decodeQrCodes(photo, true);
        // A code that was missed or misread fails the run instead of giving a time.
        if (text !== token) throw new Error('The code was not found');
      }),
      opened: await timed(async () => (await createImageBitmap(photo)).close()),
    };
  },
};

function PhotoPage() {
  const [isOpen, setOpen] = useState(false);
  const [found, setFound] = useState<EinvoiceQr | null>(null);
  const take = (qr: EinvoiceQr) => {
    setOpen(false);
    setFound(qr);
  };
  return (
    <>
      <button type="button" onClick={() => setOpen(true)}>
        Scan
      </button>
      <output>{found?.number}</output>
      <QrScanner open={isOpen} onClose={() => setOpen(false)} onFound={take} />
    </>
  );
}

const root = document.getElementById('root');
if (root) createRoot(root).render(<PhotoPage />);
