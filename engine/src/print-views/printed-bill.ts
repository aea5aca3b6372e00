import { invoiceColumns } from '@zarvo/bill-model/document-columns';
import {
  bookNumber,
  type DocLine,
  invoiceIsIgst,
  invoiceLines,
  labelledTotals,
} from '@zarvo/bill-model/document-lines';
import { day, money } from '@zarvo/bill-model/document-text';
import {
  docKind,
  documentTypeWords,
  isCharged,
  partyNumberLabel,
  paymentLabel,
  printsAsBill,
} from '@zarvo/bill-model/document-types';
import { einvoiceActive, einvoiceCancelled, formatIrpTime } from '@zarvo/bill-model/irp';
import type { SavedInvoice, SavedParty } from '@zarvo/native-contract/books/documents/saved-invoice';
import { nameWithoutPlace } from '@zarvo/values/ledger-name';
import { licenceFieldLabel } from '@zarvo/values/licences';
import { stateName } from '@zarvo/values/states';
import type { Company } from '../company/particulars';
import { amountInWords } from './amount-words';
import { labelled, letterhead, pageNote, shortHeading, signature } from './letterhead';
import { qrBlock } from './qr-code';
import { fitsPage, type PageSize, type PrintedDocument } from './sheet';
import { summaryTable, withoutTax } from './tax-summary';
import {
  type Block,
  beside,
  factsBlock,
  linesBlock,
  PAGE_WIDTH,
  RULE,
  stack,
  textBlock,
  textTable,
  wrapText,
} from './text-grid';

export interface BillPaper {
  size: PageSize;
  company: Company;
  /** "Original" and so on; empty on notes and received documents. */
  copy: string;
  /** The footer lines of the bill's series. */
  footer: readonly string[];
}

/** What a customer reads on paper, in this order; the rest of the saved view is for the shop itself. */
const COLUMNS = [
  'item',
  'narration',
  'ref',
  'hsn',
  'batch',
  'exp',
  'cases',
  'units',
  'rate',
  'disc',
  'taxable',
].concat(['gstPct', 'amount']);

/** Long numbers of batches and bills break before the item loses its room. */
const YIELDING = ['batch', 'ref', 'narration', 'disc'];

const PARTY_WIDTH = 76;
const LABEL_WIDTH = 15;
const TOTALS_WIDTH = 42;
const SUMMARY_WIDTH = PAGE_WIDTH - TOTALS_WIDTH - 3;
/** As the portal signs them, codes have some 110 modules a side: at 4.5 cm a photo of one can still be read. */
const CODE_LINES = 12;
const CODE_WIDTH = 31;
/** A tax summary of more rows than this stands under the goods instead of beside the totals. */
const MOST_BESIDE = 10;

export function printedBill(stored: SavedInvoice, paper: BillPaper): PrintedDocument {
  const saved = isCharged(stored.invoice_type, stored.party_has_gstin) ? stored : withoutTax(stored);
  const { company, copy, size } = paper;
  const companyState = company.get('state_code') ?? '';
  const isIgst = invoiceIsIgst(saved, companyState);
  const title = billTitle(saved);
  // The portal has withdrawn such a bill: nobody may take its paper for a valid one.
  const cancelled = einvoiceCancelled(saved.irn_details) ? 'E-invoice cancelled' : '';
  const notes = (page: number, pages: number) => [cancelled, copy, pageNote(page, pages)].filter(Boolean);
  const particulars = stack([parties(saved, companyState), RULE]);
  const lines = invoiceLines(saved).filter(({ kind }) => kind === 'item');
  const columns = invoiceColumns(
    {
      type: saved.invoice_type,
      hasGstin: saved.party_has_gstin,
      isIgst,
      // Neither stands on paper.
      accountName: () => '',
      godownName: () => '',
    },
    lines,
  )
    // Who pays a price with GST in it finds the value before it in the tax summary.
    .filter(({ key }) => COLUMNS.includes(key) && (key !== 'taxable' || saved.party_has_gstin))
    .sort((a, b) => COLUMNS.indexOf(a.key) - COLUMNS.indexOf(b.key));
  const table = textTable(
    [
      { title: '#', numeric: true },
      ...columns.map(({ key, title, numeric = false }) => {
        return { title, numeric, fill: key === 'item', yields: YIELDING.includes(key) };
      }),
    ],
    lines.map((line, index) => [
      String(index + 1),
      ...columns.map(({ key, value }) => (key === 'units' ? withUnit(line, value(line)) : value(line))),
    ]),
  );
  const summary = summaryTable(saved, isIgst, SUMMARY_WIDTH);
  const isLong = summary.rows.length > MOST_BESIDE;
  const heading = (page: number, pages: number) =>
    page === 1
      ? stack([letterhead(company, title, notes(page, pages)), particulars])
      : shortHeading(company, `${title} ${ownNumber(saved)}`, notes(page, pages));
  const closingWith = (footer: readonly string[]) =>
    closing(
      saved,
      { ...paper, footer },
      isIgst,
      isLong ? linesBlock([]) : stack([summary.head, ...summary.rows]),
    );
  const whole = closingWith(paper.footer);
  // Terms that no page holds beside the totals stand before these, and go on from page to page.
  const hasLongTerms = !fitsPage(whole, size, heading(2, Infinity));
  return {
    size,
    heading,
    tables: [
      { titles: table.head, rows: table.rows },
      ...(isLong ? [{ titles: stack([RULE, summary.head]), rows: summary.rows, whole: true }] : []),
      ...(hasLongTerms ? [{ titles: linesBlock([]), rows: [RULE, ...termLines(paper.footer)] }] : []),
    ],
    closing: hasLongTerms ? closingWith([]) : whole,
  };
}

function termLines(footer: readonly string[]): Block[] {
  return footer.flatMap(text => wrapText(text, PAGE_WIDTH)).map(line => linesBlock([line]));
}

/** All goods are sold by the piece; a charge such as freight has no unit. */
function withUnit({ line }: DocLine, quantity: string): string {
  if (line.line_type !== 'ITEM') return '';
  return /\d/.test(quantity) ? `${quantity} Nos` : quantity;
}

/** A sale without any tax is no tax invoice; goods that come back are a credit note of the shop's. */
function billTitle({ invoice_type: type, items }: SavedInvoice): string {
  if (type === 'SR') return 'CREDIT NOTE';
  if (type !== 'SIN' && type !== 'OSL') return (documentTypeWords[type] ?? 'Bill').toUpperCase();
  return isTaxed(items) ? 'TAX INVOICE' : 'BILL OF SUPPLY';
}

function isTaxed(items: SavedInvoice['items']): boolean {
  return items.some(({ tax_rate }) => tax_rate > 0);
}

/** The number that the shop gave the paper, also where the books go by the party's. */
function ownNumber(saved: SavedInvoice): string {
  return saved.invoice_type === 'SR' ? bookNumber(saved) : saved.invoice_number;
}

/** A sales return is the shop's credit note of the day on which the goods came; the customer's paper has its own. */
function ownDate({ invoice_type, invoice_date, posting_date }: SavedInvoice): string {
  return (invoice_type === 'SR' && posting_date) || invoice_date;
}

function customersPaper(saved: SavedInvoice): string {
  const { invoice_number, invoice_date } = saved;
  return invoice_date === ownDate(saved) ? invoice_number : `${invoice_number} of ${day(invoice_date)}`;
}

function parties(saved: SavedInvoice, companyState: string): Block {
  const recipient = saved.ship_to_party_details;
  const blocks = [partyBlock(isReceived(saved) ? 'From' : 'To', saved.party_details)];
  if (recipient) blocks.push(partyBlock('Deliver to', recipient));
  return beside([
    { width: PARTY_WIDTH, block: stack(blocks) },
    { width: PAGE_WIDTH - PARTY_WIDTH - 1, block: facts(saved, companyState) },
  ]);
}

function partyBlock(label: string, party: SavedParty): Block {
  const { licenses } = party;
  const numbers = typeof licenses === 'string' ? { 'Lic.': licenses } : licenses;
  const places = [party.address_1, party.address_2, party.place, party.mandal, party.district, party.pincode];
  const details = [
    [...new Set(places.filter(Boolean))].join(', '),
    labelled({
      GSTIN: party.gstin,
      State: stateText(party.state_code) || party.state_name,
      Phone: party.phone,
      Aadhaar: party.aadhaar,
    }),
    labelled(
      Object.fromEntries(Object.entries(numbers).map(([key, number]) => [licenceFieldLabel(key), number])),
    ),
  ];
  return stack([
    textBlock(`${label}: ${nameWithoutPlace(party.name, party.place)}`, PARTY_WIDTH, 'strong'),
    linesBlock(details.filter(Boolean).flatMap(text => wrapText(text, PARTY_WIDTH))),
  ]);
}

function stateText(code: string): string {
  return [code, stateName(code)].filter(Boolean).join(' ');
}

function isReceived({ invoice_type, posting_date }: SavedInvoice): boolean {
  return posting_date !== '' && invoice_type !== 'SR';
}

/** The bill's own particulars, each on a line. */
function facts(saved: SavedInvoice, companyState: string): Block {
  const irn = saved.irn_details;
  const type = saved.invoice_type;
  const ownLabel = docKind(type) === 'bill' && type !== 'SR' ? 'Bill no.' : 'No.';
  const taxed = printsAsBill(type) && isTaxed(saved.items);
  const dated = ownDate(saved);
  const known = {
    [isReceived(saved) ? partyNumberLabel(type) : ownLabel]: ownNumber(saved),
    Date: day(dated),
    ...(type === 'SR'
      ? { [partyNumberLabel(type)]: customersPaper(saved) }
      : { Received: day(saved.posting_date) }),
    'Place of supply': taxed ? stateText(saved.party_details.state_code || companyState) : '',
    // The shop pays the tax on all that it sells.
    'Reverse charge': taxed ? 'No' : '',
    Due: saved.payment_mode === 'credit' && saved.due_date > dated ? day(saved.due_date) : '',
    Payment: paymentLabel(saved.payment_mode),
    Transport: saved.transport,
    Vehicle: saved.vehicle_number,
    'E-way bill': irn?.eway_bill_cancelled_at ? '' : (irn?.eway_bill_number ?? ''),
  };
  return factsBlock(known, LABEL_WIDTH, PAGE_WIDTH - PARTY_WIDTH - 1);
}

function closing(saved: SavedInvoice, paper: BillPaper, isIgst: boolean, summary: Block): Block {
  const { company, footer } = paper;
  const ratesBeforeGst = saved.party_has_gstin || docKind(saved.invoice_type) !== 'bill';
  const totals = textTable(
    [
      { title: 'Total', fill: true },
      { title: '', numeric: true },
    ],
    labelledTotals(saved, isIgst, ratesBeforeGst).map(({ label, amount }) => [
      label,
      money(amount) || '0.00',
    ]),
    TOTALS_WIDTH,
  );
  const net = linesBlock([`Net amount  ${money(saved.net_amount) || '0.00'}`], 'figure net');
  const sum = { ...net, lines: 1.5 };
  const irn = einvoiceActive(saved.irn_details) ? saved.irn_details : null;
  const facts = [
    labelled({ IRN: irn?.irn ?? '' }),
    labelled({
      'Ack. no.': irn?.acknowledgement_number ?? '',
      dated: formatIrpTime(irn?.acknowledged_at),
    }),
    saved.invoice_type === 'SIN' ? bankDetails(company) : '',
  ];
  // An empty line of the footer is there to keep others apart.
  const notes = [...facts.filter(Boolean), ...footer];
  const words = amountInWords(saved.net_amount);
  const texts = (lines: readonly string[], width = SUMMARY_WIDTH) =>
    linesBlock(lines.flatMap(text => wrapText(text, width)));
  if (irn?.signed_qr_code) {
    // Words and notes stand under each other, beside the code: so half a page still has room for goods.
    const width = SUMMARY_WIDTH - CODE_WIDTH - 1;
    const code = beside([
      { width, block: texts([words, ...notes], width) },
      { width: CODE_WIDTH, block: qrBlock(irn.signed_qr_code, CODE_LINES, 'low') },
    ]);
    const right = stack([...totals.rows, RULE, sum, RULE, signature(company, TOTALS_WIDTH)]);
    return stack([RULE, halves(stack(summary.lines ? [summary, RULE, code] : [code]), right)]);
  }
  return stack([
    RULE,
    halves(summary, stack(totals.rows)),
    RULE,
    halves(texts([words]), sum),
    RULE,
    halves(texts(notes), signature(company, TOTALS_WIDTH)),
  ]);
}

function halves(left: Block, right: Block): Block {
  return beside([
    { width: SUMMARY_WIDTH, block: left },
    { width: 1, block: linesBlock([]) },
    { width: TOTALS_WIDTH, block: right },
  ]);
}

function bankDetails(company: Company): string {
  const value = (key: string) => company.get(key)?.trim() ?? '';
  if (!value('bank_account_number')) return '';
  const bank = [value('bank_name'), value('bank_branch')].filter(Boolean).join(', ');
  return labelled({ Bank: bank, 'A/c no.': value('bank_account_number'), IFSC: value('bank_ifsc') });
}
