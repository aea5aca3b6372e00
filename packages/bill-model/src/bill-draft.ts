import type { BillParty, BillType, PaymentMode } from '@zarvo/native-contract/books/document-fields';

/** The header of a bill under entry; its lines are kept beside it. */
export interface BillDraft {
  /** The party's own number on bills that come in. */
  invoice_number: string;
  invoice_date: string;
  /** The day an inward bill was received. */
  posting_date: string;
  due_date: string;
  delivery_date: string;
  payment_mode: PaymentMode;
  settlement_account: string;
  broker_account: string;
  /** Absent: that of the bill type. */
  trade_channel?: string;
  transport: string;
  vehicle_number: string;
  document_series: string;
  transaction_type: string;
  invoice_type: BillType | '';
  /** Item categories that the bill type sells; empty for all. */
  allowed_categories: string[];
  self_details_id: string;
  party: BillParty;
  /** Only while the goods go to somebody else. */
  ship_to_party?: BillParty;
}

export const BLANK_PARTY: Readonly<BillParty> = {
  id: '',
  account_id: '',
  address_id: '',
  name: '',
  legal_name: '',
  address_1: '',
  address_2: '',
  state_name: '',
  mandal: '',
  district: '',
  place: '',
  gstin: '',
  state_code: '37',
  pincode: '',
  aadhaar: '',
  pan: '',
  phone: '',
  email: '',
};

export function blankInvoiceForm(workingDate: string): BillDraft {
  return {
    invoice_number: '',
    invoice_date: workingDate,
    posting_date: workingDate,
    due_date: workingDate,
    delivery_date: workingDate,
    payment_mode: 'cash',
    settlement_account: '',
    broker_account: '',
    transport: '',
    vehicle_number: '',
    document_series: '',
    transaction_type: '',
    invoice_type: '',
    allowed_categories: [],
    self_details_id: '',
    party: { ...BLANK_PARTY },
  };
}
