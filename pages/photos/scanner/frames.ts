import { pause } from '@zarvo/values/pause';
import { decodeQrCodes } from '~/runtime/photo-bill/qr/decode-qr-codes';

const FRAME_PAUSE_MS = 150;
const START_PAUSE_MS = 200;
/** The side of the searched square as a part of the video's shorter side, as the frame over the video shows it. */
const SQUARE = 0.8;

/** Looks at one frame after the other until `take` has what it wants or the signal comes. */
export async function scanFrames(
  video: HTMLVideoElement,
  take: (texts: string[]) => boolean,
  signal: AbortSignal,
): Promise<void> {
  for (let frame = 0; !signal.aborted; ) {
    const { videoWidth: width, videoHeight: height } = video;
    if (video.readyState < HTMLMediaElement.HAVE_CURRENT_DATA || !width) {
      await pause(START_PAUSE_MS);
      continue;
    }
    // Every second frame is searched in the square alone: a code held there is found among fewer points.
    const isSquare = frame % 2 === 0;
    const side = Math.round(Math.min(width, height) * SQUARE);
    const region = isSquare
      ? ([(width - side) / 2, (height - side) / 2, side, side] as const)
      : ([0, 0, width, height] as const);
    frame += 1;
    const texts = await readRegion(video, region);
    if (signal.aborted || take(texts)) return;
    await pause(FRAME_PAUSE_MS);
  }
}

type Region = readonly [x: number, y: number, width: number, height: number];

async function readRegion(video: HTMLVideoElement, region: Region): Promise<string[]> {
  try {
    return await decodeQrCodes(await createImageBitmap(video, ...region));
  } catch {
    return [];
  }
}
