import type { PrintedBill, QrFacts } from '@zarvo/native-contract/control/bill-reads';

/** What is known of a bill before it's read. */
export interface KnownFacts {
  /** Of the company that was billed; empty where it has none. */
  shopGstin: string;
  qr?: QrFacts | undefined;
}

/** Pictures in, the printed bill out. */
export type ReadPhotos = (photos: Uint8Array[], known: KnownFacts) => Promise<PrintedBill>;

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
