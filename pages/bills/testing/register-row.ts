import type { RatedDocumentRow } from '@zarvo/native-contract/books/documents/document-register';

/** A row of the bill register for tests; each gives what matters to it. */
export function sampleRegisterRow(fields: Partial<RatedDocumentRow> = {}): RatedDocumentRow {
  return {
    id: 'bill',
    number: 'A1',
    series_number: 1,
    book_reference: '',
    date: '2026-04-10',
    received: '',
    invoice_type: 'SIN',
    party: 'Ravi Traders',
    place: 'Guntur',
    gstin: '',
    phone: '',
    book: 'Sales',
    mode: 'credit',
    categories: ['SEEDS'],
    irn_status: '',
    ewb_status: '',
    taxable: 100,
    cgst: 9,
    sgst: 9,
    igst: 0,
    other_additions: 0,
    other_deductions: 0,
    net: 118,
    rates: [],
    ...fields,
  };
}
