import type { CompanyAnalysisRow } from '@zarvo/native-contract/books/reports/analytics/company-analysis';
import { expect, test } from 'vitest';
import { itemsByName } from '../../figures/items-by-name';
import { yearBounds } from '../../figures/year-bounds';
import { createNote } from '../../notes/save-note';
import { openSample } from '../../sample/open-sample';
import { saveInvoice, typedNote } from '../../sample/save-invoice';
import { Change } from '../../writing/change';
import { companyAnalysis } from './company-analysis';

/** Two items of different companies, and what the year says of their trade. */
function shopOfCompanies() {
  const { database, masters } = openSample();
  const change = new Change(database);
  const companies = new Map(itemsByName(database).map(({ id, company_name }) => [id, company_name]));
  const companyOf = (id = '') => companies.get(id) ?? '';
  const [first] = masters.items;
  const second = masters.items.find(({ id }) => companyOf(id) !== companyOf(first?.id));
  const [party] = masters.suppliers;
  if (!first || !second || !party) throw new Error('The sample has no two companies.');
  const analysed = (item: { id: string }, tax_basis: 'inclusive' | 'exclusive' = 'inclusive') =>
    companyAnalysis(database, yearBounds(database), { manufacturer: companyOf(item.id), tax_basis });
  return { change, masters, first, second, party, analysed };
}

const sumOf = (rows: readonly CompanyAnalysisRow[], figure: (row: CompanyAnalysisRow) => number) =>
  Math.round(rows.reduce((sum, row) => sum + figure(row), 0) * 100) / 100;

test.each(['freight', 'hamali', 'roundDown'] as const)(
  'goods that nobody sold cost what they are worth, with %s on their bill',
  name => {
    const { change, masters, first, party, analysed } = shopOfCompanies();
    const goods = { item: first, units: 100, rate: 500, gst_rate: 18 };
    const lines = [goods, { charge: masters.charges[name], amount: 1500 }];
    saveInvoice(change, masters, { type: 'PIN', date: '2025-06-01', party, payment: 'credit', lines });
    for (const basis of ['inclusive', 'exclusive'] as const) {
      const { rows } = analysed(first, basis);
      expect(sumOf(rows, row => row.purchase_amount)).not.toBe(basis === 'inclusive' ? 59_000 : 50_000);
      expect(sumOf(rows, row => row.opening_stock + row.purchase_amount - row.closing_stock)).toBe(0);
    }
  },
);

test('a note without goods counts for the companies of the bill that it names, and else is told', () => {
  const { change, masters, first, second, party, analysed } = shopOfCompanies();
  const lines = [
    { item: first, units: 10, rate: 300, gst_rate: 18 },
    { item: second, units: 10, rate: 100, gst_rate: 18 },
  ];
  const bill = { type: 'PIN', number: 'M/1', date: '2025-06-01', party, payment: 'credit', lines } as const;
  saveInvoice(change, masters, bill);
  const scheme = { name: 'Scheme', amount: 5000, tax_rate: 18 };
  const note = typedNote(masters, { type: 'CNR', date: '2025-07-01', party, amounts: [scheme] });
  const [line] = note.items;
  if (!line) throw new Error('The note has no line.');
  const named = { ...line, original_invoice_number: 'm/1', original_invoice_date: '2025-06-01' };
  createNote(change, { ...note, items: [named] });
  const credited = (item: typeof first) => sumOf(analysed(item).rows, row => row.credit_notes_received);
  expect([credited(first), credited(second)]).toEqual([4425, 1475]);
  expect(analysed(first).notices).toEqual([]);

  createNote(change, { ...note, invoice_number: '2' });
  expect(credited(first)).toBe(4425);
  expect(analysed(first).notices).toEqual([expect.stringContaining('5,900.00')]);
});
