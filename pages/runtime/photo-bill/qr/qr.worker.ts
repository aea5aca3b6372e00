import { prepareZXingModule, readBarcodes } from 'zxing-wasm/reader';
import readerFile from 'zxing-wasm/reader/zxing_reader.wasm?url';
import { answerCalls } from '../../worker-calls';
import type { QrDecodeAnswer, QrDecodeRequest } from './decode-qr-codes';
import { drawnPicture, greyPicture } from './grey-picture';

// By default the library fetches its program from a public server. The one given here is loaded while the first picture
// is opened; if it can't be loaded, whoever asks for a code is told.
prepareZXingModule({ overrides: { locateFile: () => readerFile }, fireImmediately: true }).catch(
  () => undefined,
);

answerCalls<QrDecodeRequest, QrDecodeAnswer>(async ({ image, thorough }) => {
  const codes = await readBarcodes(image instanceof Blob ? await greyPicture(image) : drawnPicture(image), {
    formats: ['QRCode'],
    tryHarder: thorough,
    tryDownscale: thorough,
    tryInvert: false,
  });
  return { texts: codes.map(({ text }) => text) };
});
