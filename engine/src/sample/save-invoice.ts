import { value, values } from '@zarvo/service/database';
import type { Change } from '../change';
import { takeEntry, takeNumber } from '../figures/take-number';
import { shareCharges } from '../journals/line-cost';
import { moveStock, unmoveStock } from '../journals/move-stock';
import { post, unpost } from '../journals/post';
import { hasOutputTax, type InvoiceType, isReceived, partyIsDebited } from '../schema/invoice-type';
import { type DraftLine, type LineFigures, lineFigures } from './line-figures';
import type { Masters, Party } from './masters';

export interface InvoiceDraft {
  type: InvoiceType;
  category: string;
  date: string;
  payment: 'cash' | 'credit' | 'card';
  party: Party;
  lines: DraftLine[];
}

const BILLS: ReadonlySet<InvoiceType> = new Set(['SIN', 'PIN', 'SR', 'PR']);

/** Saves a new document, or an edited one in place of what it was, and brings both journals in line. */
export function saveInvoice(change: Change, masters: Masters, draft: InvoiceDraft, saved?: string): string {
  const isIgst = draft.party.town.state_code !== masters.stateCode;
  const lines = draft.lines.map(line => ({ ...line, ...lineFigures(line, isIgst) }));
  const header = {
    ...headerFields(masters, draft),
    ...totals(lines),
    is_igst: isIgst,
    party_has_gstin: draft.party.gstin !== '',
  };
  const id = saved ?? insertHeader(change, masters, draft, header);
  if (saved) {
    removeLines(change, saved);
    change.update('invoice_master', saved, header);
  }
  insertLines(change, masters, draft, id, lines);
  post(change, { kind: 'invoice', id });
  moveStock(change, { kind: 'invoice', id });
  return id;
}

export function deleteInvoice(change: Change, id: string): void {
  unpost(change, { kind: 'invoice', id });
  unmoveStock(change, { kind: 'invoice', id });
  removeLines(change, id);
  const party = value(change.database, 'SELECT party FROM invoice_master WHERE id = ?', id);
  change.delete('invoice_master', id);
  change.delete('invoice_party_details', String(party));
}

function insertHeader(
  change: Change,
  masters: Masters,
  draft: InvoiceDraft,
  header: Record<string, string | number | boolean | null>,
): string {
  const { party, type } = draft;
  const details = change.insert('invoice_party_details', {
    account_id: draft.payment === 'credit' ? party.account : null,
    address_id: draft.payment === 'credit' ? party.address : null,
    name: party.business || party.name,
    legal_name: party.name,
    place: party.town.place,
    mandal: party.town.mandal,
    district: party.town.district,
    state_name: party.town.state,
    state_code: party.town.state_code,
    pincode: party.town.pincode,
    gstin: party.gstin,
    phone: party.phone,
  });
  const document_series = masters.book(type, draft.category).series;
  const { number, ...taken } = takeNumber(change, document_series);
  const entry = takeEntry(change);
  return change.insert('invoice_master', {
    entry,
    invoice_type: type,
    document_series,
    ...taken,
    invoice_number: isReceived(type) && type !== 'SR' ? `INV/${(entry * 7) % 10_000}` : number,
    party: details,
    self_details_id: masters.selfDetails,
    ...header,
  });
}

function headerFields(masters: Masters, draft: InvoiceDraft) {
  const book = masters.book(draft.type, draft.category);
  const partySide = { cash: book.cashAccount, credit: draft.party.account, card: masters.bank }[
    draft.payment
  ];
  const debited = partyIsDebited(draft.type);
  return {
    date: draft.date,
    invoice_date: draft.date,
    posting_date: isReceived(draft.type) ? draft.date : '',
    due_date: draft.date,
    payment_mode: draft.payment,
    settlement_account: draft.payment === 'card' ? masters.bank : null,
    party_account: draft.payment === 'credit' ? draft.party.account : null,
    debit_account: debited ? partySide : book.account,
    credit_account: debited ? book.account : partySide,
  };
}

type FiguredLine = DraftLine & LineFigures;

function totals(lines: FiguredLine[]) {
  const taxed = lines.filter(line => line.line_type === 'ITEM' || line.line_type === 'ADDG');
  const sum = (list: FiguredLine[], key: keyof LineFigures) =>
    list.reduce((total, line) => total + line[key], 0);
  const other_additions = sum(
    lines.filter(line => line.line_type === 'ADD'),
    'net_amount',
  );
  const other_deductions = sum(
    lines.filter(line => line.line_type === 'LESS'),
    'net_amount',
  );
  return {
    gross_amount: sum(taxed, 'gross_amount'),
    discount_amount: sum(taxed, 'discount_amount'),
    taxable_amount: sum(taxed, 'taxable_amount'),
    cgst_amount: sum(taxed, 'cgst_amount'),
    sgst_amount: sum(taxed, 'sgst_amount'),
    igst_amount: sum(taxed, 'igst_amount'),
    other_additions,
    other_deductions,
    net_amount: sum(taxed, 'net_amount') + other_additions - other_deductions,
  };
}

function insertLines(
  change: Change,
  masters: Masters,
  draft: InvoiceDraft,
  invoice: string,
  lines: FiguredLine[],
) {
  const book = masters.book(draft.type, draft.category);
  const posted = lines.map(line => ({
    ...line,
    account: line.account ?? book.account,
    ...taxAccounts(masters, draft, line),
  }));
  const bought = draft.type === 'PIN' || draft.type === 'PR';
  const shares = bought ? shareCharges(posted) : [];
  for (const [index, line] of posted.entries()) {
    const { item, batch, discountPercent, taken = [], ...fields } = line;
    const included_unit_price = Math.round(line.price * (100 + line.tax_rate)) / 100;
    const id = change.insert('invoice_items', {
      ...fields,
      ...shares[index],
      invoice,
      position: index + 1,
      calculation_mode: item || line.line_type !== 'ITEM' ? 'quantity' : 'amount',
      discount_percent: discountPercent,
      cgst_rate: line.cgst_amount ? line.tax_rate / 2 : 0,
      sgst_rate: line.sgst_amount ? line.tax_rate / 2 : 0,
      igst_rate: line.igst_amount ? line.tax_rate : 0,
      excluded_unit_price: line.price,
      included_unit_price,
      // A bill shows the rate that its party goes by.
      price: item && !draft.party.gstin ? included_unit_price : line.price,
      conversion_basis: 'units',
      ...(item && {
        product_id: item.id,
        category_id: item.category,
        sku: item.sku,
        hsn: item.hsn,
        quantity_conversion_factor: item.factor,
        converted_unit: item.unit,
      }),
      ...(batch && {
        batch_id: batch.id,
        batch_number: batch.number,
        manufactured: batch.manufactured,
        expiry: batch.expiry,
      }),
    });
    for (const part of taken) change.insert('invoice_goods_allocations', { invoice_item: id, ...part });
  }
}

/** Tax can be claimed only where a registered supplier charged it. */
function taxAccounts(masters: Masters, draft: InvoiceDraft, line: FiguredLine) {
  const output = hasOutputTax(draft.type);
  const claimed = output || draft.party.gstin !== '' || !BILLS.has(draft.type);
  const accounts = masters.taxAccounts[output ? 'output' : 'input'];
  return {
    cgst_account: claimed && line.cgst_amount ? accounts.cgst : null,
    sgst_account: claimed && line.sgst_amount ? accounts.sgst : null,
    igst_account: claimed && line.igst_amount ? accounts.igst : null,
  };
}

function removeLines(change: Change, invoice: string): void {
  const lines = values(change.database, 'SELECT id FROM invoice_items WHERE invoice = ?', invoice);
  for (const line of lines) change.deleteWhere('invoice_goods_allocations', { invoice_item: String(line) });
  change.deleteWhere('invoice_items', { invoice });
}
