import {
  type DragEvent,
  type ReactNode,
  type RefObject,
  useEffect,
  useEffectEvent,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';
import { Button } from '~/kit/fields/button';
import { focusedElement } from '~/kit/keyboard/focus-context';
import { EDITABLE_SELECTOR } from '~/kit/keyboard/page-elements';
import { classNames } from '~/kit/theme/class-names';
import { errorMessage } from '~/runtime/books/api-error';
import type { BillPhoto } from '~/runtime/photo-bill/photo-bill';
import { releasePhotos } from '~/runtime/photo-bill/photo-bill-store';
import { turnPhoto } from '~/runtime/photo-bill/photos';
import { FullSizePhoto } from './strip/full-size-photo';
import { PhotoInputs, usePhotoInputs } from './strip/photo-inputs';
import { PhotoView } from './strip/photo-view';
import styles from './strip/strip.module.css';
import { type ChangePhotos, useAddPhotos } from './strip/use-add-photos';

interface PhotoStripProps {
  photos: readonly BillPhoto[];
  /**
   * Changes the photos. It gets the change and not the changed list, since photos come in while others are still made
   * ready.
   */
  onChange: (change: ChangePhotos) => void;
  /** What is photographed, such as "bill". */
  what: string;
  /** The most photos at a time. */
  max: number;
  /** The photos can't be changed now. */
  disabled?: boolean;
  /** The photos are only to be looked at. */
  readOnly?: boolean;
  /** Called with each photo that was added or taken again. */
  onAdded?: (photo: BillPhoto) => void;
  /** Called with how many photos are still being made ready. */
  onPreparing?: (count: number) => void;
}

/** Takes, shows and turns the photos of one document. */
export function PhotoStrip(props: PhotoStripProps) {
  const { photos, onChange, what, max, disabled = false, readOnly = false, onAdded, onPreparing } = props;
  const [position, setPosition] = useState(0);
  const [message, setMessage] = useState('');
  const [isOpen, setOpen] = useState(false);
  const mayAdd = !disabled && !readOnly;
  const shown = Math.min(position, photos.length - 1);
  const photo = photos[shown];
  const { add, preparing } = useAddPhotos({ photos, max, onChange, onAdded, setPosition, setMessage });
  useEffect(() => onPreparing?.(preparing), [preparing, onPreparing]);
  const inputs = usePhotoInputs();
  usePastedPhotos(files => add(files), mayAdd);
  const adding = useKeptFocus<HTMLDivElement>(photo !== undefined);

  const move = (step: number) => setPosition((shown + step + photos.length) % photos.length);
  const turn = useTurn(onChange, error =>
    setMessage(errorMessage(error) || 'The photo could not be turned.'),
  );
  const remove = (removed: BillPhoto) => {
    releasePhotos([removed]);
    onChange(list => list.filter(({ id }) => id !== removed.id));
  };
  const drop = (event: DragEvent) => {
    event.preventDefault();
    if (mayAdd) add([...event.dataTransfer.files]);
  };

  const isFull = photos.length >= max;
  const addButtons = !readOnly && (
    <div ref={adding} className={styles.add}>
      <Button
        look={photo ? 'outline' : 'primary'}
        data-autofocus=""
        disabled={disabled || isFull}
        onClick={inputs.takePhoto}
      >
        {photo ? 'Take another' : `Photograph the ${what}`}
      </Button>
      <Button disabled={disabled || isFull} onClick={inputs.chooseFiles}>
        Choose
      </Button>
    </div>
  );
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: files dropped here can also be chosen by a button
    <div className={styles.strip} onDragOver={event => event.preventDefault()} onDrop={drop}>
      <PhotoInputs inputs={inputs} onFiles={add} />
      {photo ? (
        <>
          <PhotoView photos={photos} position={shown} what={what} move={move} open={() => setOpen(true)} />
          <div className={styles.tools}>
            {!readOnly && (
              <>
                <Button disabled={disabled} onClick={() => void turn(photo)}>
                  Turn
                </Button>
                <Button disabled={disabled} onClick={() => inputs.retake({ photo, position: shown })}>
                  Retake
                </Button>
                <Button disabled={disabled} onClick={() => remove(photo)}>
                  Remove
                </Button>
              </>
            )}
            <Button onClick={() => setOpen(true)}>View</Button>
          </div>
          <Thumbnails photos={photos} position={shown} what={what} preparing={preparing} show={setPosition}>
            {addButtons}
          </Thumbnails>
        </>
      ) : (
        <div className={styles.empty}>{preparing ? 'Preparing the photo…' : addButtons}</div>
      )}
      {message && (
        <p role="alert" className={styles.alert}>
          {message}
        </p>
      )}
      <FullSizePhoto
        photos={photos}
        position={shown}
        what={what}
        move={move}
        open={isOpen && photo !== undefined}
        onClose={() => setOpen(false)}
      />
    </div>
  );
}

interface ThumbnailsProps {
  photos: readonly BillPhoto[];
  position: number;
  what: string;
  preparing: number;
  show: (position: number) => void;
  children: ReactNode;
}

function Thumbnails({ photos, position, what, preparing, show, children }: ThumbnailsProps) {
  return (
    <fieldset aria-label={`Photos of the ${what}`} className={styles.thumbnails}>
      {photos.map(({ id, url }, index) => (
        <button
          key={id}
          type="button"
          aria-label={`Photo ${index + 1}`}
          aria-current={index === position}
          className={styles.thumbnail}
          onClick={() => show(index)}
        >
          <img src={url} alt="" draggable={false} />
          <span>{index + 1}</span>
        </button>
      ))}
      {Array.from({ length: preparing }, (_, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: they are all alike
        <span key={index} className={classNames(styles.thumbnail, styles.waiting)}>
          Preparing…
        </span>
      ))}
      {children}
    </fieldset>
  );
}

/** Turns photos. Making a turned picture takes a moment: a second press meanwhile turns what comes of the first. */
function useTurn(onChange: PhotoStripProps['onChange'], fail: (error: unknown) => void) {
  const underWay = useRef(new Map<string, Promise<BillPhoto>>());
  return async (photo: BillPhoto): Promise<void> => {
    const { id } = photo;
    const turning = (underWay.current.get(id) ?? Promise.resolve(photo)).then(turnPhoto);
    underWay.current.set(id, turning);
    try {
      const turned = await turning;
      onChange(list => list.map(one => (one.id === id ? turned : one)));
    } catch (error) {
      fail(error);
    }
    if (underWay.current.get(id) === turning) underWay.current.delete(id);
  };
}

/**
 * Takes photos that are pasted, wherever the focus is. Only a field keeps what is pasted into it, which may be cells
 * with a picture of them.
 */
function usePastedPhotos(add: (files: File[]) => void, isOn: boolean): void {
  const take = useEffectEvent((event: ClipboardEvent) => {
    const files = [...(event.clipboardData?.files ?? [])];
    const isInField = event.target instanceof Element && event.target.closest(EDITABLE_SELECTOR);
    if (!files.length || isInField) return;
    event.preventDefault();
    add(files);
  });
  useEffect(() => {
    if (!isOn) return;
    const listener = (event: ClipboardEvent) => take(event);
    document.addEventListener('paste', listener);
    return () => document.removeEventListener('paste', listener);
  }, [isOn]);
}

/** Keeps the focus on the buttons that add a photo: they move with the first photo, and go with the last one. */
function useKeptFocus<Element extends HTMLElement>(hasPhoto: boolean): RefObject<Element | null> {
  const buttons = useRef<Element>(null);
  const hadPhoto = useRef(hasPhoto);
  useLayoutEffect(() => {
    if (hadPhoto.current !== hasPhoto && !focusedElement()) buttons.current?.querySelector('button')?.focus();
    hadPhoto.current = hasPhoto;
  }, [hasPhoto]);
  return buttons;
}
