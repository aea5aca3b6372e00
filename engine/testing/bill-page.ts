/*
 * Plays the part of the bill page in tests: it makes up bills, opens saved ones, changes them and
 * sends them to the books. A TypedBill passes through the methods, from plainBill, typeBill or
 * openBill, by way of correct if wanted, to problems, net and save. Lines are built with the bill
 * model's own functions, while items, series, godowns and original bills are read through the
 * answering books. Choices come from one shared Random, so an added or moved draw changes what
 * later calls make.
 */
import { billProblems } from '@zarvo/bill-model/bill-checks';
import { type BillDraft, BLANK_PARTY, blankInvoiceForm } from '@zarvo/bill-model/bill-draft';
import {
  type BillLine,
  type BillTax,
  blankBillLine,
  isInwardType,
  isReturnType,
  lineUnits,
} from '@zarvo/bill-model/bill-line';
import {
  billHeaderPayload,
  editItemsPayload,
  inwardItemsPayload,
  outwardItemsPayload,
} from '@zarvo/bill-model/bill-payload';
import { billTaxFor } from '@zarvo/bill-model/bill-tax';
import { billTotals } from '@zarvo/bill-model/bill-totals';
import { lineForItem } from '@zarvo/bill-model/item-line';
import { setLineBatch } from '@zarvo/bill-model/line-batches';
import { setLineUnits } from '@zarvo/bill-model/line-changes';
import { NO_GODOWN, setLineGodown } from '@zarvo/bill-model/line-godowns';
import { chooseOriginalBill, matchTypedOriginal } from '@zarvo/bill-model/original-bills';
import { billFromSaved, linesFromSaved } from '@zarvo/bill-model/saved-bill';
import type { ReturnBillLine } from '@zarvo/native-contract/books/bills/bill-lookups';
import type {
  InwardBillBody,
  MultiBillBody,
  OutwardBillBody,
} from '@zarvo/native-contract/books/bills/bills';
import type { BillParty, BillType } from '@zarvo/native-contract/books/document-fields';
import type { SavedInvoice } from '@zarvo/native-contract/books/documents/saved-invoice';
import type { StockItem } from '@zarvo/native-contract/books/items/items';
import type { Masters } from '../src/sample/masters';
import type { Random } from '../src/sample/random';
import type { PendingGoods } from '../src/sample/save-goods';
import { billParty } from '../src/sample/save-invoice';
import type { AnsweringBooks } from './answering-books';
import { changeLine, typeCharge, typeLine } from './type-line';

/**
 * The tax belongs to the party of the draft, so whoever changes the party has to work it out
 * again. Only openBill sets saved, and by it save and problems tell a correction from a new bill.
 */
export interface TypedBill {
  type: BillType;
  draft: BillDraft;
  lines: BillLine[];
  tax: BillTax;
  shipTo: boolean;
  saved?: SavedInvoice;
}

/**
 * What the request bodies are built from; tax and saved play no part in them.
 */
type NewBill = Pick<TypedBill, 'type' | 'draft' | 'lines' | 'shipTo'>;

/** Types bills as the page does, by its own functions, with all that a hurried person may type. */
export class BillPage {
  readonly #books: AnsweringBooks;
  readonly #masters: Masters;
  readonly #random: Random;

  constructor(books: AnsweringBooks, masters: Masters, random: Random) {
    this.#books = books;
    this.#masters = masters;
    this.#random = random;
  }

  /** One item on credit, with nothing special about it. */
  async plainBill(type: BillType, date: string, units: number): Promise<TypedBill> {
    // Typed at random first; the party, series, payment and lines are then replaced by plain ones.
    const bill = await this.typeBill(type, date);
    const { suppliers, customers, items } = this.#masters;
    const [party] = type === 'PIN' || type === 'PR' ? suppliers : customers;
    const [item] = items;
    if (!party || !item) throw new Error('The sample has no masters.');
    // The series goes with the type of bill and the item's category, so it is looked up again for
    // this item.
    const { series } = this.#masters.book(type, item.category);
    const draft: BillDraft = {
      ...bill.draft,
      document_series: series,
      transaction_type: await this.#billType(series),
      payment_mode: 'credit',
      settlement_account: '',
      party: billParty(party),
    };
    // The tax of the typed bill was for a party drawn at random, who may be of another state.
    const tax = billTaxFor(draft.party, this.#masters.stateCode);
    const originals = isReturnType(type) ? await this.#originals(type, draft.party) : [];
    // Read from the books, since the line needs the item's batches as they are now.
    const known = (await this.#items()).find(({ id }) => id === item.id);
    if (!known) throw new Error('The item is not in the books.');
    let line = lineForItem(blankBillLine('1'), known, type, tax, originals);
    const [original] = line.ref_invoices;
    // A return takes the first bill that it can name; a batch is set only where there is none.
    if (original) line = chooseOriginalBill(line, original.key, tax);
    else if (known.batches[0]) line = setLineBatch(line, known.batches[0].id);
    // Units come last, on a line that already has its original bill or batch.
    return { ...bill, draft, tax, lines: [setLineUnits(line, units, tax)] };
  }

  /** With goods that came or went earlier, the first line bills them. */
  async typeBill(type: BillType, date: string, goods?: PendingGoods): Promise<TypedBill> {
    const random = this.#random;
    // Without goods, or with goods of an item that isn't in the masters, any item will do.
    const first =
      this.#masters.items.find(({ id }) => id === goods?.item) ?? random.pick(this.#masters.items);
    const { category } = first;
    const party = random.pick(
      type === 'PIN' || type === 'PR' ? this.#masters.suppliers : this.#masters.customers,
    );
    // Three of the five entries are credit, so cash and card come up once in five each.
    const payment_mode = random.pick(['credit', 'credit', 'credit', 'cash', 'card'] as const);
    // Half of the cash bills have a typed name alone, with no account or GSTIN behind it.
    const isTyped = payment_mode === 'cash' && random.chance(0.5);
    const draft: BillDraft = {
      ...blankInvoiceForm(date),
      invoice_number: isInwardType(type) ? `S/${random.between(1, 999)}` : '',
      invoice_type: type,
      document_series: this.#masters.book(type, category).series,
      transaction_type: await this.#billType(this.#masters.book(type, category).series),
      payment_mode,
      settlement_account: payment_mode === 'card' ? this.#masters.bank : '',
      party: isTyped ? { ...BLANK_PARTY, name: party.name } : billParty(party),
    };
    const tax = billTaxFor(draft.party, this.#masters.stateCode);
    // The party has to be settled by now, as the original bills are looked up by its account,
    // GSTIN and name.
    const originals = isReturnType(type) ? await this.#originals(type, draft.party) : [];
    // All items are of the first one's category, because the bill's series was chosen by it.
    const items = await this.#items(category);
    const godowns = (await this.#books.read('stock-pools/godown-stock')).data.locations;
    const lines = Array.from({ length: random.between(1, 4) }, (_, index) => {
      // Only the first line looks for the chosen item; on the others the search finds nothing and
      // one is drawn.
      const item = items.find(({ id }) => index === 0 && id === first.id) ?? random.pick(items);
      const line = typeLine(random, String(index + 1), item, type, tax, originals);
      return random.chance(0.5) ? setLineGodown(line, random.pick([NO_GODOWN, ...ids(godowns)])) : line;
    });
    const [line] = lines;
    // Done after the line is typed, so that the link to the goods and the quantity mode replace
    // what was drawn.
    if (goods && line) lines[0] = takeGoods(line, goods, tax);
    // The charge takes the next number as its id: after three lines it is 4.
    if (random.chance(0.4)) lines.push(typeCharge(random, String(lines.length + 1), tax));
    return { type, draft, lines, tax, shipTo: false };
  }

  /** Opens a saved bill as it stands. */
  async openBill(id: string): Promise<TypedBill> {
    // The whole saved invoice is kept in the result, since save needs its id and problems its
    // items.
    const saved: SavedInvoice = await this.#books.read(`invoice/${id}`);
    const draft = billFromSaved(saved);
    const type = saved.invoice_type as BillType;
    const masters = new Map((await this.#items()).map(item => [item.id, item]));
    // The bill's own id is passed as the one to exclude from the originals on offer.
    const originals = isReturnType(type) ? await this.#originals(type, draft.party, id) : [];
    return {
      type,
      draft,
      lines: linesFromSaved(saved, masters).map(line => {
        // Each line gets only the originals of its own product; on a bill that isn't a return the
        // list is empty.
        const ref_invoices = originals.filter(({ product_id }) => product_id === line.product_id);
        return matchTypedOriginal({ ...line, ref_invoices });
      }),
      tax: billTaxFor(draft.party, this.#masters.stateCode, saved.is_igst),
      shipTo: Boolean(saved.ship_to_party_id),
      saved,
    };
  }

  /** Changes some lines, takes one out or adds one. */
  async correct(bill: TypedBill): Promise<TypedBill> {
    const random = this.#random;
    // The first line always stays, so the bill never ends up without lines. Each of the others
    // stays four times in five, and half of those left are changed.
    const lines = bill.lines
      .filter((_, index) => index === 0 || random.chance(0.8))
      .map(line => (random.chance(0.5) ? changeLine(random, line, bill.tax) : line));
    // Goes into the new array, so the lines of the bill passed in keep their number.
    if (random.chance(0.4)) lines.push(typeCharge(random, '99', bill.tax));
    return { ...bill, lines };
  }

  /**
   * A new bill is checked with edit off and no saved items.
   */
  problems({ type, draft, lines, shipTo, saved }: TypedBill): string[] {
    const options = { shipTo, edit: Boolean(saved), saved: saved?.items ?? [] };
    return billProblems(draft, lines, type, options);
  }

  net({ lines, tax }: TypedBill): number {
    return billTotals(lines, tax).net;
  }

  /**
   * Answers the id of the bill. A saved one is replaced under the id it has; a new one gets its id
   * from the answer.
   */
  async save({ type, draft, lines, shipTo, saved }: TypedBill): Promise<string> {
    if (saved) {
      await this.#books.write('PUT', `invoice/${saved.id}`, this.editedBody({ type, draft, lines, shipTo }));
      return saved.id;
    }
    if (isInwardType(type)) {
      const body = this.inwardBody({ type, draft, lines, shipTo });
      return (await this.#books.write('POST', 'inward-invoice', body)).invoiceID;
    }
    const body = this.outwardBody({ type, draft, lines, shipTo });
    // Here the id lies under data, while the inward answer has it at the top.
    return (await this.#books.write('POST', 'outward-invoice', body)).data.invoiceID;
  }

  /**
   * The same body serves both directions. The posting date is taken out of the draft and put back
   * for inward bills alone, since spreading false adds nothing. Fields of the header payload
   * replace those of the draft with the same name.
   */
  editedBody({ type, draft, lines, shipTo }: NewBill) {
    const { posting_date, ...rest } = draft;
    const received = isInwardType(type) && { posting_date };
    return {
      ...{ ...rest, ...billHeaderPayload(draft, shipTo, type), ...received },
      items: editItemsPayload(lines),
    };
  }

  /**
   * The posting date is sent as the delivery date too, as a typed bill has no other.
   */
  inwardBody({ type, draft, lines, shipTo }: NewBill): InwardBillBody {
    const { document_series, invoice_number, posting_date } = draft;
    const received = { invoice_number, posting_date, delivery_date: posting_date };
    const items = inwardItemsPayload(lines);
    return { ...billHeaderPayload(draft, shipTo, type), ...received, document_series, items };
  }

  /**
   * Adds the transaction type of the series, where an inward bill adds its number and dates.
   */
  outwardBody({ type, draft, lines, shipTo }: NewBill): OutwardBillBody {
    const { document_series, transaction_type } = draft;
    const items = outwardItemsPayload(lines);
    return { ...billHeaderPayload(draft, shipTo, type), document_series, transaction_type, items };
  }

  /** A sale of one item of each category. */
  async multiBody(date: string, categories: readonly string[]): Promise<MultiBillBody> {
    // Only the header and tax of this bill are used; its line is dropped.
    const { draft, tax } = await this.plainBill('SIN', date, 1);
    const lines: BillLine[] = [];
    for (const category of categories) {
      const [item] = await this.#items(category);
      // A category without items is passed over, so there may be fewer lines than categories.
      if (!item) continue;
      // The category serves as the line's id, so the categories passed in should differ.
      const line = lineForItem(blankBillLine(category), item, 'SIN', tax, []);
      const [batch] = item.batches;
      lines.push(setLineUnits(batch ? setLineBatch(line, batch.id) : line, 1, tax));
    }
    return { ...billHeaderPayload(draft, false, 'SIN'), items: outwardItemsPayload(lines) };
  }

  /**
   * Reads the items anew at each call, so changes made in between are seen. Without a category it
   * answers those of all categories, but only entries of type ITEM.
   */
  async #items(category?: string): Promise<StockItem[]> {
    const items: StockItem[] = await this.#books.read('items');
    return items.filter(item => item.entry_type === 'ITEM' && (!category || item.category === category));
  }

  /**
   * The series has to be among the records of this one page, as nothing stands in for a missing
   * one.
   */
  async #billType(series: string): Promise<string> {
    const { items } = await this.#books.read('/api/collections/document_series/records?perPage=500');
    return items.find((record: { id: string }) => record.id === series).transaction_type;
  }

  /**
   * The parameters are encoded, so a name such as "A & B" stays one value.
   */
  async #originals(type: BillType, party: BillParty, exclude = ''): Promise<ReturnBillLine[]> {
    const query = new URLSearchParams({
      type,
      exclude,
      account: party.account_id,
      gstin: party.gstin,
      name: party.name,
    });
    return (await this.#books.read(`return-bill-lines?${query}`)).data.lines;
  }
}

/** Links received or delivered goods, and bills at least as many units. */
function takeGoods(line: BillLine, goods: PendingGoods, tax: BillTax): BillLine {
  // Pending goods are counted in thousandths and may be negative: -2500 becomes 2.5 units.
  const quantity = Math.abs(goods.pending) / 1000;
  const taken = { movement_id: goods.movement, quantity, reference: 'DC 7', movement_date: '2025-06-01' };
  const plain: BillLine = { ...line, calculation_mode: 'quantity', goods_allocations: [taken] };
  // The bill has to cover the linked goods: for 2.5 units, a line of 1 is raised to 2.5 and a line
  // of 4 stays.
  return setLineUnits(plain, Math.max(quantity, lineUnits(line)), tax);
}

function ids(records: { id: string }[]): string[] {
  return records.map(({ id }) => id);
}
