import { invoiceColumns } from '@zarvo/bill-model/document-columns';
import { invoiceIsIgst, invoiceLines, invoiceTotals } from '@zarvo/bill-model/document-lines';
import { day, money } from '@zarvo/bill-model/document-text';
import { DOC_NAMES, docKind, partyNumberLabel, paymentLabel } from '@zarvo/bill-model/document-types';
import type { SavedInvoice, SavedParty } from '@zarvo/native-contract/books/documents/saved-invoice';
import { licenceFieldLabel } from '@zarvo/values/licences';
import { amountInWords } from './amount-words';
import { type Company, labelled, letterhead, shortHeading, signature } from './letterhead';
import type { PageSize, PrintedDocument } from './sheet';
import { summaryTable } from './tax-summary';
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

const PARTY_WIDTH = 76;
const LABEL_WIDTH = 14;
const TOTALS_WIDTH = 42;
const SUMMARY_WIDTH = PAGE_WIDTH - TOTALS_WIDTH - 3;
/** More rows of the tax summary than this go before the totals instead of beside them. */
const MOST_BESIDE = 10;

export function printedBill(saved: SavedInvoice, paper: BillPaper): PrintedDocument {
  const { company, copy, size } = paper;
  const isIgst = invoiceIsIgst(saved, company.get('state_code') ?? '');
  const title = billTitle(saved);
  const particulars = stack([parties(saved), RULE]);
  const lines = invoiceLines(saved).filter(({ kind }) => kind === 'item');
  const columns = invoiceColumns(
    { type: saved.invoice_type, hasGstin: saved.party_has_gstin, isIgst, accountName: () => '' },
    lines,
  )
    // Who pays a price with GST in it finds the value before it in the tax summary.
    .filter(({ key }) => COLUMNS.includes(key) && (key !== 'taxable' || saved.party_has_gstin))
    .sort((a, b) => COLUMNS.indexOf(a.key) - COLUMNS.indexOf(b.key));
  const table = textTable(
    [
      { title: '#', numeric: true },
      ...columns.map(({ key, title, numeric = false }) => ({ title, numeric, fill: key === 'item' })),
    ],
    lines.map((line, index) => [String(index + 1), ...columns.map(column => column.value(line))]),
  );
  const summary = summaryTable(saved, SUMMARY_WIDTH);
  const before = summary.rows.length > MOST_BESIDE ? summary.rows.slice(0, -MOST_BESIDE) : [];
  const atSide = summary.rows.slice(before.length);
  return {
    size,
    heading: (page, pages) =>
      page === 1
        ? stack([letterhead(company, title, [copy, pageNote(page, pages)].filter(Boolean)), particulars])
        : shortHeading(company, `${title} ${saved.invoice_number}`, pageNote(page, pages)),
    titles: table.head,
    rows: [...table.rows, ...(before.length ? [summary.head, ...before] : [])],
    closing: closing(saved, paper, isIgst, stack([...(before.length ? [] : [summary.head]), ...atSide])),
  };
}

function pageNote(page: number, pages: number): string {
  return pages > 1 ? `Page ${page} of ${pages}` : '';
}

/** A sale without any tax is no tax invoice. */
function billTitle({ invoice_type: type, items }: SavedInvoice): string {
  if (type !== 'SIN') return (DOC_NAMES[type] ?? 'Bill').toUpperCase();
  return items.some(({ tax_rate }) => tax_rate > 0) ? 'TAX INVOICE' : 'BILL OF SUPPLY';
}

function parties(saved: SavedInvoice): Block {
  const recipient = saved.ship_to_party_details;
  const blocks = [partyBlock(saved.posting_date ? 'From' : 'To', saved.party_details)];
  if (recipient) blocks.push(partyBlock('Deliver to', recipient));
  return beside([
    { width: PARTY_WIDTH, block: stack(blocks) },
    { width: PAGE_WIDTH - PARTY_WIDTH - 1, block: facts(saved) },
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
      State: [party.state_code, party.state_name].filter(Boolean).join(' '),
      Phone: party.phone,
      Aadhaar: party.aadhaar,
    }),
    labelled(
      Object.fromEntries(Object.entries(numbers).map(([key, number]) => [licenceFieldLabel(key), number])),
    ),
  ];
  return stack([
    textBlock(`${label}: ${party.name}`, PARTY_WIDTH, 'strong'),
    linesBlock(details.filter(Boolean).flatMap(text => wrapText(text, PARTY_WIDTH))),
  ]);
}

/** The bill's own particulars, each on a line. */
function facts(saved: SavedInvoice): Block {
  const irn = saved.irn_details;
  const isBill = docKind(saved.invoice_type) === 'bill';
  const isReceived = saved.posting_date !== '';
  const known = {
    [isReceived ? partyNumberLabel(saved.invoice_type) : isBill ? 'Bill no.' : 'No.']: saved.invoice_number,
    Date: day(saved.invoice_date),
    Received: day(saved.posting_date),
    Due: saved.payment_mode === 'credit' && saved.due_date > saved.invoice_date ? day(saved.due_date) : '',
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
    invoiceTotals(saved, isIgst, ratesBeforeGst).map(({ label, amount }) => [label, money(amount) || '0.00']),
    TOTALS_WIDTH,
  );
  const irn = saved.irn_details;
  const registered =
    irn?.irn && irn.einvoice_status !== 'CNL'
      ? labelled({
          IRN: irn.irn,
          'Ack. no.': irn.acknowledgement_number ?? '',
          dated: irn.acknowledged_at ?? '',
        })
      : '';
  const net = linesBlock([`Net amount  ${money(saved.net_amount) || '0.00'}`], 'figure net');
  const isSale = saved.invoice_type === 'SIN';
  const left = [registered, isSale ? bankDetails(company) : '', ...footer].filter(Boolean);
  return stack([
    RULE,
    beside([
      { width: SUMMARY_WIDTH, block: summary },
      { width: 1, block: linesBlock([]) },
      { width: TOTALS_WIDTH, block: stack(totals.rows) },
    ]),
    RULE,
    beside([
      { width: SUMMARY_WIDTH, block: textBlock(amountInWords(saved.net_amount), SUMMARY_WIDTH) },
      { width: 1, block: linesBlock([]) },
      { width: TOTALS_WIDTH, block: { ...net, lines: 1.5 } },
    ]),
    RULE,
    beside([
      { width: SUMMARY_WIDTH, block: linesBlock(left.flatMap(text => wrapText(text, SUMMARY_WIDTH))) },
      { width: 1, block: linesBlock([]) },
      { width: TOTALS_WIDTH, block: signature(company) },
    ]),
  ]);
}

function bankDetails(company: Company): string {
  const value = (key: string) => company.get(key)?.trim() ?? '';
  if (!value('bank_account_number')) return '';
  const bank = [value('bank_name'), value('bank_branch')].filter(Boolean).join(', ');
  return labelled({ Bank: bank, 'A/c no.': value('bank_account_number'), IFSC: value('bank_ifsc') });
}
