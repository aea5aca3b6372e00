import type sharp from 'sharp';
import { Random } from './random';

/** How a page was held, lit and taken. */
export interface Taking {
  /** Degrees clockwise. */
  turned: number;
  /** How much nearer one end is than the other, sideways and up: 0 for straight, 0.2 for much. */
  tilt: [number, number];
  /** How dark the shadow is, from 0. */
  shadow: number;
  /** In pixels. */
  blur: number;
  noise: number;
  /** How black the print is, up to 1. */
  ink: number;
  seed: number;
  /** Of the photo, in pixels. */
  longestSide: number;
}

const STRAIGHT: Taking = {
  turned: 0,
  tilt: [0, 0],
  shadow: 0,
  blur: 0,
  noise: 0,
  ink: 1,
  seed: 1,
  longestSide: 2048,
};
const LEAST_BLUR = 0.3;
/** The flat page has this many times the photo's pixels a side, so that thin strokes stay what they are. */
const FINER = 3;

/** A photo of the drawn page, as a phone takes it and the pages send it. */
export async function photograph(
  // It comes with the reader's packages, which a test may have to wait for.
  open: typeof sharp,
  { svg, width, height }: { svg: string; width: number; height: number },
  wanted: Partial<Taking> = {},
): Promise<Uint8Array> {
  const taking = { ...STRAIGHT, ...wanted };
  const isUpright = height > width;
  const [long, short] = [taking.longestSide, Math.round(taking.longestSide * 0.75)];
  const [photoWidth, photoHeight] = isUpright ? [short, long] : [long, short];
  const density = (72 * FINER * 0.9 * Math.min(photoWidth / width, photoHeight / height)) / 0.75;
  const page = await open(Buffer.from(svg), { density: density * 0.75, limitInputPixels: 500_000_000 })
    .flatten({ background: '#ffffff' })
    .removeAlpha()
    .raw()
    .toBuffer({ resolveWithObject: true });
  const photo = takePhoto(page, photoWidth, photoHeight, taking);
  const raw = { raw: { width: photoWidth, height: photoHeight, channels: 3 } };
  const blurred =
    taking.blur >= LEAST_BLUR ? await open(photo, raw).blur(taking.blur).raw().toBuffer() : photo;
  addNoise(blurred, taking);
  return open(blurred, raw).jpeg({ quality: 80 }).toBuffer();
}

interface Page {
  data: Uint8Array;
  info: { width: number; height: number; channels: number };
}

/** Each pixel is the mean of four places on the page. */
function takePhoto({ data, info }: Page, width: number, height: number, taking: Taking): Buffer {
  const photo = Buffer.alloc(width * height * 3);
  const angle = (taking.turned * Math.PI) / 180;
  const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
  const [tiltX, tiltY] = taking.tilt;
  // A turned page needs more room.
  const [turnedWidth, turnedHeight] = [
    Math.abs(info.width * cos) + Math.abs(info.height * sin),
    Math.abs(info.width * sin) + Math.abs(info.height * cos),
  ];
  const scale =
    Math.max(turnedWidth / width, turnedHeight / height) * (1.02 + 0.6 * (Math.abs(tiltX) + Math.abs(tiltY)));
  for (let y = 0; y < height; y++) {
    for (let x = 0; x < width; x++) {
      let sum = 0;
      for (const [right, below] of FOUR) {
        const [fromX, fromY] = [x + right - width / 2, y + below - height / 2];
        const depth = 1 + (tiltX * fromX) / width + (tiltY * fromY) / height;
        const [flatX, flatY] = [(fromX * scale) / depth, (fromY * scale) / depth];
        const pageX = Math.round(flatX * cos + flatY * sin + info.width / 2);
        const pageY = Math.round(flatY * cos - flatX * sin + info.height / 2);
        const isPage = pageX >= 0 && pageY >= 0 && pageX < info.width && pageY < info.height;
        sum += isPage ? (data[(pageY * info.width + pageX) * info.channels] ?? 0) : TABLE;
      }
      const paper = 255 - (255 - sum / 4) * taking.ink;
      // The shadow of whoever takes the photo falls over a corner, with a soft edge.
      const edge = (x / width + y / height - 0.9) * 6;
      const light = 0.94 - taking.shadow / (1 + Math.exp(-edge));
      const place = (y * width + x) * 3;
      photo[place] = paper * light;
      photo[place + 1] = paper * light * 0.98;
      photo[place + 2] = paper * light * 0.93;
    }
  }
  return photo;
}

const FOUR = [
  [0.25, 0.25],
  [0.75, 0.25],
  [0.25, 0.75],
  [0.75, 0.75],
] as const;
const TABLE = 90;

function addNoise(photo: Buffer, { noise, seed }: Taking): void {
  if (!noise) return;
  const random = new Random(seed);
  for (let place = 0; place < photo.length; place += 3) {
    const grain = (random.next() + random.next() - 1) * noise * 2;
    for (let channel = 0; channel < 3; channel++) {
      photo[place + channel] = Math.min(255, Math.max(0, (photo[place + channel] ?? 0) + grain));
    }
  }
}
