/*
 * Prints a bill together with its e-way bill. It refuses a bill whose e-way bill is absent or no
 * longer active, builds a slip of facts beside a QR code, and leaves the rest to printedBill. What
 * comes back is that bill's own document with its heading wrapped, so tables and closing are those
 * of the bill.
 */
import { day, money } from '@zarvo/bill-model/document-text';
import { ewayBillActive, formatIrpTime } from '@zarvo/bill-model/irp';
import type { SavedInvoice } from '@zarvo/native-contract/books/documents/saved-invoice';
import { Refusal } from '@zarvo/service/refusal';
import { type BillPaper, printedBill } from './printed-bill';
import { qrBlock } from './qr-code';
import type { PrintedDocument } from './sheet';
import { beside, factsBlock, PAGE_WIDTH, RULE, stack } from './text-grid';

const CODE_LINES = 7;
const CODE_WIDTH = 20;

/** The slip that travels with the goods: what the portal answered, above the bill's parties and lines. */
export function printedEwayBill(
  saved: SavedInvoice,
  paper: Omit<BillPaper, 'size' | 'copy'>,
): PrintedDocument {
  const irn = saved.irn_details;
  if (!irn?.eway_bill_number) throw new Refusal(404, 'This bill has no e-way bill.');
  if (!ewayBillActive(irn)) throw new Refusal(404, 'The e-way bill of this bill is cancelled.');
  const details = irn.eway_bill_details ?? {};
  // Gives the first truthy value among the keys as text, so a missing key and a distance of 0 both
  // come out as an empty string.
  const detail = (...keys: string[]) => String(keys.map(key => details[key]).find(Boolean) ?? '');
  const facts = {
    'E-way bill no.': irn.eway_bill_number,
    Generated: formatIrpTime(detail('EwbDt')),
    'Valid till': formatIrpTime(detail('EwbValidTill')),
    Vehicle: detail('EwbVehicleNo') || saved.vehicle_number,
    Transporter: [detail('transporter_name'), detail('transporter_identifier')].filter(Boolean).join(' '),
    'Distance (km)': detail('PinDistance'),
    Value: `${money(saved.net_amount)} on ${day(saved.invoice_date)}`,
  };
  const code = [irn.eway_bill_number, paper.company.get('gstin') ?? '', day(detail('EwbDt'))].join(' ');
  const factsWidth = PAGE_WIDTH - CODE_WIDTH - 1;
  const slip = stack([
    beside([
      { width: factsWidth, block: factsBlock(facts, 16, factsWidth, 'strong') },
      { width: CODE_WIDTH, block: qrBlock(code, CODE_LINES, 'medium') },
    ]),
    RULE,
  ]);
  const bill = printedBill(saved, { ...paper, size: 'full', copy: 'E-way bill' });
  return {
    ...bill,
    // printedBill has already measured long terms against the heading of page 2, so the slip may
    // join page 1 only. Its lines are counted when the pages are filled.
    heading: (page, pages) => {
      const heading = bill.heading(page, pages);
      return page === 1 ? stack([heading, slip]) : heading;
    },
  };
}
