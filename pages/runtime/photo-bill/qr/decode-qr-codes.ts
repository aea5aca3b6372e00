import { WorkerCalls } from '../../worker-calls';

export interface QrDecodeRequest {
  id: number;
  /** A picture file, or one frame of the camera. */
  image: Blob | ImageBitmap;
  /** Searches longer, for a picture that is only looked at once. */
  thorough: boolean;
}

export interface QrDecodeAnswer {
  id: number;
  /** The texts of all codes in the picture. */
  texts: string[];
}

const qrWorker = new WorkerCalls<QrDecodeRequest, QrDecodeAnswer>(
  () => new Worker(new URL('./qr.worker.ts', import.meta.url), { type: 'module' }),
  'The QR code reader could not start.',
);

/** The texts of all QR codes in a picture file or a camera frame; the frame is given away. */
export async function decodeQrCodes(image: Blob | ImageBitmap, thorough = false): Promise<string[]> {
  const { texts } = await qrWorker.ask({ image, thorough }, image instanceof Blob ? [] : [image]);
  return texts;
}
