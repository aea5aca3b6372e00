import type { BillDraft } from '@zarvo/bill-model/bill-draft';
import {
  type BillLine,
  type BillTax,
  isBillType,
  lineUnits,
  type StockBatch,
} from '@zarvo/bill-model/bill-line';
import { lineFromRead } from '@zarvo/bill-model/bill-read/read-lines';
import { isChargeItem, lineForItem, newChargeLine } from '@zarvo/bill-model/item-line';
import {
  batchCopyLine,
  insertLineAfter,
  patchLineBatch,
  pickBatch,
  type SavedUnits,
} from '@zarvo/bill-model/line-batches';
import { setLineUnits } from '@zarvo/bill-model/line-changes';
import { type BillGodowns, withDefaultGodown } from '@zarvo/bill-model/line-godowns';
import {
  beforeNaming,
  datesNamed,
  type NamedLine,
  withSharedBatches,
} from '@zarvo/bill-model/shared-batches';
import type { ReturnBillLine } from '@zarvo/native-contract/books/bills/bill-lookups';
import type { BillParty, BillType, PaymentMode } from '@zarvo/native-contract/books/document-fields';
import type { StockItem } from '@zarvo/native-contract/books/items/items';
import { EntrySheet } from '~/entry/entry-sheet';
import { PaperDate } from '~/runtime/bill-dates';
import { type PartyOption, withGstinState } from '../bill-party';
import type { TransactionType } from './bill-books';
import { type BillDraftValue, blankParty } from './bill-draft-value';
import { linkGoods } from './grid/linked-goods';
import {
  firstPaymentMode,
  mergeBillParty,
  partyKey,
  recipientFrom,
  withDates,
  withLeftKind,
  withPaymentMode,
  withSavedParty,
  withTypedName,
} from './header-changes';
import { linesForType, newLineId, settledBill, withMasters } from './line-list';

/** What changes of a bill depend on beside the bill itself. */
export interface BillFacts {
  docType: BillType;
  /** The code of the company's state; empty as long as it isn't known. */
  companyState: string;
  /** On returns: the earlier bill lines of the party that goods can come back from. */
  returnLines: readonly ReturnBillLine[];
  /** Items and charges by id. */
  masters: ReadonlyMap<string, StockItem>;
  /** The GST rates that the books post. */
  gstRates: readonly number[];
  godowns: BillGodowns | undefined;
}

/** The bill under entry and all that a user can do to it. */
export class BillSheet extends EntrySheet<BillDraftValue> {
  #facts: BillFacts = {
    docType: 'SIN',
    companyState: '',
    returnLines: [],
    masters: new Map(),
    gstRates: [],
    godowns: undefined,
  };
  #batchCopies: ReadonlySet<string> = new Set();
  /**
   * The bill as it was before it became one of another kind, until anything else is changed: arrows lead through all
   * types on the way to one. `tax` is the tax that it had from then on.
   */
  #leftKind: { docType: BillType; bill: BillDraftValue; tax: BillTax } | undefined;
  /**
   * The lines as they were before the party was changed, until the user changes them: whoever chooses a wrong party on
   * the way to the right one finds every paisa and every bill that goods come back from as it was.
   */
  #underParty: Pick<BillDraftValue, 'lines' | 'tax'> | undefined;
  /** The line whose batch number is being typed, until anything else is changed: half of it may be another batch's. */
  #named: NamedLine | undefined;
  readonly #paperDate = new PaperDate();
  /** By whom the goods of the chosen party usually go: it leaves the bill with him. */
  #partyTransport = '';
  /** The customer of the cash bill that this one was before it was put on credit. */
  #cashParty: BillParty | undefined;
  /** The user has chosen the payment, which then stays whatever kind the bill becomes. */
  #isPaymentChosen: boolean;

  constructor(
    bill: BillDraftValue,
    /** The units that the saved bill took itself: for its own edit they count as left. */
    readonly savedUnits: SavedUnits,
    touch: () => void,
  ) {
    super(bill, touch);
    const { invoice_type, payment_mode } = bill.invoice;
    this.#isPaymentChosen = invoice_type !== '' && payment_mode !== firstPaymentMode(invoice_type);
  }

  readonly bill = this.value;
  /** The ids of the lines that were made for a further batch of the line above. */
  readonly batchCopies = (): ReadonlySet<string> => this.#batchCopies;

  readonly facts = (): BillFacts => this.#facts;

  know(facts: Partial<BillFacts>): void {
    this.#facts = { ...this.#facts, ...facts };
  }

  protected settled(bill: BillDraftValue): BillDraftValue {
    const { docType, companyState } = this.#facts;
    return settledBill(bill, docType, companyState);
  }

  #change(next: (bill: BillDraftValue) => BillDraftValue): void {
    this.#leftKind = undefined;
    this.#named = undefined;
    this.change(next);
  }

  #changeHeader(next: (invoice: BillDraft) => BillDraft): void {
    this.#change(bill => ({ ...bill, invoice: next(bill.invoice) }));
  }

  /** A bill for somebody else is taxed anew from the lines that the user left. */
  #changeParty(next: (invoice: BillDraft) => BillDraft): void {
    const before = this.bill();
    const invoice = next(before.invoice);
    if (partyKey(invoice.party) === partyKey(before.invoice.party)) {
      this.#changeHeader(() => invoice);
      return;
    }
    const { lines, tax } = this.#underParty ?? before;
    const { docType, masters } = this.#facts;
    // Others may have bought and sold since.
    const known = docType === 'PIN' ? lines : withMasters(lines, masters);
    this.#change(bill => ({ ...bill, invoice, lines: known, tax }));
    this.#underParty = { lines, tax };
  }

  #changeLines(next: (lines: readonly BillLine[]) => readonly BillLine[]): void {
    this.#underParty = undefined;
    this.#change(bill => ({ ...bill, lines: next(bill.lines) }));
  }

  readonly patchInvoice = (patch: Partial<BillDraft>): void =>
    this.#changeHeader(invoice => ({ ...invoice, ...patch }));

  /**
   * Makes the bill one of another type, with that type's own bill book. A bill of another kind also gets that kind's
   * payment and prices.
   */
  readonly chooseType = ({ id, invoice_type }: Pick<TransactionType, 'id' | 'invoice_type'>): void => {
    const [before, kind, left] = [this.bill(), this.#facts.docType, this.#leftKind];
    const docType = isBillType(invoice_type) ? invoice_type : kind;
    const isBack = left?.docType === docType && left.tax === before.tax;
    this.know({ docType });
    this.#underParty = undefined;
    this.#change(bill => {
      const ofKind = isBack ? withLeftKind(bill, left.bill) : this.#asKind(bill, docType);
      const { invoice, ...rest } = docType === kind ? bill : ofKind;
      return { ...rest, invoice: { ...invoice, transaction_type: id, document_series: '' } };
    });
    this.#leftKind = docType === kind ? left : { docType: kind, bill: before, tax: this.bill().tax };
  };

  #asKind(bill: BillDraftValue, docType: BillType): BillDraftValue {
    const { masters, companyState } = this.#facts;
    const { invoice } = bill;
    return {
      ...bill,
      invoice: this.#isPaymentChosen
        ? invoice
        : withPaymentMode(invoice, firstPaymentMode(docType), companyState),
      lines: linesForType(bill, docType, masters),
    };
  }

  readonly setDates = (typed: Partial<Pick<BillDraft, 'invoice_date' | 'posting_date'>>): void =>
    this.#paperDate.change(
      typed,
      () => this.bill().invoice.invoice_date,
      dates => this.#changeHeader(invoice => withDates(invoice, dates, this.#facts.docType)),
    );

  readonly setPaymentMode = (mode: PaymentMode): void => {
    const { payment_mode, party } = this.bill().invoice;
    const before = this.#cashParty;
    this.#isPaymentChosen = true;
    this.#changeParty(invoice => withPaymentMode(invoice, mode, this.#facts.companyState, before));
    if (payment_mode !== mode) this.#cashParty = mode === 'credit' ? party : undefined;
  };

  readonly patchParty = (patch: Partial<BillParty>): void =>
    this.#changeParty(invoice => mergeBillParty(invoice, withGstinState(patch)));

  readonly selectParty = (option: PartyOption): void => {
    const filled = this.#partyTransport;
    this.#changeParty(invoice => withSavedParty(invoice, option, filled));
    this.#partyTransport = option.address?.default_transport.trim() ?? '';
  };

  readonly typePartyName = (name: string): void =>
    this.#changeParty(invoice => withTypedName(invoice, name, this.#facts.companyState));

  readonly clearParty = (): void => {
    this.#cashParty = undefined;
    this.#changeParty(invoice => ({ ...invoice, party: blankParty(this.#facts.companyState) }));
  };

  readonly setShipTo = (shipTo: boolean): void =>
    this.#change(bill => ({
      ...bill,
      shipTo,
      invoice: shipTo ? { ship_to_party: blankParty(), ...bill.invoice } : bill.invoice,
    }));

  readonly selectShipTo = (option: PartyOption): void =>
    this.patchInvoice({ ship_to_party: recipientFrom(option) });

  readonly clearShipTo = (): void => this.patchInvoice({ ship_to_party: blankParty() });

  readonly patchShipTo = (patch: Partial<BillParty>): void =>
    this.#changeHeader(invoice => ({
      ...invoice,
      ship_to_party: { ...(invoice.ship_to_party ?? blankParty()), ...withGstinState(patch) },
    }));

  readonly updateLine = (id: string, change: (line: BillLine, tax: BillTax) => BillLine): void => {
    const { tax } = this.bill();
    this.#changeLines(lines => lines.map(line => (line.id === id ? change(line, tax) : line)));
  };

  /** Types a batch number on a line; `batches` are those that the item has already. */
  readonly nameBatch = (id: string, batch_number: string, batches: readonly StockBatch[]): void => {
    const { lines } = this.bill();
    const line = lines.find(other => other.id === id);
    if (!line) return;
    const named =
      this.#named?.line.id === id ? this.#named : beforeNaming(lines, line, this.#facts.docType, batches);
    const dates = datesNamed(batch_number, named, lines, batches);
    this.updateLine(id, before => patchLineBatch(before, { batch_number, ...dates }, batches));
    this.#named = named;
  };

  readonly pickItem = (id: string, item: StockItem): void =>
    this.updateLine(id, (line, tax) => this.#lineWith(item, line, tax));

  /** Puts another item in place of the line's own, and as many of it. */
  readonly replaceItem = (id: string, item: StockItem): void =>
    this.updateLine(id, (line, tax) => {
      const replaced = this.#lineWith(item, line, tax);
      const units = lineUnits(line);
      return units ? setLineUnits(replaced, units, tax) : replaced;
    });

  #lineWith(item: StockItem, line: BillLine, tax: BillTax): BillLine {
    const { docType, returnLines, gstRates, godowns } = this.#facts;
    const { printed, invoice } = this.bill();
    const read = docType === 'PIN' ? printed?.[line.id] : undefined;
    const made =
      read && !isChargeItem(item)
        ? lineFromRead(line.id, read, item, tax, gstRates, invoice.invoice_date)
        : lineForItem(line, item, docType, tax, returnLines);
    return withDefaultGodown(made, godowns, docType);
  }

  /** Links goods that came before the bill; those of another batch get a line of their own. */
  readonly linkGoods = (id: string, goods: Parameters<typeof linkGoods>[2]): void => {
    const { tax } = this.bill();
    const newId = newLineId(this.bill());
    this.#changeLines(lines => linkGoods(lines, id, goods, newId, tax));
  };

  readonly removeLine = (id: string): void =>
    this.#changeLines(lines => lines.filter(line => line.id !== id));

  /** Adds a charge and answers the new line's id. */
  readonly addCharge = (): string => {
    const id = newLineId(this.bill());
    this.#changeLines(lines => lines.toSpliced(-1, 0, newChargeLine(id, this.bill().tax)));
    return id;
  };

  /** Chooses a batch. Where it holds fewer units than the line, a new line takes the rest: its id is answered. */
  readonly pickBatch = (id: string, batchId: string): string | undefined => {
    const { lines, tax } = this.bill();
    const newId = newLineId(this.bill());
    const { items, rest } = pickBatch(lines, id, batchId, newId, this.#facts.docType, tax, this.savedUnits);
    if (rest) this.#addBatchCopy(rest);
    this.#changeLines(() => items);
    return rest;
  };

  /** Adds a line for a further batch and answers its id; nothing for a line that has no units to share out. */
  readonly addBatch = (id: string): string | undefined => {
    const { lines, tax } = this.bill();
    const { docType } = this.#facts;
    // The copy keeps the dates, also those that are typed on another line of the batch.
    const line = withSharedBatches(lines, docType).find(other => other.id === id);
    if (!line?.product_id || line.line_type !== 'ITEM' || line.calculation_mode === 'amount')
      return undefined;
    const newId = newLineId(this.bill());
    this.#addBatchCopy(newId);
    this.#changeLines(() => insertLineAfter(lines, id, batchCopyLine(line, newId, docType, tax)));
    return newId;
  };

  #addBatchCopy(id: string): void {
    this.#batchCopies = new Set([...this.#batchCopies, id]);
  }
}
