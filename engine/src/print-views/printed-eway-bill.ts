import { day, money } from '@zarvo/bill-model/document-text';
import type { SavedInvoice } from '@zarvo/native-contract/books/documents/saved-invoice';
import { Refusal } from '@zarvo/service/refusal';
import { type BillPaper, printedBill } from './printed-bill';
import type { PrintedDocument } from './sheet';
import { factsBlock, PAGE_WIDTH, RULE, stack } from './text-grid';

/** The slip that travels with the goods: what the portal answered, above the bill's parties and lines. */
export function printedEwayBill(
  saved: SavedInvoice,
  paper: Omit<BillPaper, 'size' | 'copy'>,
): PrintedDocument {
  const irn = saved.irn_details;
  if (!irn?.eway_bill_number || irn.eway_bill_cancelled_at) {
    throw new Refusal(404, 'This bill has no e-way bill.');
  }
  const details = irn.eway_bill_details ?? {};
  const detail = (...keys: string[]) => String(keys.map(key => details[key]).find(Boolean) ?? '');
  const facts = {
    'E-way bill no.': irn.eway_bill_number,
    Generated: detail('EwbDt'),
    'Valid till': detail('EwbValidTill'),
    Vehicle: detail('EwbVehicleNo') || saved.vehicle_number,
    Transporter: [detail('transporter_name'), detail('transporter_identifier')].filter(Boolean).join(' '),
    'Distance (km)': detail('PinDistance'),
    Value: `${money(saved.net_amount)} on ${day(saved.invoice_date)}`,
  };
  const slip = stack([factsBlock(facts, 16, PAGE_WIDTH, 'strong'), RULE]);
  const bill = printedBill(saved, { ...paper, size: 'full', copy: 'E-way bill' });
  return {
    ...bill,
    heading: (page, pages) => {
      const heading = bill.heading(page, pages);
      return page === 1 ? stack([heading, slip]) : heading;
    },
  };
}
