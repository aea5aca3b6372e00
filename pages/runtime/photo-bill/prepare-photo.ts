import type { BillPhoto } from './photo-bill';
import { traceBillRead } from './trace';

/** Small print is still read at this size, and six photos are sent in seconds. */
const LONGEST_SIDE = 2048;
const MOST_BYTES = 800_000;
const MOST_ATTEMPTS = 4;
const SMALLER = 0.85;

type PreparedPhoto = Pick<BillPhoto, 'blob' | 'width' | 'height'>;

/** A picture as it is sent to be read: upright, on white, and small enough wherever four attempts allow it. */
export async function preparePhoto(file: Blob, quarterTurns: number): Promise<PreparedPhoto> {
  const picture = await decodePicture(file);
  try {
    const turns = ((quarterTurns % 4) + 4) % 4;
    const firstScale = Math.min(1, LONGEST_SIDE / Math.max(picture.width, picture.height));
    for (let attempt = 0; ; attempt += 1) {
      const quality = attempt === 0 ? 0.85 : 0.75;
      const canvas = drawPicture(picture, turns, firstScale * SMALLER ** attempt);
      const blob = await encodeJpeg(canvas, quality);
      if (blob.size > MOST_BYTES && attempt < MOST_ATTEMPTS - 1) continue;
      const { width, height } = canvas;
      traceBillRead('photo made ready', {
        source: { type: file.type, bytes: file.size, width: picture.width, height: picture.height },
        turns,
        scale: Number((firstScale * SMALLER ** attempt).toFixed(3)),
        attempts: attempt + 1,
        quality,
        sent: { width, height, bytes: blob.size, isTooLarge: blob.size > MOST_BYTES },
      });
      return { blob, width, height };
    }
  } finally {
    picture.close();
  }
}

/** Upright, as the camera noted it. */
export async function decodePicture(file: Blob): Promise<ImageBitmap> {
  const picture = await createImageBitmap(file, { imageOrientation: 'from-image' });
  if (picture.width && picture.height) return picture;
  picture.close();
  throw new Error('This file is not a picture.');
}

function drawPicture(picture: ImageBitmap, turns: number, scale: number): OffscreenCanvas {
  const width = Math.max(1, Math.round(picture.width * scale));
  const height = Math.max(1, Math.round(picture.height * scale));
  const isLying = turns % 2 === 1;
  const canvas = new OffscreenCanvas(isLying ? height : width, isLying ? width : height);
  const context = canvas.getContext('2d', { alpha: false });
  if (!context) throw new Error(NOT_READY);
  context.fillStyle = '#fff';
  context.fillRect(0, 0, canvas.width, canvas.height);
  context.translate(canvas.width / 2, canvas.height / 2);
  context.rotate((turns * Math.PI) / 2);
  context.imageSmoothingQuality = 'high';
  context.drawImage(picture, -width / 2, -height / 2, width, height);
  return canvas;
}

const NOT_READY = 'The photo could not be made ready.';

async function encodeJpeg(canvas: OffscreenCanvas, quality: number): Promise<Blob> {
  try {
    return await canvas.convertToBlob({ type: 'image/jpeg', quality });
  } catch {
    throw new Error(NOT_READY);
  }
}
