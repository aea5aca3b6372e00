import type { IrnDetails } from '@zarvo/native-contract/books/documents/saved-invoice';
import { type BooksDatabase, rows } from '@zarvo/service/database';
import { Refusal } from '@zarvo/service/refusal';
import { IRN_STATUS } from '../documents/portal-status';
import { billLines } from '../figures/bill-lines';
import { CHARGED_GROSS, DOCUMENT_DATE, DOCUMENT_NUMBER, HSN_CODE } from '../figures/gst-lines';
import { registeredParty } from '../figures/registered';
import type { Period } from '../figures/year-bounds';
import { INVOICE_TYPES } from '../schema/document-tables';
import type { InvoiceType } from '../schema/invoice-type';

/** A document with all that the government's portal wants to know of it; money in paise. */
export interface FiledBill {
  id: string;
  invoice_type: InvoiceType;
  /** The shop's own, also where the books go by the party's. */
  number: string;
  date: string;
  other_additions: number;
  other_deductions: number;
  round_off: number;
  net_amount: number;
  buyer: FiledParty;
  /** Null where the goods go to the buyer. */
  recipient: FiledParty | null;
  irn: IrnDetails | null;
  lines: FiledLine[];
}

export interface FiledParty {
  id: string;
  /** Null for who was typed on the bill. */
  account_id: string | null;
  name: string;
  legal_name: string;
  address_1: string;
  address_2: string;
  place: string;
  state_name: string;
  state_code: string;
  pincode: string;
  /** As it stands on the bill, where it may be missing or wrong. */
  billed_pincode: string;
  gstin: string;
  phone: string;
  email: string;
}

/** A line with GST, or at its rate 0. */
export interface FiledLine {
  id: string;
  invoice: string;
  position: number;
  name: string;
  hsn: string;
  /** As it stands on the bill, where it may be missing. */
  billed_hsn: string;
  /** Thousandths of a unit, also where the line's amount was typed; 0 on charges. */
  units: number;
  gross_amount: number;
  taxable_amount: number;
  tax_rate: number;
  cgst_rate: number;
  sgst_rate: number;
  igst_rate: number;
  cgst_amount: number;
  sgst_amount: number;
  igst_amount: number;
  net_amount: number;
  batch_number: string;
  expiry: string;
  original_invoice_number: string;
  original_invoice_date: string;
}

const LINE = `
  id, invoice, position, name, ${HSN_CODE} AS hsn, hsn AS billed_hsn, iif(line_type = 'ITEM', quantity, 0) AS units,
  ${CHARGED_GROSS} AS gross_amount, taxable_amount, tax_rate, cgst_rate, sgst_rate, igst_rate, cgst_amount, sgst_amount, igst_amount,
  net_amount, batch_number, expiry, original_invoice_number, original_invoice_date`;
const TAXED = "AND line_type IN ('ITEM', 'ADDG')";

export function readFiledBill(database: BooksDatabase, id: string): FiledBill {
  const lines = billLines<FiledLine>(
    database,
    { types: INVOICE_TYPES },
    LINE,
    `${TAXED} AND invoice = @id ORDER BY position`,
    { id },
  );
  const [bill] = readBills(database, 'bill.id = @id', { id }, lines);
  if (!bill) throw new Refusal(404, 'This document was deleted meanwhile. Go back and refresh the list.');
  return bill;
}

/** Sales that have an e-invoice or can have one, by date and number. */
export function registeredSales(database: BooksDatabase, period: Period): FiledBill[] {
  const choice = { types: ['SIN'] as const, period, isRegistered: true };
  const lines = billLines<FiledLine>(database, choice, LINE, `${TAXED} ORDER BY entry, position`);
  return readBills(
    database,
    `bill.invoice_type = 'SIN' AND bill.date BETWEEN @start AND @end AND ${registeredParty('buyer.gstin')}
     AND ${IRN_STATUS} <> 'cancelled'`,
    { ...period },
    lines,
  );
}

const BILLED = ['id', 'account_id', 'name', 'legal_name', 'gstin', 'phone', 'email'] as const;
const ADDRESS = ['address_1', 'address_2', 'place', 'state_code'] as const;

/**
 * What the bill doesn't say of a party's address, its account does: it may have been completed since. A pincode that was
 * corrected there counts as long as the portal hasn't got the one of the bill.
 */
function partyJson(party: string): string {
  const home = `${party}_home`;
  const known = (column: string, kept = column) =>
    `coalesce(nullif(trim(${party}.${column}), ''), ${home}.${kept}, '')`;
  const isCorrected = `${IRN_STATUS} = '' AND trim(${home}.pincode) <> ''
    AND trim(${home}.place) = ${known('place')} COLLATE NOCASE`;
  const columns = {
    ...Object.fromEntries(BILLED.map(column => [column, `${party}.${column}`])),
    ...Object.fromEntries(ADDRESS.map(column => [column, known(column)])),
    state_name: known('state_name', 'state'),
    pincode: `iif(${isCorrected}, trim(${home}.pincode), ${known('pincode')})`,
    billed_pincode: `${party}.pincode`,
  };
  const pairs = Object.entries(columns).map(([name, sql]) => `'${name}', ${sql}`);
  return `iif(${party}.id IS NULL, NULL, json_object(${pairs.join(', ')})) AS ${party}`;
}

function homeOf(party: string): string {
  return `LEFT JOIN accounts_addresses ${party}_home ON ${party}_home.id = coalesce(${party}.address_id,
    (SELECT id FROM accounts_addresses WHERE account = ${party}.account_id
     ORDER BY gstin = ${party}.gstin DESC, rowid LIMIT 1))`;
}

type BillRow = Omit<FiledBill, 'buyer' | 'recipient' | 'irn' | 'lines'> &
  Record<'buyer' | 'recipient' | 'irn', string | null>;

function readBills(
  database: BooksDatabase,
  condition: string,
  values: Record<string, string>,
  lines: readonly FiledLine[],
): FiledBill[] {
  const found = rows<BillRow>(
    database,
    `SELECT bill.id, invoice_type, ${DOCUMENT_NUMBER} AS number, ${DOCUMENT_DATE} AS date,
       other_additions, other_deductions, round_off, net_amount, ${partyJson('buyer')},
       ${partyJson('recipient')}, irn.details AS irn
     FROM invoice_master bill
     JOIN invoice_party_details buyer ON buyer.id = bill.party
     LEFT JOIN invoice_party_details recipient ON recipient.id = bill.ship_to_party
     ${homeOf('buyer')}
     ${homeOf('recipient')}
     LEFT JOIN irn_details irn ON irn.invoice = bill.id
     WHERE ${condition} ORDER BY bill.date, bill.series_number, bill.entry`,
    values,
  );
  const linesOf = new Map<string, FiledLine[]>(found.map(({ id }) => [id, []]));
  for (const line of lines) linesOf.get(line.invoice)?.push(line);
  return found.map(({ buyer, recipient, irn, ...bill }) => ({
    ...bill,
    buyer: JSON.parse(buyer ?? '{}'),
    recipient: recipient && JSON.parse(recipient),
    irn: irn && JSON.parse(irn),
    lines: linesOf.get(bill.id) ?? [],
  }));
}
