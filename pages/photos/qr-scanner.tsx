/*
 * Shows a dialog that looks for a QR code in the live video, or in a picture that is taken or
 * chosen instead. `Scanner` hands `open` and `onFound` to `useQrScan`, and draws the status,
 * failure and camera that come back. Pictures go from `PhotoInputs` to `readPicture` of the same
 * hook. `Lens` appears once there is a camera.
 */
import type { EinvoiceQr } from '@zarvo/bill-model/bill-read/read-entries';
import { useState } from 'react';
import { Button } from '~/kit/fields/button';
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '~/kit/fields/dialog';
import { type Camera, nextZoom } from './scanner/camera';
import styles from './scanner/scanner.module.css';
import { useQrScan } from './scanner/use-qr-scan';
import { PhotoInputs, usePhotoInputs } from './strip/photo-inputs';

interface QrScannerProps {
  open: boolean;
  /**
   * Called by Cancel and when the dialog asks to close. Nothing closes until the owner sets `open`
   * to false.
   */
  onClose: () => void;
  /** Called with the code that was found, once each time the scanner is open. */
  onFound: (qr: EinvoiceQr) => void;
}

/** Finds an e-invoice's code by the camera, or in a picture of it. */
export function QrScanner({ open, onClose, onFound }: QrScannerProps) {
  // The dialog reports both ways; only a wish to close is passed on, as `open` belongs to the
  // owner.
  return (
    <Dialog open={open} onOpenChange={next => next || onClose()}>
      <DialogContent className={styles.dialog} showCloseButton={false}>
        <Scanner open={open} onClose={onClose} onFound={onFound} />
      </DialogContent>
    </Dialog>
  );
}

/**
 * A failure takes the place of the video alone. The picture buttons stay, so a code can still be
 * read without a live camera; they are off while a picture is being read, but Cancel is not.
 */
function Scanner({ open, onClose, onFound }: QrScannerProps) {
  const { video, status, failure, camera, isReadingPicture, readPicture } = useQrScan(open, onFound);
  const inputs = usePhotoInputs();
  return (
    <>
      <DialogHeader>
        <DialogTitle>Scan the e-invoice QR code</DialogTitle>
      </DialogHeader>
      {failure ? (
        <p role="alert" className={styles.failure}>
          {failure}
        </p>
      ) : (
        <div className={styles.view}>
          <video ref={video} playsInline muted />
          <svg viewBox="0 0 100 100" aria-hidden="true" className={styles.square}>
            <rect x="10" y="10" width="80" height="80" rx="2" />
          </svg>
          {camera && <Lens camera={camera} />}
        </div>
      )}
      <DialogDescription role="status" className={styles.status ?? ''}>
        {status}
      </DialogDescription>
      <PhotoInputs inputs={inputs} single onFiles={([picture]) => void readPicture(picture)} />
      <DialogFooter>
        <Button disabled={isReadingPicture} onClick={inputs.takePhoto}>
          Photo of the code
        </Button>
        <Button disabled={isReadingPicture} onClick={inputs.chooseFiles}>
          Choose a picture
        </Button>
        <Button onClick={onClose}>Cancel</Button>
      </DialogFooter>
    </>
  );
}

/**
 * Offers only what this camera can do. The torch and zoom are remembered here as last asked for,
 * starting from off and 1; they are not read back from the camera.
 */
function Lens({ camera }: { camera: Camera }) {
  const [isLit, setLit] = useState(false);
  const [zoom, setZoom] = useState(1);
  const { hasTorch, zoomRange } = camera;
  const switchTorch = () => {
    setLit(!isLit);
    // `isLit` is still the value of this render, so both lines use the same new state. `Camera`
    // swallows a refusal, so the promise needs no handler.
    void camera.setTorch(!isLit);
  };
  // The range is a parameter because `zoomRange` may be null, which is ruled out where the button
  // is drawn. With a range of 1 to 2.5, a press at 2 goes back to 1.
  const comeCloser = (range: NonNullable<typeof zoomRange>) => {
    const next = nextZoom(zoom, range);
    setZoom(next);
    void camera.setZoom(next);
  };
  return (
    <div className={styles.lens}>
      {hasTorch && (
        <Button aria-pressed={isLit} look={isLit ? 'primary' : 'outline'} onClick={switchTorch}>
          Torch
        </Button>
      )}
      {zoomRange && <Button onClick={() => comeCloser(zoomRange)}>{zoom}×</Button>}
    </div>
  );
}
