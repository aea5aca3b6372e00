import type { QrDecodeAnswer, QrDecodeRequest } from './qr-messages';

interface Waiting {
  resolve: (texts: string[]) => void;
  reject: (error: Error) => void;
}

const waiting = new Map<number, Waiting>();
let worker: Worker | null = null;
let requests = 0;

/** The texts of all QR codes in a picture file or a camera frame; the frame is given away. */
export function decodeQrCodes(image: Blob | ImageBitmap, thorough = false): Promise<string[]> {
  const request: QrDecodeRequest = { id: requests, image, thorough };
  requests += 1;
  return new Promise((resolve, reject) => {
    worker ??= startWorker();
    waiting.set(request.id, { resolve, reject });
    worker.postMessage(request, image instanceof Blob ? [] : [image]);
  });
}

function startWorker(): Worker {
  const started = new Worker(new URL('./qr-worker.ts', import.meta.url), { type: 'module' });
  started.onmessage = ({ data: { id, texts, error } }: MessageEvent<QrDecodeAnswer>) => {
    const request = waiting.get(id);
    waiting.delete(id);
    if (error) request?.reject(new Error(error));
    else request?.resolve(texts);
  };
  started.onerror = () => {
    started.terminate();
    worker = null;
    for (const { reject } of waiting.values()) reject(new Error('The QR code reader could not start.'));
    waiting.clear();
  };
  return started;
}
