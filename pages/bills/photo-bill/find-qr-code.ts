import type { BillPhoto } from '~/runtime/photo-bill/photo-bill';
import { updatePhotoBill } from '~/runtime/photo-bill/photo-bill-store';
import { decodeQrCodes } from '~/runtime/photo-bill/qr/decode-qr-codes';
import { firstEinvoiceQr } from '~/runtime/photo-bill/qr/einvoice-qr';
import { traceBillRead } from '~/runtime/photo-bill/trace';

/**
 * Looks for an e-invoice's code in a photo: most have it on the page that is photographed anyway. It is small, so that
 * the whole picture is searched.
 */
export async function findQrCode({ id, source }: BillPhoto): Promise<void> {
  const texts = await decodeQrCodes(source, true).catch(() => []);
  const { qr } = firstEinvoiceQr(texts);
  if (!qr) return;
  updatePhotoBill(bill => {
    // The photo may be gone by now, or its whole bill.
    if (bill.qr || !bill.photos.some(photo => photo.id === id)) return bill;
    traceBillRead('e-invoice QR code found in a photo', qr);
    return { ...bill, qr };
  });
}
