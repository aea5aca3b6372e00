import sharp from 'sharp';
import type { Picture } from './picture';

/** As large as the pages send them; a larger one would only take more memory. */
const LONGEST_SIDE = 2048;
/** What a camera takes; more is no photo of a bill. */
const MOST_PIXELS = 120_000_000;

export async function openPicture(bytes: Uint8Array): Promise<Picture> {
  const { data, info } = await sharp(bytes, { limitInputPixels: MOST_PIXELS })
    .rotate()
    .resize({ width: LONGEST_SIDE, height: LONGEST_SIDE, fit: 'inside', withoutEnlargement: true })
    .flatten({ background: '#ffffff' })
    .toColourspace('srgb')
    .raw()
    .toBuffer({ resolveWithObject: true });
  return { width: info.width, height: info.height, rgb: data };
}
