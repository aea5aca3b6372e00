import { prepareZXingModule, readBarcodes } from 'zxing-wasm/reader';
import readerFile from 'zxing-wasm/reader/zxing_reader.wasm?url';
import { drawnPicture, greyPicture } from './grey-picture';
import type { QrDecodeAnswer, QrDecodeRequest } from './qr-messages';

// Finds QR codes beside the page's own work.

// By default the library fetches its program from a public server. It comes while the first picture is opened; that it
// doesn't come is told to whoever asks for a code.
prepareZXingModule({ overrides: { locateFile: () => readerFile }, fireImmediately: true }).catch(
  () => undefined,
);

addEventListener('message', async ({ data }: MessageEvent<QrDecodeRequest>) => {
  const { id, image, thorough } = data;
  const answer: QrDecodeAnswer = { id, texts: [] };
  try {
    const codes = await readBarcodes(image instanceof Blob ? await greyPicture(image) : drawnPicture(image), {
      formats: ['QRCode'],
      tryHarder: thorough,
      tryDownscale: thorough,
      tryInvert: false,
    });
    answer.texts = codes.map(({ text }) => text);
  } catch (error) {
    answer.error = error instanceof Error ? error.message : String(error);
  }
  postMessage(answer);
});
