/*
 * Turns a picture file into the JPEG that is sent, away from the page's own thread. Each request
 * is decoded once, and the decoded picture is then drawn and encoded at falling sizes until the
 * result fits or the attempts run out. The drawing step takes care of the quarter turns and the
 * white ground. A thrown error carries the sentence meant for the user.
 */
import { answerCalls } from '../worker-calls';
import type { PreparePhotoAnswer, PreparePhotoRequest } from './prepare-photo';

/** Small print is still read at this size, and six photos are sent in seconds. */
const LONGEST_SIDE = 2048;
const MOST_BYTES = 800_000;
/**
 * The fourth attempt is handed back even if it is still over the limit; `isTooLarge` in the steps
 * then says so.
 */
const MOST_ATTEMPTS = 4;
const SMALLER = 0.85;

const NOT_READY = 'The photo could not be made ready.';
const UNREADABLE = 'This file is damaged, or not a picture. Take the photo again, or choose another file.';

answerCalls<PreparePhotoRequest, PreparePhotoAnswer>(async ({ file, turns }) => {
  // The camera notes how it was held: the picture is turned upright.
  const picture = await createImageBitmap(file, { imageOrientation: 'from-image' }).catch(() => {
    throw new Error(UNREADABLE);
  });
  try {
    if (!picture.width || !picture.height) throw new Error('This file is not a picture.');
    // A picture is never enlarged: 4000 × 3000 gets 2048 / 4000 = 0.512, while 1000 × 800 stays at
    // 1.
    const firstScale = Math.min(1, LONGEST_SIDE / Math.max(picture.width, picture.height));
    for (let attempt = 0; ; attempt += 1) {
      // Each attempt starts from the decoded picture and not from the last JPEG, so losses don't
      // add up. From 4000 × 3000 the first gives 2048 × 1536, the second 1741 × 1306.
      const scale = firstScale * SMALLER ** attempt;
      const quality = attempt === 0 ? 0.85 : 0.75;
      const canvas = drawPicture(picture, turns, scale);
      const blob = await canvas.convertToBlob({ type: 'image/jpeg', quality }).catch(() => {
        throw new Error(NOT_READY);
      });
      const isTooLarge = blob.size > MOST_BYTES;
      if (isTooLarge && attempt < MOST_ATTEMPTS - 1) continue;
      const { width, height } = canvas;
      const steps = {
        source: { type: file.type, bytes: file.size, width: picture.width, height: picture.height },
        turns,
        scale: Number(scale.toFixed(3)),
        attempts: attempt + 1,
        quality,
        sent: { width, height, bytes: blob.size, isTooLarge },
      };
      return { blob, width, height, steps };
    }
  } finally {
    // Runs after a failure too, since a decoded picture holds far more memory than its file.
    picture.close();
  }
});

function drawPicture(picture: ImageBitmap, turns: number, scale: number): OffscreenCanvas {
  // Both sides are measured before the turn; at least one point is kept, as a very narrow strip
  // could round to 0.
  const width = Math.max(1, Math.round(picture.width * scale));
  const height = Math.max(1, Math.round(picture.height * scale));
  const isLying = turns % 2 === 1;
  const canvas = new OffscreenCanvas(isLying ? height : width, isLying ? width : height);
  const context = canvas.getContext('2d', { alpha: false, willReadFrequently: true });
  if (!context) throw new Error(NOT_READY);
  context.fillStyle = '#fff';
  context.fillRect(0, 0, canvas.width, canvas.height);
  // With the origin in the middle, the turned picture covers the canvas exactly. A turn about the
  // corner would move it out of view.
  context.translate(canvas.width / 2, canvas.height / 2);
  context.rotate((turns * Math.PI) / 2);
  // Points that fall together are averaged, since small print would otherwise fall apart.
  context.imageSmoothingQuality = 'medium';
  context.drawImage(picture, -width / 2, -height / 2, width, height);
  return canvas;
}
