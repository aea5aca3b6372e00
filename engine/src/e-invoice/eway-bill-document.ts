/*
 * Builds the document for an e-way bill that doesn't rest on an e-invoice. The shop and the
 * transport come from the same functions as for the e-invoice and are renamed to this layout's
 * fields, while the parties, totals and goods are taken from the bill itself. Very long bills have
 * their lines merged first, which changes the item list but not the totals.
 */
import { day } from '@zarvo/bill-model/document-text';
import type { EwbDetails } from '@zarvo/native-contract/books/e-invoice/e-invoice';
import type { Company } from '../company/particulars';
import { rupees, units } from '../figures/amounts';
import { portalTransport, seller } from './einvoice-document';
import type { FiledBill, FiledLine } from './filed-bill';
import { filledIn, partyState, plainText, streetOf, unitCode } from './portal-texts';

// The older document, of which the portal makes an e-way bill for goods that have no e-invoice.

/** With more lines than this, those of a code and rate become one. */
const MOST_LINES = 250;
const NO_GSTIN = 'URP';

/**
 * Follows from what the function returns, so a field added there shows up in this type by itself.
 */
export type EwayBillDocument = ReturnType<typeof ewayBillDocument>;

export function ewayBillDocument(bill: FiledBill, company: Company, details: EwbDetails) {
  const { buyer, lines } = bill;
  // The address, place and actToStateCode are those of where the goods go; toGstin, toTrdName and
  // toStateCode stay the buyer's. With a recipient in another state the two state codes differ,
  // and transactionType is 2.
  const destination = bill.recipient ?? buyer;
  const shop = seller(company);
  const transport = portalTransport(details);
  // Reads the bill's own lines, not the merged ones, whose tax amounts aren't added up.
  const sum = (figure: 'taxable_amount' | 'cgst_amount' | 'sgst_amount' | 'igst_amount') =>
    rupees(lines.reduce((total, line) => total + line[figure], 0));
  return filledIn({
    supplyType: 'O',
    ...ewayBillKind(bill),
    docNo: bill.number.toUpperCase(),
    docDate: day(bill.date),
    fromGstin: shop.Gstin,
    fromTrdName: shop.TrdNm,
    fromAddr1: shop.Addr1,
    fromPlace: shop.Loc,
    fromPincode: shop.Pin,
    actFromStateCode: Number(shop.Stcd),
    fromStateCode: Number(shop.Stcd),
    toGstin: buyer.gstin || NO_GSTIN,
    toTrdName: plainText(buyer.name, 100),
    toAddr1: plainText(streetOf(destination), 100),
    toPlace: plainText(destination.place, 50),
    toPincode: Number(destination.pincode) || 0,
    actToStateCode: Number(partyState(destination) || shop.Stcd),
    // Who names no state buys at the counter.
    toStateCode: Number(partyState(buyer) || shop.Stcd),
    transactionType: bill.recipient ? 2 : 1,
    totalValue: sum('taxable_amount'),
    cgstValue: sum('cgst_amount'),
    sgstValue: sum('sgst_amount'),
    igstValue: sum('igst_amount'),
    cessValue: 0,
    otherValue: rupees(bill.other_additions - bill.other_deductions + bill.round_off),
    totInvValue: rupees(bill.net_amount),
    transporterId: transport.TransId,
    transporterName: transport.TransName,
    transDocNo: transport.TransDocNo,
    transMode: transport.TransMode,
    transDistance: transport.Distance,
    transDocDate: transport.TransDocDt,
    vehicleNo: transport.VehNo,
    vehicleType: transport.VehType,
    itemList: (lines.length > MOST_LINES ? byCodeAndRate(lines) : lines).map(line => ({
      productName: plainText(line.name, 100),
      hsnCode: line.hsn,
      quantity: units(line.units),
      qtyUnit: unitCode(line.hsn),
      taxableAmount: rupees(line.taxable_amount),
      cgstRate: line.cgst_rate,
      sgstRate: line.sgst_rate,
      igstRate: line.igst_rate,
      cessRate: 0,
    })),
  });
}

/**
 * A purchase return has its fixed kind, whatever its tax. Otherwise a single line with a rate
 * above 0 makes the whole bill INV, and only one without such a line is BIL.
 */
export function ewayBillKind({ invoice_type, lines }: FiledBill) {
  if (invoice_type === 'PR') {
    return { subSupplyType: '8', subSupplyDesc: 'Purchase Return', docType: 'OTH' };
  }
  const isTaxed = lines.some(({ tax_rate }) => tax_rate > 0);
  return { subSupplyType: '1', docType: isTaxed ? 'INV' : 'BIL' };
}

function byCodeAndRate(lines: readonly FiledLine[]): FiledLine[] {
  const groups = new Map<string, FiledLine>();
  for (const line of lines) {
    const key = `${line.hsn} ${line.tax_rate}`;
    const group = groups.get(key);
    // The copy matters: the sums below would otherwise be written into the caller's bill. The
    // first line of a group also lends it its name and rates.
    if (!group) groups.set(key, { ...line });
    else {
      // Only these two figures are added, as the item list reads no other amounts. The tax and net
      // amounts of a group remain those of its first line.
      group.units += line.units;
      group.taxable_amount += line.taxable_amount;
    }
  }
  return [...groups.values()];
}
