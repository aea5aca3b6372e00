import type { BillColumn } from '@zarvo/bill-model/bill-columns';
import type { BillDraft } from '@zarvo/bill-model/bill-draft';
import type { BillLine, BillTax, StockBatch } from '@zarvo/bill-model/bill-line';
import type { BillTotals } from '@zarvo/bill-model/bill-totals';
import type { BillGodowns } from '@zarvo/bill-model/line-godowns';
import type { StrayLine } from '@zarvo/bill-model/stray-lines';
import type { BillParty, BillType, PaymentMode } from '@zarvo/native-contract/books/document-fields';
import type { SavedInvoice } from '@zarvo/native-contract/books/documents/saved-invoice';
import type { StockItem } from '@zarvo/native-contract/books/items/items';
import type { DocumentSeries } from '@zarvo/native-contract/books/vouchers/vouchers';
import type { EntryDraftContext } from '~/entry/draft-context';
import type { GridLayout } from '~/entry/entry-grid';
import type { EntryTarget } from '~/runtime/navigation/entry-return';
import type { PartyOption } from '../bill-party';
import type { ItemOption } from '../item-option';
import type { BookLack } from '../missing-book';
import type { BillDirection, TransactionType } from './bill-books';
import type { BillSheet } from './bill-sheet';
import type { OpenGoods } from './goods-doubts';
import type { WaitingGoods } from './use-waiting-goods';

// What the parts of the bill entry screen share: its state, and what the grid of lines is given of it.

/** What the bill entry is opened for. */
export interface BillGiven {
  direction: BillDirection;
  /** The saved bill under edit, as it was when the edit began. */
  saved: SavedInvoice | undefined;
  /** The key that joins the books of a multi-book sale; else empty. */
  multiKey: string;
  context: EntryDraftContext;
}

/** The header of the bill and all that is needed to type it. The functions stay the same as long as the screen lives. */
export interface BillHeaderState {
  readonly edit: boolean;
  readonly docType: BillType;
  readonly invoice: BillDraft;
  readonly multiKey: string;
  /** The types of the bill's direction. */
  readonly typeOptions: readonly TransactionType[];
  readonly typeName: string;
  /** The books of the chosen type. */
  readonly bookOptions: readonly DocumentSeries[];
  readonly lack: BookLack;
  readonly parties: readonly PartyOption[];
  /** The value of the party's option; empty for a typed party. */
  readonly partyValue: string;
  /** What the party owes, below zero for what it is owed; null when it isn't known. */
  readonly partyBalance: number | null;
  readonly accountsLoading: boolean;
  /** The goods go to another party. */
  readonly shipTo: boolean;

  readonly chooseType: (type: TransactionType) => void;
  readonly patchInvoice: (patch: Partial<BillDraft>) => void;
  /** Sets the dates of the bill. A due date that would come before them moves along. */
  readonly setDates: (dates: Partial<Pick<BillDraft, 'invoice_date' | 'posting_date'>>) => void;
  readonly setPaymentMode: (mode: PaymentMode) => void;
  readonly patchParty: (patch: Partial<BillParty>) => void;
  readonly selectParty: (option: PartyOption) => void;
  readonly typePartyName: (name: string) => void;
  readonly clearParty: () => void;
  readonly setShipTo: (shipTo: boolean) => void;
  readonly selectShipTo: (option: PartyOption) => void;
  readonly clearShipTo: () => void;
  readonly patchShipTo: (patch: Partial<BillParty>) => void;
  readonly refreshLookups: (reason: 'open' | 'miss') => void;
  readonly addNew: (target: EntryTarget, name: string) => void;
}

/**
 * What all lines share as they are typed and drawn. Nothing in it changes with a line, and options only with the lists
 * that they come from: a row may compare them.
 */
export interface LineContext {
  /** The bill that the typed values go to. */
  readonly sheet: BillSheet;
  readonly docType: BillType;
  readonly tax: BillTax;
  /** Items and charges by id. */
  readonly masters: ReadonlyMap<string, StockItem>;
  readonly itemOptions: readonly ItemOption[];
  /** Says of a typed name on which other bills its item stands; empty where there is none. */
  readonly itemElsewhere: (typed: string) => string;
  readonly chargeOptions: readonly ItemOption[];
  readonly itemsLoading: boolean;
  /** The goods that came before the purchase bill under entry, by item. */
  readonly waitingGoods: WaitingGoods;
  /** The bill type must be chosen first: it decides what the bill sells. */
  readonly typeMissing: boolean;
  readonly gstRates: readonly number[];
  /** The key that joins the books of a multi-book sale; else empty. */
  readonly multiKey: string;
  /** The ids of the categories that the bill can sell; empty for all. */
  readonly allowedCategories: readonly string[];
  /** The names of categories by id. */
  readonly categories: Readonly<Record<string, string>>;
  readonly refreshLookups: (reason: 'open' | 'miss') => void;
  /** Leaves for the screen that makes the missing account or item, and comes back with it. */
  readonly addNew: (target: EntryTarget, name: string) => void;
}

/** The lines of the bill and what is known of them. */
export interface BillLinesState extends LineContext {
  readonly invoice: BillDraft;
  /** A blank line always comes last. */
  readonly lines: readonly BillLine[];
  readonly totals: BillTotals;
  /** Lines whose item the bill's type doesn't sell. */
  readonly stray: readonly StrayLine[];
  /** The ids of the lines that were made for a further batch of the line above. */
  readonly batchCopies: ReadonlySet<string>;
  readonly submitting: boolean;
  /**
   * What a batch, or without one the item, has left after the bill's other lines. The function is a new one after every
   * change of these.
   */
  readonly unitsLeft: (line: BillLine, batch?: StockBatch) => number;
  /** What came before the bill and would count twice with a line. */
  readonly openGoods: OpenGoods;
  /** The id of the saved bill under edit; else empty. */
  readonly savedId: string;
}

/** What `BillGrid` (`grid/bill-grid.tsx`) is given. */
export interface BillGridProps {
  bill: BillLinesState;
  /** The lines with the dates that their batches have on others (`withSharedBatches`). */
  dated: readonly BillLine[];
  columns: readonly BillColumn[];
  /** The columns as `useBillLayout` has placed them. */
  layout: GridLayout<BillColumn>;
  /** The optional columns that the user shows. */
  shown: ReadonlySet<string>;
  onShownChange: (key: string, isShown: boolean) => void;
  /** Called when the focus comes into another line. */
  onActiveLine: (id: string) => void;
  /** The godowns; absent when the books keep none. */
  godowns?: BillGodowns | undefined;
}
