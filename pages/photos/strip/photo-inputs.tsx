import { type ChangeEvent, type RefObject, useRef } from 'react';
import type { Retaken } from './use-add-photos';

/** Opens the camera or the list of files. */
export function usePhotoInputs() {
  const camera = useRef<HTMLInputElement>(null);
  const chooser = useRef<HTMLInputElement>(null);
  /** The photo that the camera's next one takes the place of. */
  const retaken = useRef<Retaken>(undefined);
  const openCamera = (photo?: Retaken) => {
    retaken.current = photo;
    camera.current?.click();
  };
  return {
    camera,
    chooser,
    retaken,
    takePhoto: () => openCamera(),
    retake: openCamera,
    chooseFiles: () => chooser.current?.click(),
  };
}

interface PhotoInputsProps {
  inputs: {
    camera: RefObject<HTMLInputElement | null>;
    chooser: RefObject<HTMLInputElement | null>;
    retaken: RefObject<Retaken | undefined>;
  };
  /** The list gives only one file at a time. */
  single?: boolean;
  onFiles: (files: readonly File[], retaken?: Retaken) => void;
}

export function PhotoInputs({ inputs, single = false, onFiles }: PhotoInputsProps) {
  const { camera, chooser, retaken } = inputs;
  const take = ({ currentTarget }: ChangeEvent<HTMLInputElement>, photo?: Retaken) => {
    const files = [...(currentTarget.files ?? [])];
    // The same file may be chosen again, which the browser would otherwise not tell.
    currentTarget.value = '';
    onFiles(files, photo);
  };
  return (
    <>
      <input
        ref={camera}
        type="file"
        accept="image/*"
        capture="environment"
        hidden
        onChange={event => take(event, retaken.current)}
      />
      <input
        ref={chooser}
        type="file"
        accept="image/*"
        multiple={!single}
        hidden
        onChange={event => take(event)}
      />
    </>
  );
}
