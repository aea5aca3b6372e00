/*
 * Turns one bill into rows for the government's sheet, one for each item of its e-invoice
 * document. `COLUMNS` is the single source: it fixes the headings and their order, and says how a
 * cell is read from a `SheetLine`. `WORKSHEET_COLUMNS` gives all headings, also those that stay
 * empty, while `worksheetRows` fills in only what has a value. Rows are keyed by heading, so
 * whoever writes the sheet has to take the order from the list and not from a row.
 */
import { stateName } from '@zarvo/values/states';
import type { EinvoiceDocument, PortalItem, PortalParty } from './einvoice-document';
import type { FiledBill } from './filed-bill';

// The government's sheet for many bills at once has a row for each line, with all that is known of its bill.

interface SheetLine {
  /**
   * Needed for the buyer's phone and email, which the columns take from here; other cells come
   * from the document or the item.
   */
  bill: FiledBill;
  document: EinvoiceDocument;
  item: PortalItem;
}

/**
 * The heading is also the key in the row, so two columns must not share one: the item's "Sgst
 * Amt(Rs)" and the bill's "Sgst Amt" differ for that reason too.
 */
type Column = readonly [heading: string, value?: (line: SheetLine) => string | number | undefined];

const yesNo = (isSo: boolean) => (isSo ? 'Yes' : 'No');

/**
 * Goods that go to the buyer's own address may have no `ShipDtls`; the cell is then undefined and
 * drops out of the row.
 */
const ship = (heading: string, field: keyof PortalParty): Column => [
  heading,
  ({ document }) => document.ShipDtls?.[field],
];

/** Those without a value are for what a shop like this never does. */
const COLUMNS: readonly Column[] = [
  ['Supply Type Code', ({ document }) => document.TranDtls.SupTyp],
  ['Reverse Charge', () => yesNo(false)],
  ['e-Comm GSTIN'],
  ['Igst On Intra', () => yesNo(false)],
  ['Document Type', () => 'Tax Invoice'],
  ['Document Number', ({ document }) => document.DocDtls.No],
  ['Document Date', ({ document }) => document.DocDtls.Dt],
  ['Buyer GSTIN', ({ document }) => document.BuyerDtls.Gstin],
  ['Buyer Legal Name', ({ document }) => document.BuyerDtls.LglNm],
  ['Buyer Trade Name', ({ document }) => document.BuyerDtls.TrdNm],
  ['Buyer POS', ({ document }) => stateName(document.BuyerDtls.Pos)],
  ['Buyer Addr1', ({ document }) => document.BuyerDtls.Addr1],
  ['Buyer Addr2', ({ document }) => document.BuyerDtls.Addr2],
  ['Buyer Location', ({ document }) => document.BuyerDtls.Loc],
  ['Buyer Pin Code', ({ document }) => document.BuyerDtls.Pin],
  ['Buyer State', ({ document }) => stateName(document.BuyerDtls.Stcd)],
  ['Buyer Phone Number', ({ bill }) => bill.buyer.phone],
  ['Buyer Email Id', ({ bill }) => bill.buyer.email],
  ['Dispatch Name'],
  ['Dispatch Addr1'],
  ['Dispatch Addr2'],
  ['Dispatch Location'],
  ['Dispatch Pin Code'],
  ['Dispatch State'],
  ship('Shipping GSTIN', 'Gstin'),
  ship('Shipping Legal Name', 'LglNm'),
  ship('Shipping Trade Name', 'TrdNm'),
  ship('Shipping Addr1', 'Addr1'),
  ship('Shipping Addr2', 'Addr2'),
  ship('Shipping Location', 'Loc'),
  ship('Shipping Pin Code', 'Pin'),
  ['Shipping State', ({ document }) => stateName(document.ShipDtls?.Stcd ?? '')],
  ['Sl.No.', ({ item }) => Number(item.SlNo)],
  ['Product Description', ({ item }) => item.PrdDesc],
  ['Is_Service', ({ item }) => yesNo(item.IsServc === 'Y')],
  ['HSN code', ({ item }) => item.HsnCd],
  ['Bar code'],
  ['Quantity', ({ item }) => item.Qty],
  ['Free Quantity'],
  ['Unit', ({ item }) => item.Unit],
  ['Unit Price', ({ item }) => item.UnitPrice],
  ['Gross Amount', ({ item }) => item.TotAmt],
  ['Discount', ({ item }) => item.Discount],
  ['Pre Tax Value'],
  ['Taxable value', ({ item }) => item.AssAmt],
  ['GST Rate (%)', ({ item }) => item.GstRt],
  ['Sgst Amt(Rs)', ({ item }) => item.SgstAmt],
  ['Cgst Amt (Rs)', ({ item }) => item.CgstAmt],
  ['Igst Amt (Rs)', ({ item }) => item.IgstAmt],
  ['Cess Rate (%)'],
  ['Cess Amt Adval (Rs)'],
  ['Cess Non Adval Amt (Rs)'],
  ['State Cess Rate (%)'],
  ['State Cess Adval Amt (Rs)'],
  ['State Cess Non-Adval Amt (Rs)'],
  ['Other Charges'],
  ['Item Total', ({ item }) => item.TotItemVal],
  ['Batch Name', ({ item }) => item.BchDtls?.Nm],
  ['Batch Expiry Dt', ({ item }) => item.BchDtls?.ExpDt],
  ['Warranty Dt'],
  ['Total Taxable value', ({ document }) => document.ValDtls.AssVal],
  ['Sgst Amt', ({ document }) => document.ValDtls.SgstVal],
  ['Cgst Amt', ({ document }) => document.ValDtls.CgstVal],
  ['Igst Amt', ({ document }) => document.ValDtls.IgstVal],
  ['Cess Amt'],
  ['State Cess Amt'],
  ['Total Discount', ({ document }) => document.ValDtls.Discount],
  ['Total Other charges', ({ document }) => document.ValDtls.OthChrg],
  ['Round off', ({ document }) => document.ValDtls.RndOffAmt],
  ['Total Invoice value', ({ document }) => document.ValDtls.TotInvVal],
  ['Shipping Bill No'],
  ['Shipping Bill Dt'],
  ['Port'],
  ['Refund claim'],
  ['Foreign Currency'],
  ['Country Code'],
  ['Export Duty Amount'],
  // How goods travel is told when their e-way bill is asked for, not here.
  ['Trans ID'],
  ['Trans Name'],
  ['Trans Mode'],
  ['Distance'],
  ['Trans Doc No.'],
  ['Trans Doc Date'],
  ['Vehicle No.'],
  ['Vehicle Type'],
];

/**
 * Columns without a value are included, since the sheet needs their headings in place even where
 * no row fills them.
 */
export const WORKSHEET_COLUMNS = COLUMNS.map(([heading]) => heading);

/**
 * Worked out once for all bills. Besides skipping empty columns, `flatMap` lets the type checker
 * know that `value` is there, which a plain filter on the tuple would not.
 */
const FILLED = COLUMNS.flatMap(([heading, value]) => (value ? [{ heading, value }] : []));

/** A column that has nothing to say is left out of the row. */
export function worksheetRows(
  bill: FiledBill,
  document: EinvoiceDocument,
): Record<string, string | number>[] {
  // What belongs to the bill is repeated in each row: a bill with three items gives three rows
  // with the same document number and the same "Total Invoice value". Adding up such a column over
  // the rows would count the bill three times. A document without items gives no rows.
  return document.ItemList.map(item => {
    const row: Record<string, string | number> = {};
    for (const { heading, value } of FILLED) {
      const cell = value({ bill, document, item });
      // The test names undefined and the empty text, and not everything falsy, because zero is a
      // real figure: a discount of 0 is written as 0, while a missing batch name leaves no key at
      // all.
      if (cell !== undefined && cell !== '') row[heading] = cell;
    }
    return row;
  });
}
