import type { PrintedBill, QrFacts } from '@zarvo/native-contract/control/bill-reads';

/** Pictures in, the printed bill out. */
export type ReadPhotos = (photos: Uint8Array[], qr?: QrFacts) => Promise<PrintedBill>;

export interface BillRead {
  id: string;
  result: PrintedBill;
}

export interface BillReader {
  readPhotos: ReadPhotos;
  /** 0 where reading is free; no wallet is asked then. */
  pricePaise: number;
  /** By store and key. */
  underWay: Map<string, Promise<BillRead>>;
}
