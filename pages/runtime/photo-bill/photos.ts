import type { BillPhotoUpload } from '@zarvo/native-contract/control/bill-reads';
import { toBase64 } from '@zarvo/values/base64';
import { formatFileSize } from '../host/shared-files';
import type { BillPhoto } from './photo-bill';
import { releasePhotos } from './photo-bill-store';
import { preparePhoto } from './prepare-photo';

let photosMade = 0;

function newPhotoId(): string {
  const id = `photo-${Date.now().toString(36)}-${photosMade.toString(36)}`;
  photosMade += 1;
  return id;
}

/** Takes a picture file in as a photo of the bill; fails with the sentence to show. */
export async function photoFromFile(source: Blob): Promise<BillPhoto> {
  const prepared = await preparePhoto(source, 0);
  return { id: newPhotoId(), source, turns: 0, ...prepared, url: URL.createObjectURL(prepared.blob) };
}

/** The photo turned a quarter clockwise. */
export async function turnPhoto(photo: BillPhoto): Promise<BillPhoto> {
  const turns = (photo.turns + 1) % 4;
  const prepared = await preparePhoto(photo.source, turns);
  releasePhotos([photo]);
  return { ...photo, turns, ...prepared, url: URL.createObjectURL(prepared.blob) };
}

export async function photoForUpload({ blob }: BillPhoto): Promise<BillPhotoUpload> {
  return { media_type: 'image/jpeg', data: toBase64(new Uint8Array(await blob.arrayBuffer())) };
}

export function photosSizeLabel(photos: readonly BillPhoto[]): string {
  return formatFileSize(photos.reduce((bytes, { blob }) => bytes + blob.size, 0));
}

/** A text that stands for these photos, turned as they are, and for no others. */
export function photosKey(photos: readonly BillPhoto[]): string {
  return photos.map(({ id, turns }) => `${id}:${turns}`).join(',');
}
