import {
  createInwardInvoice,
  createOutwardInvoice,
  updateInvoice,
} from '@zarvo/native-contract/books/bills/bills';
import { expect, test } from 'vitest';
import { BLANK_PARTY, blankInvoiceForm } from './bill-draft';
import { blankBillLine } from './bill-line';
import {
  billHeaderPayload,
  editItemsPayload,
  inwardItemsPayload,
  lineFromPayload,
  outwardItemsPayload,
} from './bill-payload';
import { recomputeLine } from './line-figures';
import { sampleLine, sampleSavedInvoice, sampleSavedLine } from './sample-bill';
import { billFromSaved, linesFromSaved } from './saved-bill';

const tax = { hasGstin: true, isIgst: false };
const line = sampleLine(
  {
    case_quantity: 2,
    pieces_per_case: 12,
    conversion_basis: 'cases',
    quantity_conversion_factor: 0.25,
    unit_price: 33.35,
    gst_rate: 18,
    discounts: [
      { basis: 'percent', value: 7.5 },
      { basis: 'per_converted_unit', value: 1.25 },
    ],
    stock_location: '',
    batch_number: 'N7',
  },
  tax,
);
const invoice = { ...blankInvoiceForm('2025-06-01'), self_details_id: 'own' };

test('the engine works out of a payload what the page showed', () => {
  const [sent] = outwardItemsPayload([blankBillLine('9'), line]);
  expect(sent).toMatchObject({ quantity: 24, stock_location: '', batch_number: 'N7' });
  expect(sent && recomputeLine(lineFromPayload(sent, '1'), tax)).toEqual(line);
});

test('payloads have the form that the engine takes', () => {
  const header = billHeaderPayload(invoice, false, 'SIN');
  const series = { document_series: 'series' };
  const outward = { ...header, ...series, transaction_type: 'type', items: outwardItemsPayload([line]) };
  expect(createOutwardInvoice.body?.parse(outward)).toEqual(outward);
  const received = { invoice_number: '77', posting_date: '2025-06-02', delivery_date: '' };
  const inward = { ...header, ...series, ...received, items: inwardItemsPayload([line]) };
  expect(createInwardInvoice.body?.parse(inward)).toEqual(inward);
  const edited = { ...invoice, ...header, items: editItemsPayload([line]) };
  expect(updateInvoice.body?.parse(edited)).toMatchObject({ ...header, items: [{ invoice_item_id: '' }] });
});

test('a nameless cash sale goes to "Cash", and GSTINs travel in capitals', () => {
  expect(billHeaderPayload(invoice, true, 'SIN')).toMatchObject({
    party: { name: 'Cash' },
    ship_to_party: { name: '', state_code: '' },
  });
  const party = { ...BLANK_PARTY, name: ' Rama ', gstin: ' 37abcde1234f1z5 ' };
  expect(billHeaderPayload({ ...invoice, party }, false, 'PIN').party).toMatchObject({
    name: 'Rama',
    gstin: '37ABCDE1234F1Z5',
  });
});

test('a saved bill opens with its charges in their places and its figures as they were', () => {
  const charge = {
    id: 'c1',
    item_id: 'hamali',
    position: 2,
    line_type: 'ADD' as const,
    sku: '',
    name: 'Hamali',
    amount: 40,
    cost_allocation_kind: '',
    cost_allocation_basis: '',
    cost_allocation_precision: 3,
  };
  const saved = sampleSavedInvoice({
    items: [sampleSavedLine(), sampleSavedLine({ id: 'freight', line_type: 'ADDG', position: 3 })],
    other_charges: [charge],
    ship_to_party_details: { ...BLANK_PARTY, licenses: '' },
  });
  const lines = linesFromSaved(saved, new Map([['hamali', { category: 'charges', batches: [] }]]));
  expect(lines).toMatchObject([
    { id: '1', invoice_item_id: 'saved', unit_price: 100, net_amount: 1180, ref_key: '' },
    { id: '3', invoice_item_id: 'c1', category_id: 'charges', quantity: 1, net_amount: 40, gst_rate: 0 },
    { id: '2', line_type: 'ADDG', gst_rate: 18 },
  ]);
  expect(lines.map(each => recomputeLine(each, tax).net_amount)).toEqual([1180, 40, 1180]);
  expect(billFromSaved(saved)).toMatchObject({ invoice_type: 'SIN', transaction_type: '' });
  expect(billFromSaved(saved).ship_to_party).toBeUndefined();
});
