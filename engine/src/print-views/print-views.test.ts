import { expect, test } from 'vitest';
import { sampleShop } from '../../testing/sample-shop';
import { amountInWords } from './amount-words';
import { wrapText } from './text-grid';

const VIEW = 'invoice/print-view';

test('bills print on the paper asked for, one after the other, with every text escaped', async () => {
  const { books, page } = sampleShop();
  const bill = await page.plainBill('SIN', '2025-09-12', 2);
  const party = { ...bill.draft.party, name: '<img src=x> & Sons' };
  const id = await page.save({ ...bill, draft: { ...bill.draft, party } });
  const [line] = bill.lines;
  const lines = Array.from({ length: 40 }, () => ({ ...line, id: '1' })) as typeof bill.lines;
  const long = await page.save({ ...bill, lines });

  const read = async (path: string) => {
    const text: string = await books.read(`${VIEW}/${path}`);
    const [, paper, orientation] = /data-paper="(\w+)" data-orientation="(\w+)"/.exec(text) ?? [];
    return { text, sheet: `${paper} ${orientation}`, sheets: text.split('<section>').length - 1 };
  };
  const both = await read(`${id}/${long}?number_of_copies=2&page_size=half`);
  expect(both).toMatchObject({ sheet: 'A4 portrait', sheets: 3 });
  expect(both.text.match(/Original|Duplicate|Triplicate/g)).toEqual([
    'Original',
    'Duplicate',
    'Original',
    'Duplicate',
  ]);
  expect(both.text).toContain('&#60;img src=x&#62; &#38; Sons');
  expect(both.text).not.toContain('<img');
  expect(await read(`${long}?page_size=full`)).toMatchObject({ sheet: 'A4 portrait', sheets: 1 });
  expect(await read(`${long}?page_size=half&paper=a5`)).toMatchObject({ sheet: 'A5 landscape', sheets: 2 });
  await expect(read(`${id}/gone`)).rejects.toThrow('no longer there');
  await expect(read(`ewb/${id}`)).rejects.toThrow('no e-way bill');
});

test.each(['bill', 'bill-half', 'note', 'receipt', 'journal'])(
  'shows a made-up %s while the books have none',
  async sample => {
    const { books } = sampleShop();
    const text = await books.read(`print-settings/preview/${sample}?font=wide`);
    expect(text).toContain('Sri Rama Traders');
    expect(text).toContain('Zarvo Print Wide');
  },
);

test.each([
  [0.5, 'Rupees Zero and Fifty Paise Only'],
  [110, 'Rupees One Hundred Ten Only'],
  [12_05_019.2, 'Rupees Twelve Lakh Five Thousand Nineteen and Twenty Paise Only'],
  [1_00_00_000, 'Rupees One Crore Only'],
])('says %d in words', (amount, words) => {
  expect(amountInWords(amount)).toBe(words);
});

test('a word breaks only where it fits on no line', () => {
  expect(wrapText('Zinc  Sulphate 21%', 12)).toEqual(['Zinc', 'Sulphate 21%']);
  expect(wrapText('A ABCDEFGH', 5)).toEqual(['A', 'ABCDE', 'FGH']);
});
