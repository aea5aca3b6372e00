/*
 * Shows a bill's photos and, until they are read, what leads to a read: the QR code line, the read
 * box and the last failure. It draws from the bill it is given and changes it only by handing
 * updatePhotoBill a function of the current state; the one thing it keeps itself is how far photos
 * are still being prepared. Once read is set, the strip stays as read-only, and with no photos
 * even that goes.
 */
import { MAX_BILL_PHOTOS } from '@zarvo/native-contract/control/bill-reads';
import { counted, formatDate, formatMoney } from '@zarvo/values/format';
import { useState } from 'react';
import { Button } from '~/kit/fields/button';
import { QrIcon } from '~/kit/fields/icons';
import { classNames } from '~/kit/theme/class-names';
import { PhotoStrip } from '~/photos/photo-strip';
import { ReadBox } from '~/photos/read-box';
import { ReadFailure } from '~/photos/read-failure';
import { startBillRead } from '~/runtime/photo-bill/bill-read-run';
import type { PhotoBillState } from '~/runtime/photo-bill/photo-bill';
import { updatePhotoBill } from '~/runtime/photo-bill/photo-bill-store';
import { photosKey, photosSizeLabel } from '~/runtime/photo-bill/photos';
import { findQrCode } from './find-qr-code';
import styles from './photo-bill.module.css';
import { READ_FAILURE_ID } from './use-shown-result';

interface PhotosSectionProps {
  bill: PhotoBillState;
  signedOut: boolean;
  /** Why the photos can't be read now; else empty. */
  blocked: string;
}

/** The photos, until they are read: then they stay beside the lines to check them by. */
export function PhotosSection({ bill, signedOut, blocked }: PhotosSectionProps) {
  const { photos, read, reading, answered, failed } = bill;
  // Set by the strip through onPreparing. While it isn't zero, its own message takes the place of
  // the caller's blocked reason.
  const [preparing, setPreparing] = useState(0);
  // An answer that has come still counts as reading: settledPhotoBill leaves it in answered until
  // items, rates and parties are there, and the photos must stay those it was read from.
  const isReading = reading !== null || answered !== null;
  // A failure counts only for the photos it happened with. When their key differs, the message and
  // the offer to read again disappear, though failed itself is not cleared.
  const failure = failed?.photos === photosKey(photos) ? failed : null;
  const count = counted(photos.length, 'photo');
  return (
    <section aria-label="Photos of the bill" className={classNames(styles.photos, read && styles.read)}>
      {(photos.length > 0 || !read) && (
        <PhotoStrip
          what="bill"
          max={MAX_BILL_PHOTOS}
          photos={photos}
          readOnly={read !== null}
          disabled={isReading}
          onChange={change => updatePhotoBill(now => ({ ...now, photos: change(now.photos) }))}
          onAdded={photo => void findQrCode(photo)}
          onPreparing={setPreparing}
        />
      )}
      {!read && (
        <>
          <QrLine bill={bill} disabled={isReading} />
          <ReadBox
            reading={reading}
            finding={answered !== null}
            signedOut={signedOut}
            blocked={preparing ? 'Preparing the photo…' : blocked}
            photos={photos.length ? `${count}, ${photosSizeLabel(photos)}` : ''}
            again={failure !== null}
            onRead={() => void startBillRead()}
          />
        </>
      )}
      {!read && failure && (
        <ReadFailure id={READ_FAILURE_ID} title="The bill was not read">
          {failure.message}
        </ReadFailure>
      )}
    </section>
  );
}

function QrLine({ bill: { qr }, disabled }: { bill: PhotoBillState; disabled: boolean }) {
  // A code that was found shows even during a read; only the offer to scan is withdrawn then.
  if (qr) {
    const { sellerGstin, number, date, total, items } = qr;
    return (
      <p role="status" className={styles.quiet}>
        {`E-invoice QR code: ${sellerGstin}, bill ${number} of ${formatDate(date)}, ${formatMoney(total)}, ${counted(items, 'item')}`}
      </p>
    );
  }
  if (disabled) return null;
  const scan = () => updatePhotoBill(now => ({ ...now, scanning: true }));
  return (
    <div>
      <Button onClick={scan}>
        <QrIcon /> Scan the e-invoice QR code
      </Button>
    </div>
  );
}
