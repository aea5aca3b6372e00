/*
 * Turns a filed bill, the company's particulars and optional transport details into the object
 * that the portal takes for an e-invoice. The buyer, the recipient and the lines are mapped one by
 * one, the totals are added up beside them, and amounts that come in as paise go through rupees on
 * their way out. No database is read and nothing is kept between calls. The shop's and the
 * transport's parts are exported because the e-way bill is built from them too.
 */
import { day } from '@zarvo/bill-model/document-text';
import type { EwbDetails } from '@zarvo/native-contract/books/e-invoice/e-invoice';
import type { Company } from '../company/particulars';
import { rupees } from '../figures/amounts';
import type { FiledBill, FiledLine, FiledParty } from './filed-bill';
import {
  filledIn,
  isService,
  partyState,
  plainText,
  streetOf,
  unitCode,
  vehicleNumber,
} from './portal-texts';

// The document of which the portal makes an e-invoice, in the layout 1.1. Names are the portal's own.

export interface PortalParty {
  Gstin: string;
  LglNm: string;
  TrdNm: string;
  Addr1: string;
  Addr2: string;
  Loc: string;
  /** 0 while it isn't known. */
  Pin: number;
  Stcd: string;
}

/**
 * As portalItem fills it, TotAmt less Discount gives AssAmt, and AssAmt with the three taxes gives
 * TotItemVal. Whoever changes one figure has to keep both sums right.
 */
export interface PortalItem {
  SlNo: string;
  PrdDesc: string;
  IsServc: 'Y' | 'N';
  HsnCd: string;
  Qty: number;
  Unit: string;
  UnitPrice: number;
  TotAmt: number;
  Discount: number;
  AssAmt: number;
  GstRt: number;
  CgstAmt: number;
  SgstAmt: number;
  IgstAmt: number;
  TotItemVal: number;
  BchDtls?: { Nm: string; ExpDt?: string };
}

export interface PortalTransport {
  TransId?: string;
  TransName?: string;
  TransMode?: string;
  /** 0 lets the portal work it out. */
  Distance: number;
  TransDocNo?: string;
  TransDocDt?: string;
  VehNo?: string;
  VehType?: string;
}

export interface EinvoiceDocument {
  Version: '1.1';
  TranDtls: { TaxSch: 'GST'; SupTyp: 'B2B'; RegRev: 'N' };
  DocDtls: { Typ: 'INV' | 'CRN' | 'DBN'; No: string; Dt: string };
  SellerDtls: PortalParty;
  BuyerDtls: PortalParty & { Pos: string };
  ShipDtls?: PortalParty;
  ItemList: PortalItem[];
  ValDtls: {
    AssVal: number;
    CgstVal: number;
    SgstVal: number;
    IgstVal: number;
    Discount: number;
    OthChrg: number;
    RndOffAmt: number;
    TotInvVal: number;
  };
  RefDtls?: { PrecDocDtls: { InvNo: string; InvDt: string }[] };
  EwbDtls?: PortalTransport;
}

/**
 * A type that isn't listed goes out as INV, by the fallback where Typ is set.
 */
const KINDS: Partial<Record<FiledBill['invoice_type'], 'CRN' | 'DBN'>> = {
  SR: 'CRN',
  CNI: 'CRN',
  DNI: 'DBN',
};

export function einvoiceDocument(
  bill: FiledBill,
  company: Company,
  transport?: EwbDetails,
): EinvoiceDocument {
  const { buyer, recipient, lines } = bill;
  // Kept apart because Pos repeats the buyer's own Stcd, even where the goods go to a recipient in
  // another state.
  const buyerDetails = portalParty(buyer);
  const sum = (figure: 'taxable_amount' | 'cgst_amount' | 'sgst_amount' | 'igst_amount') =>
    rupees(lines.reduce((total, line) => total + line[figure], 0));
  const originals = originalBills(lines);
  // A null recipient, no originals or no transport spread to nothing, so those keys are absent
  // rather than empty. TotInvVal is the bill's own net amount, not a sum made here, and this
  // Discount holds only deductions from the whole bill; those of lines stand in ItemList.
  return {
    Version: '1.1',
    TranDtls: { TaxSch: 'GST', SupTyp: 'B2B', RegRev: 'N' },
    DocDtls: { Typ: KINDS[bill.invoice_type] ?? 'INV', No: bill.number.toUpperCase(), Dt: day(bill.date) },
    SellerDtls: seller(company),
    BuyerDtls: { ...buyerDetails, Pos: buyerDetails.Stcd },
    ...(recipient && { ShipDtls: portalParty(recipient) }),
    ItemList: lines.map(portalItem),
    ValDtls: {
      AssVal: sum('taxable_amount'),
      CgstVal: sum('cgst_amount'),
      SgstVal: sum('sgst_amount'),
      IgstVal: sum('igst_amount'),
      Discount: rupees(bill.other_deductions),
      OthChrg: rupees(bill.other_additions),
      RndOffAmt: rupees(bill.round_off),
      TotInvVal: rupees(bill.net_amount),
    },
    ...(originals.length && { RefDtls: { PrecDocDtls: originals } }),
    ...(transport && { EwbDtls: portalTransport(transport) }),
  };
}

export function portalTransport(details: EwbDetails): PortalTransport {
  const { TransId, TransName, TransMode, Distance, TransDocNo, TransDocDt, VehNo, VehType } = details;
  return filledIn({
    TransId: TransId?.trim() ?? '',
    TransName: plainText(TransName ?? '', 100),
    TransMode: TransMode ?? '',
    Distance: Math.round(Distance),
    TransDocNo: TransDocNo?.trim() ?? '',
    TransDocDt: day(TransDocDt),
    VehNo: vehicleNumber(VehNo ?? ''),
    VehType: VehType ?? '',
  });
}

/** The shop itself, as the books know it. */
export function seller(company: Company): PortalParty {
  const value = (key: string) => company.get(key)?.trim() ?? '';
  const place = plainText(value('place'), 50);
  return filledIn({
    Gstin: value('gstin'),
    LglNm: plainText(value('legal_name') || value('name'), 100),
    TrdNm: plainText(value('name'), 100),
    Addr1: plainText(value('address_1') || place, 100),
    Addr2: secondLine(value('address_2')),
    Loc: place,
    Pin: Number(value('pincode')),
    Stcd: value('state_code'),
  });
}

/**
 * A pincode that is empty or not a number becomes 0, which Pin uses for unknown.
 */
function portalParty(party: FiledParty): PortalParty {
  return filledIn({
    Gstin: party.gstin,
    LglNm: plainText(party.legal_name || party.name, 100),
    TrdNm: plainText(party.name, 100),
    Addr1: plainText(streetOf(party), 100),
    Addr2: secondLine(party.address_2),
    Loc: plainText(party.place, 50),
    Pin: Number(party.pincode) || 0,
    Stcd: partyState(party),
  });
}

/** Of this line of an address the portal wants at least three characters. */
function secondLine(text: string): string {
  const plain = plainText(text, 100);
  return plain.length < 3 ? '' : plain;
}

/**
 * SlNo counts the lines as handed over, from 1, and not by their position in the bill, so gaps
 * there don't show.
 */
function portalItem(line: FiledLine, index: number): PortalItem {
  const { hsn } = line;
  const [taxable, cgst, sgst, igst] = [
    line.taxable_amount,
    line.cgst_amount,
    line.sgst_amount,
    line.igst_amount,
  ];
  // A batch shorter than three characters after cleaning is left out, together with its expiry.
  const batch = plainText(line.batch_number, 20);
  return {
    SlNo: String(index + 1),
    PrdDesc: plainText(line.name, 300),
    IsServc: isService(hsn) ? 'Y' : 'N',
    HsnCd: hsn,
    Unit: unitCode(hsn),
    ...priced(line),
    AssAmt: rupees(taxable),
    GstRt: line.tax_rate,
    CgstAmt: rupees(cgst),
    SgstAmt: rupees(sgst),
    IgstAmt: rupees(igst),
    TotItemVal: rupees(taxable + cgst + sgst + igst),
    ...(batch.length >= 3 && { BchDtls: filledIn({ Nm: batch, ExpDt: day(line.expiry) }) }),
  };
}

/** The portal works out quantity × price again, and allows a difference of one rupee. */
const ALLOWED_PAISE = 100;

/**
 * Prices have three decimals there. Where that would make too large a difference, such as for thousands of packets,
 * the next higher price is told and what it is too much counts as a discount.
 */
function priced({ units, gross_amount, taxable_amount }: FiledLine) {
  // Counted in thousandths, so charges, which have 0 units, go out as a quantity of 1 and nothing
  // is divided by zero.
  const quantity = units || 1000;
  // Starting from the larger of the two keeps Discount from falling below 0.
  const amount = Math.max(gross_amount, taxable_amount);
  // Thousandths of a rupee times thousandths of a unit, divided by 10,000, gives paise.
  const worth = (price: number) => Math.round((price * quantity) / 10_000);
  const near = Math.round((amount * 10_000) / quantity);
  const isNear = Math.abs(worth(near) - amount) <= ALLOWED_PAISE;
  // For 7000 units at 1,100,000 paise the nearest price is 1571, worth 1,099,700 and so 300 off.
  // The price becomes 1572, worth 1,100,400, and the 400 paise too much end up in Discount. It
  // must round up here, or the total could fall short of the taxable amount.
  const price = isNear ? near : Math.ceil((amount * 10_000) / quantity);
  const total = isNear ? amount : worth(price);
  return {
    Qty: quantity / 1000,
    UnitPrice: price / 1000,
    TotAmt: rupees(total),
    Discount: rupees(total - taxable_amount),
  };
}

function originalBills(lines: readonly FiledLine[]) {
  const named = lines.filter(line => line.original_invoice_number && line.original_invoice_date);
  // Several lines may name the same original bill, and the map keeps one entry for each number.
  // Where their dates differ, that of the last line counts.
  const bills = new Map(named.map(line => [line.original_invoice_number, line.original_invoice_date]));
  return [...bills].map(([number, date]) => ({ InvNo: number, InvDt: day(date) }));
}
