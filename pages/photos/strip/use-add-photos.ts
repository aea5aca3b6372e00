/*
 * Turns picked files into bill photos one after another and hands each to the caller's list,
 * either added at the end or put in the place of one that is taken again. The list belongs to the
 * caller, so changes go out as functions over the list as it then stands, not as a finished list.
 * Only the count of files still in work is kept here, and it takes part in working out how much
 * room is left.
 */
import { useState } from 'react';
import { errorMessage } from '~/runtime/books/api-error';
import type { BillPhoto } from '~/runtime/photo-bill/photo-bill';
import { releasePhotos } from '~/runtime/photo-bill/photo-bill-store';
import { photoFromFile } from '~/runtime/photo-bill/photos';

export type ChangePhotos = (photos: readonly BillPhoto[]) => readonly BillPhoto[];

/** A photo that is taken again, and where it stood. */
export interface Retaken {
  photo: BillPhoto;
  position: number;
}

interface AddPhotosOptions {
  photos: readonly BillPhoto[];
  max: number;
  onChange: (change: ChangePhotos) => void;
  onAdded: ((photo: BillPhoto) => void) | undefined;
  setPosition: (position: number) => void;
  setMessage: (message: string) => void;
}

/**
 * The way in for photos from the camera, from files, by paste and by drop. It counts those that are still being made
 * ready.
 */
export function useAddPhotos({ photos, max, onChange, onAdded, setPosition, setMessage }: AddPhotosOptions) {
  const [preparing, setPreparing] = useState(0);

  const addOne = async (file: File, retaken?: Retaken) => {
    const photo = await photoFromFile(file);
    const old = retaken?.photo;
    // This waits until the new photo is made: if photoFromFile throws, the old one is still in the
    // list and must not have been released.
    if (old) releasePhotos([old]);
    // For a new photo old?.id is undefined, so no entry matches and it is appended. The same
    // happens to a retaken one that has left the list meanwhile.
    onChange(list =>
      list.some(({ id }) => id === old?.id)
        ? list.map(one => (one.id === old?.id ? photo : one))
        : [...list, photo],
    );
    setPosition(retaken?.position ?? max);
    onAdded?.(photo);
  };

  const addPhotos = async (files: readonly File[], retaken?: Retaken) => {
    // A file without a type passes too; whether it can be used then shows in photoFromFile.
    const pictures = files.filter(({ type }) => type === '' || type.startsWith('image/'));
    if (!pictures.length) return;
    // With max 10, 7 photos and 1 in work there is room for 2, so of 5 pictures 2 are taken and
    // the message appears. A retake uses one file, even when the list is full.
    const room = retaken ? 1 : Math.max(0, max - photos.length - preparing);
    const taken = pictures.slice(0, room);
    const isTooMany = !retaken && taken.length < pictures.length;
    setMessage(isTooMany ? `Read at most ${max} photos at a time.` : '');
    setPreparing(count => count + taken.length);
    // A failed file leaves its message and the next one still gets its turn; the count goes down
    // either way.
    for (const file of taken) {
      try {
        await addOne(file, retaken);
      } catch (error) {
        setMessage(errorMessage(error) || 'The photo could not be used.');
      }
      setPreparing(count => count - 1);
    }
  };
  return { add: (files: readonly File[], retaken?: Retaken) => void addPhotos(files, retaken), preparing };
}
