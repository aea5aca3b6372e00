/*
 * Checks printed papers by the HTML that comes out, from whole bills read through the routes down
 * to single table rows and wrapped lines. Most bill cases go through `printed`, which lays fields
 * over a sample bill and reduces each page to its texts; table cases use linesOf. Page counts and
 * breaks are tested because they follow from measured widths and heights.
 */
import { sampleSavedInvoice, sampleSavedLine } from '@zarvo/bill-model/sample-bill';
import type { SavedInvoice } from '@zarvo/native-contract/books/documents/saved-invoice';
import type { BillLayout } from '@zarvo/native-contract/books/print-views/print-views';
import { expect, test } from 'vitest';
import { sampleShop } from '../../testing/sample-shop';
import { findFont } from '../print-settings/chosen-font';
import { amountInWords } from './amount-words';
import { labelled, signature } from './letterhead';
import { sampleVoucher } from './preview';
import { printBills, printSlips } from './print-documents';
import { printedBill } from './printed-bill';
import { documentPages } from './sheet';
import { type Block, textTable, wrapText } from './text-grid';

const VIEW = 'invoice/print-view';

test('bills print on the paper asked for, one after the other, with every text escaped', async () => {
  const { books, page } = sampleShop();
  const bill = await page.plainBill('SIN', '2025-09-12', 2);
  // This name would become an image tag if it went into the page as it is.
  const party = { ...bill.draft.party, name: '<img src=x> & Sons' };
  const id = await page.save({ ...bill, draft: { ...bill.draft, party } });
  const [line] = bill.lines;
  // Forty goods lines need two half pages but fit on one full page, as the sheet counts below
  // show.
  const lines = Array.from({ length: 40 }, () => ({ ...line, id: '1' })) as typeof bill.lines;
  const long = await page.save({ ...bill, lines });

  const read = async (path: string) => {
    const text: string = await books.read(`${VIEW}/${path}`);
    const [, paper, orientation] = /data-paper="(\w+)" data-orientation="(\w+)"/.exec(text) ?? [];
    // Each sheet of paper is a section, so the number of sections is the number of sheets.
    return { text, sheet: `${paper} ${orientation}`, sheets: text.split('<section>').length - 1 };
  };
  const both = await read(`${id}/${long}?number_of_copies=2&page_size=half`);
  // Two half pages share an A4 sheet: two copies of the short bill make 2 halves, two copies of
  // the long one make 4, together 6 halves on 3 sheets.
  expect(both).toMatchObject({ sheet: 'A4 portrait', sheets: 3 });
  // The long bill has two pages, each of them marked.
  expect(both.text.match(/Original|Duplicate|Triplicate/g)).toEqual([
    'Original',
    'Duplicate',
    'Original',
    'Original',
    'Duplicate',
    'Duplicate',
  ]);
  expect(both.text).toContain('&#60;img src=x&#62; &#38; Sons');
  expect(both.text).not.toContain('<img');
  expect(await read(`${long}?page_size=full`)).toMatchObject({ sheet: 'A4 portrait', sheets: 1 });
  // On A5 each half page has a sheet to itself, so the same two pages take 2 sheets.
  expect(await read(`${long}?page_size=half&paper=a5`)).toMatchObject({ sheet: 'A5 landscape', sheets: 2 });
  // One id that can't be found fails the whole request, although the other bill exists.
  await expect(read(`${id}/gone`)).rejects.toThrow('meanwhile');
  await expect(read(`ewb/${id}`)).rejects.toThrow('no e-way bill');
});

const TELANGANA = { ...sampleSavedInvoice().party_details, place: 'Tenali', state_code: '36' };

/** The texts of each page, a line each; so are the cells of a table. */
function printed(fields: Partial<SavedInvoice>, layout: Partial<BillLayout> = {}): string[] {
  const { database } = sampleShop();
  // Without a posting date the paper shows the sample's own date, 01/06/2025. The fields of a case
  // come last, so a return can set a posting date and expect that one.
  const bill = sampleSavedInvoice({ posting_date: '', party_details: TELANGANA, ...fields });
  const html = printBills(database, [bill], { number_of_copies: 1, ...layout }, findFont('narrow'));
  // What stands before the first article is dropped. Tags and runs of spaces both become line
  // breaks, so a cell padded with spaces is split off like one with its own element.
  return html
    .split('<article')
    .slice(1)
    .map(page => page.replace(/<[^>]*>| {2,}/g, '\n').replace(/\n+/g, '\n'));
}

/**
 * Codes 3100 to 3113 all differ, so the tax summary needs 14 rows.
 */
const MANY_CODES = Array.from({ length: 14 }, (_, index) => sampleSavedLine({ hsn: String(3100 + index) }));

// Each case has a title, the fields laid over the sample, and texts that must stand on the page. A
// line break within a text means that the two cells follow each other directly, so order is tested
// too. The first case also shows that a name ending in its place, "Ravi Kumar, TENALI", is printed
// without it.
test.each<[string, Partial<SavedInvoice>, string[]]>([
  [
    'an invoice to another state names it',
    { is_igst: true, party_details: { ...TELANGANA, name: 'Ravi Kumar, TENALI' } },
    [
      'TAX INVOICE',
      'To: Ravi Kumar\nTenali\n',
      'Place of supply\n36 Telangana',
      'Reverse charge\nNo',
      '10 Nos',
    ],
  ],
  [
    'a return is a credit note with the shop’s own number',
    {
      invoice_type: 'SR',
      invoice_number: 'R1',
      series: 'PSR-',
      series_number: 1,
      posting_date: '2025-06-02',
    },
    ['CREDIT NOTE', 'No.\nPSR-1', 'Date\n02/06/2025', 'Return no.\nR1 of 01/06/2025'],
  ],
  [
    'a credit note names the bill that it corrects, and the tax that it takes back',
    {
      ...{ invoice_type: 'CNI', invoice_number: 'CNI-4' },
      items: [sampleSavedLine({ original_invoice_number: 'A45', original_invoice_date: '2025-06-01' })],
    },
    ['CREDIT NOTE', 'No.\nCNI-4', 'Date\n01/06/2025', 'A45 · 01/06/2025', '18\n1,000.00\n90.00\n90.00\n'],
  ],
  [
    'goods go back to a supplier without a GSTIN at their price, which had no tax in it',
    { invoice_type: 'PR', party_has_gstin: false, gross_amount: 1180 },
    ['3102\n0\n1,180.00\n0.00\nTaxable\n1,180.00\nIGST incl.\n0.00\n', 'Date\n01/06/2025\nPayment'],
  ],
  ['an other sale with tax is an invoice too', { invoice_type: 'OSL' }, ['TAX INVOICE']],
  [
    'a bill whose e-invoice is cancelled says so, and names no IRN',
    { irn_details: { irn: 'f'.repeat(64), einvoice_status: 'CNL' } },
    ['TAX INVOICE\nE-invoice cancelled\nOriginal for recipient\nTo: '],
  ],
  [
    'goods free of tax that go to another state are under IGST, too',
    {
      ...{ is_igst: true, cgst_amount: 0, sgst_amount: 0, net_amount: 1000 },
      items: [sampleSavedLine({ tax_rate: 0, cgst_amount: 0, sgst_amount: 0, net_amount: 1000 })],
    },
    ['BILL OF SUPPLY', 'Taxable value\nIGST\n3102\n0\n1,000.00\n0.00\n'],
  ],
  [
    'a long tax summary stays whole under the goods',
    { items: MANY_CODES },
    [
      `Taxable value\nCGST\nSGST\n${MANY_CODES.map(({ hsn }) => `${hsn}\n18\n1,000.00\n90.00\n90.00\n`).join('')}Taxable\n`,
    ],
  ],
])('%s', (_, fields, texts) => {
  // Only the first page is looked at, at full size, so the expected texts have to fit there.
  const [page] = printed(fields, { page_size: 'full' });
  for (const text of texts) expect(page).toContain(text);
});

// The table is 80 characters wide with one space between columns. Three amounts of 15 leave 20 for
// the item and 11 for the batch, whose 30 characters break into 11, 11 and 8. With short amounts
// the batch keeps all 30 and the item gets 29.
test.each([
  [
    '12,34,56,789.00',
    [
      'Urea                 ABCDEFGHIJK 12,34,56,789.00 12,34,56,789.00 12,34,56,789.00',
      '                     LMNOPQRSTUV',
      '                     WXYZ1234',
    ],
  ],
  ['1.00', ['Urea                          ABCDEFGHIJKLMNOPQRSTUVWXYZ1234 1.00    1.00   1.00']],
])('a long batch number breaks before amounts of %s run off the paper', (amount, expected) => {
  const table = textTable(
    ['Item', 'Batch', 'Rate', 'Taxable', 'Amount'].map((title, index) => {
      // The item takes up spare width, the batch gives way when there is too little, and the last
      // three columns are numeric.
      return { title, fill: index === 0, yields: index === 1, numeric: index > 1 };
    }),
    [['Urea', 'ABCDEFGHIJKLMNOPQRSTUVWXYZ1234', amount, amount, amount]],
    80,
  );
  expect(linesOf(table.rows[0])).toEqual(expected);
});

test('a rate is printed as it was charged, and a fourth copy without a name', () => {
  const items = [sampleSavedLine({ price: 1285.714, quantity: 100, included_unit_price: 1350 })];
  const pages = printed({ items }, { number_of_copies: 5 });
  expect(pages).toHaveLength(5);
  expect(pages.filter(page => page.includes('1,285.714'))).toHaveLength(5);
  // Five pages but three names: the fourth and fifth copies carry none.
  expect(pages.join().match(/Original|Duplicate|Triplicate/g)).toHaveLength(3);
});

test('goods go along with totals that have no room under them', () => {
  const items = (count: number) => Array.from({ length: count }, () => sampleSavedLine({}));
  const pagesOf = (count: number) => printed({ items: items(count) }, { page_size: 'half' });
  // The largest number of goods that still fits on one page, searched from 29 downwards. Finding
  // it here keeps the test independent of the exact height of a page.
  const most = [...Array(30).keys()].findLast(count => pagesOf(count).length === 1) ?? 0;
  const itemsOn = (pages: string[]) => pages.map(page => page.split('10 Nos').length - 1);
  // One item more than fits doesn't move alone: if 10 were the most, 11 would split into 9 and 2.
  expect(itemsOn(pagesOf(most + 1))).toEqual([most - 1, 2]);
  // So do long texts of two lines: one of them stays.
  const long = sampleSavedLine({ name: 'Imidacloprid 17.8% SL '.repeat(20) });
  expect(itemsOn(printed({ items: [long, long] }, { page_size: 'half' }))).toEqual([1, 1]);
});

test('terms that no page holds beside the totals go on from page to page', () => {
  // Fourteen numbered terms of seven sentences each, too much for the space beside the totals of a
  // half page.
  const footer = Array.from(
    { length: 14 },
    (_, place) => `${place + 1}. ${'Seeds are sold for sowing. '.repeat(7)}`,
  );
  const paper = { size: 'half', company: new Map(), copy: '', footer } as const;
  const pages = documentPages(printedBill(sampleSavedInvoice(), paper)).map(({ markup }) => markup.html);
  // Counts where a term begins, right after a tag, so a term that wraps over several lines counts
  // once.
  const numbersOn = (page: string) => page.match(/>\d+\. Seeds/g)?.length ?? 0;
  expect(pages.map(numbersOn).filter(count => count > 0).length).toBeGreaterThan(1);
  // The sum shows that no term is lost or printed twice at a page break.
  expect(pages.reduce((sum, page) => sum + numbersOn(page), 0)).toBe(14);
  expect(pages.at(-1)).toContain('Authorised signatory');
});

test('letters that the print fonts lack move no column', () => {
  const table = textTable(
    [
      { title: 'Item', fill: true },
      { title: 'Rate', numeric: true },
    ],
    [
      ['Urea', '9.00'],
      ['యూరియా', '9.00'],
      ['Urea ½ kg', '9.00'],
    ],
    30,
  );
  const [plain, ...others] = table.rows;
  // Plain letters are padded with spaces: 25 for the item, one between, 4 for the rate, 30 in all.
  expect(linesOf(plain)).toEqual(['Urea                      9.00']);
  // Its cells stand in a grid, each measured by itself.
  for (const { markup } of others) expect(markup.html).toContain('grid-template-columns:25ch 4ch');
});

/**
 * The lines of a row without tags. A missing row gives one empty line, so the comparison fails and
 * shows what was expected.
 */
function linesOf(row: Block | undefined): string[] {
  return (row?.markup.html ?? '').replace(/<[^>]*>/g, '').split('\n');
}

// The font in the query differs from the usual narrow one, so its family name proves that the
// preview follows the query and not the setting.
test.each(['bill', 'bill-half', 'note', 'receipt', 'journal'])(
  'shows a made-up %s while the books have none',
  async sample => {
    const { books } = sampleShop();
    const text = await books.read(`print-settings/preview/${sample}?font=wide`);
    expect(text).toContain('Sri Rama Traders');
    expect(text).toContain('Zarvo Print Wide');
  },
);

test('a note on paper has each of its particulars, also a line that stands twice', () => {
  const line = '10 bags, 5.00 each';
  const note_description = `Urea 45 kg\n${line}\nDAP 50 kg\n${line}`;
  // The narration repeats one of the particulars, and the counts below expect it on paper once,
  // while the line that stands twice in the note stays twice.
  const note = { ...sampleVoucher('JV'), note_description, narration: 'Urea 45 kg' };
  const { database } = sampleShop();
  const paper = printSlips(database, [note], { number_of_copies: 1 }, findFont('narrow'));
  expect([line, 'Urea 45 kg'].map(said => paper.split(said).length - 1)).toEqual([2, 1]);
});

test('each page of a long journal says that there are others', () => {
  // Twenty times the two sample entries make 40, more than one page holds.
  const entries = Array.from({ length: 20 }, () => sampleVoucher('JV').entries).flat();
  const journal = { ...sampleVoucher('JV'), entries };
  const { database } = sampleShop();
  const paper = printSlips(database, [journal], { number_of_copies: 1 }, findFont('narrow'));
  expect(paper.match(/Page \d of \d/g)).toEqual(['Page 1 of 2', 'Page 2 of 2']);
});

// The amounts cover no rupees at all, a sum without paise, digits grouped as lakhs, and a unit
// with nothing after it.
test.each([
  [0.5, 'Rupees Zero and Fifty Paise Only'],
  [110, 'Rupees One Hundred Ten Only'],
  [12_05_019.2, 'Rupees Twelve Lakh Five Thousand Nineteen and Twenty Paise Only'],
  [1_00_00_000, 'Rupees One Crore Only'],
])('says %d in words', (amount, words) => {
  expect(amountInWords(amount)).toBe(words);
});

test('a word breaks only where it fits on no line', () => {
  // "Zinc Sulphate" has 13 characters and misses 12 by one, while "Sulphate 21%" fits exactly. The
  // double space doesn't survive.
  expect(wrapText('Zinc  Sulphate 21%', 12)).toEqual(['Zinc', 'Sulphate 21%']);
  // Eight letters fit on no line of 5, so the word is cut, but it starts on a line of its own and
  // doesn't fill up the one with "A".
  expect(wrapText('A ABCDEFGH', 5)).toEqual(['A', 'ABCDE', 'FGH']);
  // A number stays with its label as long as one line holds both.
  const numbers = labelled({ GSTIN: '37A', 'S.L. No.': 'GNT/2020' });
  expect(wrapText(numbers, 20)).toEqual(['GSTIN 37A ·', 'S.L. No. GNT/2020']);
  // Label and number need 17 characters together. A line of 20 holds them; at 12 they have to
  // part, and the label itself stays whole.
  expect(wrapText(numbers, 12)).toEqual(['GSTIN 37A ·', 'S.L. No.', 'GNT/2020']);
  // Tamil letters are wider than those of the grid.
  expect(wrapText('தமிழ்நாடு விவசாய அங்காடி', 24)).toHaveLength(2);
});

test('a long shop name goes on in the next line over the place to sign', () => {
  const name = 'Sri Lakshmi Venkateswara Fertilizers and Pesticides';
  const { lines, markup } = signature(new Map([['name', name]]), 42);
  // Two lines of name, two empty ones to sign in, and "Authorised signatory". "For Sri Lakshmi
  // Venkateswara Fertilizers" takes 40 of the 42 characters, so "and" goes to the next line.
  expect(lines).toBe(5);
  expect(markup.html).toMatch(/Fertilizers<\/div>.*<div>and Pesticides</);
});
