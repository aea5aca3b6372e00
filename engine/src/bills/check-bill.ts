import { billProblems, type CheckedBill } from '@zarvo/bill-model/bill-checks';
import { type BillLine, type BillTax, isItemLine, isReturnType } from '@zarvo/bill-model/bill-line';
import { recomputeLine } from '@zarvo/bill-model/line-figures';
import { matchTypedOriginal } from '@zarvo/bill-model/original-bills';
import { withSharedBatches } from '@zarvo/bill-model/shared-batches';
import { strayLines, straySummary } from '@zarvo/bill-model/stray-lines';
import type { BillHeaderBody } from '@zarvo/native-contract/books/bills/bills';
import { type BillType, isPaidIntoAccount } from '@zarvo/native-contract/books/document-fields';
import type { SavedInvoice } from '@zarvo/native-contract/books/documents/saved-invoice';
import type { BooksDatabase } from '@zarvo/service/database';
import { Refusal } from '@zarvo/service/refusal';
import { isHsnCode } from '@zarvo/values/hsn';
import { isBlankParty } from '../documents/party-details';
import { type BillItem, computeBill } from '../figures/compute-bill';
import { type LineMaster, lineMasters } from './bill-masters';
import { returnLines } from './return-lines';

/** A bill on its way into the books, whichever way it came. */
export interface BillToSave extends BillHeaderBody {
  /** The party's own; empty on bills that are numbered here. */
  invoice_number: string;
  /** The day a received bill came. */
  posting_date: string;
  delivery_date: string;
  items: readonly BillItem[];
}

interface CheckContext {
  type: BillType;
  tax: BillTax;
  /** The bill as it was, when it is being changed. */
  saved?: SavedInvoice;
  /** The lines go to several books. */
  multi?: boolean;
}

const MOST_PROBLEMS = 3;

/** The bill's lines worked out, each with its master; refuses the bill for the page's reasons, in its words. */
export function checkedLines(
  database: BooksDatabase,
  bill: BillToSave,
  context: CheckContext,
): CheckedLine[] {
  const lines = computeBill(bill.items, context.tax);
  const masters = lineMasters(
    database,
    lines.flatMap(({ product_id }) => product_id || []),
  );
  const originals = originalLines(database, bill, context, [...masters.keys()]);
  const complete = lines.map((line, index) => {
    const master = masters.get(line.product_id);
    if (line.product_id && !fits(line, master)) {
      throw new Refusal(400, `Line ${index + 1} (${line.name}) is not in the books. Choose it again.`);
    }
    if (!master) return { ...line, posting_account: null };
    // A bill that is saved again takes the code that was corrected since.
    const hsn = isHsnCode(master.hsn) ? master.hsn : line.hsn;
    if (!isItemLine(line)) return { ...line, hsn, posting_account: master.posting_account };
    const ref_invoices = originals.filter(({ product_id }) => product_id === line.product_id);
    const { batches, category } = master;
    const named = matchTypedOriginal({ ...line, hsn, batches, ref_invoices, category_id: category });
    // Only beside its bill does a return know what GST is left of that.
    return { ...(ref_invoices.length ? recomputeLine(named, context.tax) : named), posting_account: null };
  });
  refuseProblems(bill, complete, context);
  return [...withSharedBatches(complete, context.type)];
}

export type CheckedLine = BillLine & Pick<LineMaster, 'posting_account'>;

function fits(line: BillLine, master: LineMaster | undefined): boolean {
  return master !== undefined && (master.entry_type === 'ITEM') === (line.line_type === 'ITEM');
}

/** The bills that goods may come back from. */
function originalLines(
  database: BooksDatabase,
  { party }: BillToSave,
  { type, saved }: CheckContext,
  products: string[],
) {
  if (!isReturnType(type)) return [];
  return returnLines(database, {
    type: type === 'PR' ? 'PR' : 'SR',
    account: party.account_id,
    gstin: party.gstin,
    name: party.name,
    products,
    exclude: saved?.id ?? '',
  }).lines;
}

function refuseProblems(bill: BillToSave, lines: readonly BillLine[], context: CheckContext): void {
  const { type, saved, multi = false } = context;
  // Type and book are known by now.
  const checked: CheckedBill = { ...bill, transaction_type: type, document_series: type };
  const problems = billProblems(checked, lines, type, {
    multi,
    shipTo: !isBlankParty(bill.ship_to_party),
    edit: saved !== undefined,
    saved: saved?.items ?? [],
  });
  if (isPaidIntoAccount(bill.payment_mode) && !bill.settlement_account) {
    problems.push('Choose the account that the money was paid into.');
  }
  if (problems.length) throw new Refusal(400, problems.slice(0, MOST_PROBLEMS).join(' '));
}

/** Refuses items of a category that the book doesn't sell; a saved line may keep its item. */
export function refuseStrays(
  lines: readonly BillLine[],
  allowed: readonly string[],
  bills: string,
  saved?: SavedInvoice,
): void {
  const products = new Map(saved?.items.map(({ id, product_id }) => [id, product_id]));
  const stray = strayLines(lines, allowed, line => line.category_id, products);
  const context = { categories: {}, bills, canChangeType: !saved };
  if (stray.length) throw new Refusal(400, straySummary(stray, context));
}
