import { usePhotoBillReady } from '~/runtime/photo-bill/photo-bill-store';
import styles from './photo-bill.module.css';
import { PhotoBillScreen } from './photo-bill-screen';

/** Makes a purchase bill from photos of it: made for a phone, as good on a computer. */
export function Screen() {
  if (usePhotoBillReady()) return <PhotoBillScreen />;
  return (
    <p role="status" className={styles.opening}>
      Opening the bill…
    </p>
  );
}
