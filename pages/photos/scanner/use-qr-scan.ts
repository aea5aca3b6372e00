/*
 * Feeds the texts decoded from camera frames and from chosen pictures into one function, `take`,
 * which hands the first e-invoice code to `onFound`. Opening starts an effect that runs
 * `watchCamera`; closing aborts its signal, which stops the camera and clears the hint timer. The
 * `isOver` ref is shared by both sources and ends the search for both. `status` and `failure` are
 * sentences for the caller to show, and `video` must be attached to an element before the camera
 * has opened.
 */
import type { EinvoiceQr } from '@zarvo/bill-model/bill-read/read-entries';
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { decodeQrCodes } from '~/runtime/photo-bill/qr/decode-qr-codes';
import { firstEinvoiceQr } from '~/runtime/photo-bill/qr/einvoice-qr';
import { Camera, cameraFailure, NO_CAMERA_HERE } from './camera';
import { scanFrames } from './frames';

const HINT_AFTER_MS = 7_000;

/** Looks for an e-invoice's code in what the camera sees, and in pictures that the user gives, until one is found. */
export function useQrScan(isOpen: boolean, onFound: (qr: EinvoiceQr) => void) {
  const video = useRef<HTMLVideoElement>(null);
  const isOver = useRef(false);
  const [status, setStatus] = useState('Starting the camera…');
  const [failure, setFailure] = useState('');
  const [camera, setCamera] = useState<Camera | null>(null);
  const [isReadingPicture, setReadingPicture] = useState(false);

  const take = (texts: string[], otherCode: string): boolean => {
    // A frame and a picture can be in decoding at the same time, so whichever comes second stops
    // here and `onFound` runs once. Returning true means that the search is over, not that these
    // texts held the code.
    if (isOver.current) return true;
    const { qr, other } = firstEinvoiceQr(texts);
    if (other) setStatus(otherCode);
    if (!qr) return false;
    isOver.current = true;
    navigator.vibrate?.(60);
    onFound(qr);
    return true;
  };

  // As an effect event it calls the latest `onFound` without being a dependency. Otherwise a
  // caller passing a new function on each render would restart the camera each time.
  const takeFrame = useEffectEvent((texts: string[]) =>
    take(texts, "That QR code is not an e-invoice's. Look for the one near the IRN."),
  );

  useEffect(() => {
    if (!isOpen) return;
    const closing = new AbortController();
    isOver.current = false;
    void watchCamera(closing.signal, {
      video: () => video.current,
      setStatus,
      setFailure,
      setCamera,
      take: takeFrame,
    });
    return () => {
      // A picture may still be decoding when the scanner closes; with this set, its result is
      // dropped.
      isOver.current = true;
      closing.abort();
    };
  }, [isOpen]);

  const readPicture = async (picture: Blob | undefined) => {
    if (!picture) return;
    setReadingPicture(true);
    setStatus('Reading the QR code in the picture…');
    try {
      const texts = await decodeQrCodes(picture, true);
      const nothing =
        'No QR code could be read in the picture. Take it closer, filling the photo with the code, in good light.';
      if (!texts.length) setStatus(nothing);
      take(texts, "The picture's QR code is not an e-invoice's.");
    } catch {
      setStatus('The picture could not be read.');
    }
    setReadingPicture(false);
  };
  return { video, status, failure, camera, isReadingPicture, readPicture };
}

interface Watch {
  video: () => HTMLVideoElement | null;
  setStatus: (status: string) => void;
  setFailure: (failure: string) => void;
  setCamera: (camera: Camera) => void;
  take: (texts: string[]) => boolean;
}

async function watchCamera(closing: AbortSignal, watch: Watch): Promise<void> {
  const { setStatus, setFailure, setCamera, take } = watch;
  const fail = (sentence: string) => {
    setStatus('');
    setFailure(sentence);
  };
  // Browsers leave `mediaDevices` undefined on pages without a secure context, hence the optional
  // chaining.
  if (!navigator.mediaDevices?.getUserMedia) return fail(NO_CAMERA_HERE);
  let camera: Camera;
  try {
    camera = await Camera.open();
  } catch (error) {
    return fail(cameraFailure(error));
  }
  const video = watch.video();
  // Opening can wait long on the permission question, and the scanner may be closed meanwhile. A
  // listener added after the abort would not run, so the camera has to be stopped here.
  if (closing.aborted || !video) return camera.stop();
  closing.addEventListener('abort', () => camera.stop());
  setCamera(camera);
  video.srcObject = camera.stream;
  // `play()` rejects when it is interrupted, for example by closing; that needs no message.
  void video.play().catch(() => undefined);
  setStatus('Hold the QR code inside the square, close enough to fill it.');
  const hint = setTimeout(() => {
    const isZooming = (camera.zoomRange?.max ?? 0) >= 2;
    const closer = isZooming
      ? "Tap 2× and hold the phone a hand's width from the code"
      : 'Hold the code closer and steady in good light';
    setStatus(`Still looking. ${closer}, or take a photo of it.`);
  }, HINT_AFTER_MS);
  closing.addEventListener('abort', () => clearTimeout(hint));
  await scanFrames(video, take, closing);
  clearTimeout(hint);
}
