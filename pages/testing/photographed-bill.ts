import encodeQR from 'qr';

/** The text of an e-invoice's code, as long as those of the portal: a token with a signature nobody can check. */
export function einvoiceToken(bill: Record<string, unknown> = {}): string {
  const data = {
    SellerGstin: '37AABCL1234C1Z5',
    BuyerGstin: '37ABCDE1234F1Z5',
    DocNo: 'GC/26-27/0418',
    DocTyp: 'INV',
    DocDt: '05/12/2026',
    TotInvVal: 118234.5,
    ItemCnt: 12,
    MainHsnCode: '31021000',
    Irn: 'a5c12dca80e743321740b001fd70953e8738d109865d28ba4013750f2046f229',
    IrnDt: '2026-12-05 11:42:00',
    ...bill,
  };
  const payload = { data: JSON.stringify(data), iss: 'NIC' };
  const signature = Array.from({ length: 342 }, (_, index) => LETTERS[(index * 7919 + index ** 2) % 64]);
  return [base64Url({ alg: 'RS256', typ: 'JWT' }), base64Url(payload), signature.join('')].join('.');
}

const LETTERS = 'ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789-_';

function base64Url(value: unknown): string {
  return btoa(JSON.stringify(value)).replaceAll('+', '-').replaceAll('/', '_').replaceAll('=', '');
}

/** For a test that only asks for its size. */
export async function emptyPicture(width: number, height: number): Promise<File> {
  const canvas = new OffscreenCanvas(width, height);
  canvas.getContext('2d');
  return new File([await canvas.convertToBlob()], `${width}.png`, { type: 'image/png' });
}

interface Photo {
  /** Of the photo, in pixels. */
  width?: number;
  height?: number;
  codeText: string;
  /** As it is printed on A4. */
  codeMm?: number;
  /** Degrees clockwise. */
  turnedBy?: number;
}

/** A JPEG of a whole printed page with a code at its top right, on a table. */
export function photographBill(photo: Photo): Promise<Blob> {
  const { width = 3000, height = 4000, codeText, codeMm = 40, turnedBy = 0 } = photo;
  const canvas = new OffscreenCanvas(width, height);
  const context = canvas.getContext('2d');
  if (!context) throw new Error('No canvas');
  context.fillStyle = '#8c8272';
  context.fillRect(0, 0, width, height);
  // From here on in millimetres of the page, whose middle is the photo's.
  const scale = Math.min(width / 210, height / 297) * 0.85;
  context.translate(width / 2, height / 2);
  context.rotate((turnedBy * Math.PI) / 180);
  context.scale(scale, scale);
  context.translate(-105, -148.5);
  context.fillStyle = '#f4f2ec';
  context.fillRect(0, 0, 210, 297);
  context.fillStyle = '#23211f';
  context.font = '3px sans-serif';
  for (let line = 0; line < 30; line += 1) {
    context.fillText(`${line + 1}  UREA 45 KG  31021000  ${line + 10}  266.50  5%`, 15, 180 + line * 3.5);
  }
  const modules = encodeQR(codeText, 'raw', { ecc: 'low', border: 1 });
  const side = codeMm / (modules.length - 2);
  for (const [row, dots] of modules.entries()) {
    for (const [column, isDark] of dots.entries()) {
      // A little wider than one module: else seams show between them.
      if (isDark) context.fillRect(195 - codeMm + column * side, 15 + row * side, side * 1.02, side * 1.02);
    }
  }
  return canvas.convertToBlob({ type: 'image/jpeg', quality: 0.92 });
}
