import type { PrintedBill, QrFacts } from '@zarvo/native-contract/control/bill-reads';

/** What is known of a bill before it's read. */
export interface KnownFacts {
  /** The GSTIN of the company that was billed; empty where it has none. */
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
  /** What one read costs the store's owner. Where it is 0, reading is free, and no wallet is asked. */
  pricePaise: number;
  /** The reads that haven't ended, by store and key. */
  underWay: Map<string, Promise<BillRead>>;
}
