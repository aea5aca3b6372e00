import { bookNumber, invoiceCounts, invoiceIsIgst, labelledTotals } from '@zarvo/bill-model/document-lines';
import { count, day, sameDay } from '@zarvo/bill-model/document-text';
import {
  carriesPartyNumber,
  DOC_NAMES,
  docKind,
  partyNumberLabel,
  paymentLabel,
  tradeChannelLabel,
} from '@zarvo/bill-model/document-types';
import type { SavedInvoice, SavedParty } from '@zarvo/native-contract/books/documents/saved-invoice';
import { formatMoney } from '@zarvo/values/format';
import { isRegistered } from '@zarvo/values/gstin';

export interface DocumentFact {
  label: string;
  /** The fact's text; an empty one is left out. */
  value: string;
  tone?: 'key' | 'muted' | undefined;
  /** A balance, whose field stands there before it is known. */
  late?: boolean | undefined;
}

/** The documents that the party made: they have the party's number, and a day on which they came. */
const RECEIVED_TYPES = ['PIN', 'SR', 'OPN', 'CNR', 'DNR'];

const DATE_LABELS: Readonly<Record<string, string>> = {
  PIN: 'Bill dt.',
  OPN: 'Bill dt.',
  SR: 'Ret. dt.',
  CNR: 'Note dt.',
  DNR: 'Note dt.',
};

const LICENCE_LABELS: Readonly<Record<string, string>> = {
  seed_license_number: 'Seed licence',
  pesticide_license_number: 'Pesticide licence',
  fertilizer_retail_license_number: 'Fertiliser retail licence',
  fertilizer_wholesale_license_number: 'Fertiliser wholesale licence',
};

export function documentWord({ invoice_type }: SavedInvoice): string {
  return DOC_NAMES[invoice_type] ?? 'Bill';
}

export function documentNumber(saved: SavedInvoice): string {
  return saved.invoice_number || bookNumber(saved);
}

/** Whether the party's registration makes rates stand before GST. */
export function hasRatesBeforeGst({ invoice_type, party_has_gstin, party_details }: SavedInvoice): boolean {
  return docKind(invoice_type) === 'other' ? isRegistered(party_details.gstin) : party_has_gstin;
}

export function documentFacts(saved: SavedInvoice, accountName: (id: string) => string): DocumentFact[] {
  const { invoice_type: type, invoice_number, invoice_date, due_date, payment_mode } = saved;
  const numbered = carriesPartyNumber(type);
  const book = bookNumber(saved);
  const received = RECEIVED_TYPES.includes(type);
  const arrived = sameDay(saved.posting_date, invoice_date) ? '' : day(saved.posting_date);
  const dueShown = payment_mode === 'credit' || !sameDay(due_date, invoice_date);
  const posted = docKind(type) !== 'bill';
  return [
    { label: partyNumberLabel(type), value: numbered ? invoice_number : '', tone: 'key' },
    { label: 'Book no.', value: numbered || book !== invoice_number ? book : '' },
    { label: DATE_LABELS[type] ?? 'Date', value: day(invoice_date), tone: 'key' },
    received
      ? { label: 'Received', value: arrived }
      : { label: 'Delivered', value: day(saved.delivery_date) },
    { label: 'Due', value: dueShown ? day(due_date) : '' },
    { label: 'Payment', value: paymentLabel(payment_mode), tone: 'key' },
    { label: 'Paid into', value: nameOf(saved.settlement_account, accountName) },
    { label: 'Sale type', value: tradeChannelLabel(saved.trade_channel) },
    { label: 'Recorded broker', value: nameOf(saved.broker_account, accountName) },
    { label: 'Debit a/c', value: posted ? nameOf(saved.debit_account, accountName) : '' },
    { label: 'Credit a/c', value: posted ? nameOf(saved.credit_account, accountName) : '' },
  ];
}

function nameOf(account: string, accountName: (id: string) => string): string {
  return account && accountName(account);
}

/** What is known of the party besides its name; `balance` is that of its account now, once it is known. */
export function partyFacts(saved: SavedInvoice, balance: string | undefined): DocumentFact[] {
  const party = saved.party_details;
  const recipient = saved.ship_to_party_id ? saved.ship_to_party_details : null;
  const address = [party.address_1, party.address_2, party.mandal, party.district, party.state_name];
  return [
    { label: 'Legal name', value: party.legal_name === party.name ? '' : party.legal_name },
    { label: 'Place', value: party.place },
    party.gstin
      ? { label: 'GSTIN', value: party.gstin }
      : { label: 'GSTIN', value: 'Unregistered', tone: 'muted' },
    { label: 'State', value: party.state_code },
    { label: 'Mobile', value: party.phone },
    { label: 'Balance now', value: balance ?? '', tone: 'key', late: balance !== '' },
    { label: 'Aadhaar', value: party.aadhaar },
    { label: 'PAN', value: party.pan },
    { label: 'Email', value: party.email },
    { label: 'Address', value: listed(...address, party.pincode) },
    ...licenceFacts(party),
    {
      label: 'Ship to',
      value: recipient ? listed(recipient.name, recipient.place, recipient.phone, recipient.aadhaar) : '',
    },
    { label: 'Vehicle', value: saved.vehicle_number },
    { label: 'Transport', value: saved.transport },
  ];
}

function licenceFacts({ licenses }: SavedParty): DocumentFact[] {
  if (typeof licenses === 'string') return [{ label: 'Licences', value: licenses }];
  return Object.entries(licenses).map(([key, value]) => {
    return { label: LICENCE_LABELS[key] ?? key.replaceAll('_', ' '), value };
  });
}

function listed(...texts: string[]): string {
  return texts.filter(Boolean).join(', ');
}

/** The figures before the net amount. */
export function totalFigures(saved: SavedInvoice, companyState: string) {
  const kind = docKind(saved.invoice_type);
  const { lines, units } = invoiceCounts(saved);
  const totals = labelledTotals(
    saved,
    invoiceIsIgst(saved, companyState),
    kind === 'other' || hasRatesBeforeGst(saved),
  );
  return [
    ...(lines ? [{ label: 'Items', value: String(lines) }] : []),
    ...(units ? [{ label: kind === 'bill' ? 'Units' : 'Ref. qty', value: count(units) }] : []),
    ...totals.map(({ label, amount, info = false }) => ({ label, value: formatMoney(amount), muted: info })),
  ];
}
