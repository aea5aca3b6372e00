/*
 * Saves a bill with goods of two companies, then a note that names this bill and another that
 * names none, and reads the analysis after each. All steps share one database, so the last ones
 * also check that the first note's shares stay as they were.
 */
import { expect, test } from 'vitest';
import { itemsByName } from '../../figures/items-by-name';
import { yearBounds } from '../../figures/year-bounds';
import { createNote } from '../../notes/save-note';
import { openSample } from '../../sample/open-sample';
import { saveInvoice, typedNote } from '../../sample/save-invoice';
import { Change } from '../../writing/change';
import { companyAnalysis } from './company-analysis';

test('a note without goods counts for the companies of the bill that it names, and else is told', () => {
  const { database, masters } = openSample();
  const change = new Change(database);
  const companies = new Map(itemsByName(database).map(({ id, company_name }) => [id, company_name]));
  const companyOf = ({ id } = { id: '' }) => companies.get(id) ?? '';
  const [first] = masters.items;
  // Goods of one company alone would take the whole note and show no split.
  const second = masters.items.find(item => companyOf(item) !== companyOf(first));
  const [party] = masters.suppliers;
  if (!first || !second || !party) throw new Error('The sample has no two companies.');
  const analysed = (manufacturer: string) =>
    companyAnalysis(database, yearBounds(database), { manufacturer, tax_basis: 'inclusive' });
  const credited = () =>
    [first, second].map(item =>
      analysed(companyOf(item)).rows.reduce((sum, row) => sum + row.credit_notes_received, 0),
    );

  const lines = [
    { item: first, units: 10, rate: 300, gst_rate: 18 },
    { item: second, units: 10, rate: 100, gst_rate: 18 },
  ];
  const bill = { type: 'PIN', number: 'M/1', date: '2025-06-01', party, payment: 'credit', lines } as const;
  saveInvoice(change, masters, bill);
  const scheme = { name: 'Scheme', amount: 5000, tax_rate: 18 };
  const note = typedNote(masters, { type: 'CNR', date: '2025-07-01', party, amounts: [scheme] });
  // The goods stand 3 to 1, so the note of 5,000 with 18 % tax, 5,900 in all, splits into 4,425
  // and 1,475. The lower-case m/1 has to find bill M/1.
  const named = { original_invoice_number: 'm/1', original_invoice_date: '2025-06-01' };
  createNote(change, { ...note, items: note.items.map(line => ({ ...line, ...named })) });
  expect(credited()).toEqual([4425, 1475]);
  expect(analysed(companyOf(first)).notices).toEqual([]);

  // Without the two fields that name a bill, these 5,900 reach neither company: both sums stay,
  // and the notice tells the amount.
  createNote(change, { ...note, invoice_number: '2' });
  expect(credited()).toEqual([4425, 1475]);
  expect(analysed(companyOf(first)).notices).toEqual([expect.stringContaining('5,900.00')]);
});
