import type { BillPhoto } from '~/runtime/photo-bill/photo-bill';
import { updatePhotoBill } from '~/runtime/photo-bill/photo-bill-store';
import { decodeQrCodes } from '~/runtime/photo-bill/qr/decode-qr-codes';
import { firstEinvoiceQr } from '~/runtime/photo-bill/qr/einvoice-qr';
import { traceBillRead } from '~/runtime/photo-bill/trace';

/** Most e-invoices have their code on the page that is photographed anyway. It is small: the whole picture is searched. */
export async function findQrCode({ source }: BillPhoto): Promise<void> {
  const texts = await decodeQrCodes(source, true).catch(() => []);
  const { qr } = firstEinvoiceQr(texts);
  if (!qr) return;
  updatePhotoBill(bill => {
    if (bill.qr) return bill;
    traceBillRead('e-invoice QR code found in a photo', qr);
    return { ...bill, qr };
  });
}
