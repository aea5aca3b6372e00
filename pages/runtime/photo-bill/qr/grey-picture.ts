/**
 * The largest picture that is searched: more points than any code needs, and as many as a phone's memory has room for.
 */
const MOST_PIXELS = 25_000_000;

/**
 * A picture file for a search that only asks how bright each point is. Photos are stored with their brightness on its
 * own: taken as it is, without the colours, it is there in a third of the time.
 */
export async function greyPicture(file: Blob): Promise<Uint8Array | ImageData> {
  return (await storedBrightness(file)) ?? drawnPicture(await createImageBitmap(file));
}

/**
 * The brightness that a photo is stored with, as a PGM file: a heading and a byte for each point. Null for pictures
 * that are stored in another way.
 */
async function storedBrightness(file: Blob): Promise<Uint8Array | null> {
  if (typeof ImageDecoder === 'undefined' || !(await ImageDecoder.isTypeSupported(file.type))) return null;
  const decoder = new ImageDecoder({ data: await file.arrayBuffer(), type: file.type });
  try {
    const { image } = await decoder.decode();
    try {
      const { format, codedWidth, codedHeight } = image;
      const points = codedWidth * codedHeight;
      if (!format?.startsWith('I4') || points > MOST_PIXELS) return null;
      const heading = new TextEncoder().encode(`P5 ${codedWidth} ${codedHeight} 255\n`);
      const bytes = new Uint8Array(heading.length + image.allocationSize());
      bytes.set(heading);
      const [brightness] = await image.copyTo(bytes.subarray(heading.length));
      const isWhole = brightness?.offset === 0 && brightness.stride === codedWidth;
      return isWhole ? bytes.subarray(0, heading.length + points) : null;
    } finally {
      image.close();
    }
  } catch {
    return null;
  } finally {
    decoder.close();
  }
}

export function drawnPicture(picture: ImageBitmap): ImageData {
  const scale = Math.min(1, Math.sqrt(MOST_PIXELS / (picture.width * picture.height)));
  const width = Math.floor(picture.width * scale);
  const height = Math.floor(picture.height * scale);
  const context = new OffscreenCanvas(width, height).getContext('2d', { willReadFrequently: true });
  if (!context) throw new Error('The picture could not be drawn.');
  context.drawImage(picture, 0, 0, width, height);
  picture.close();
  return context.getImageData(0, 0, width, height);
}
