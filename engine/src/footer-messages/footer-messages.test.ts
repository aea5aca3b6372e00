import type { FooterMessage } from '@zarvo/native-contract/books/footer-messages/footer-messages';
import { rows, values } from '@zarvo/service/database';
import { expect, test } from 'vitest';
import { sampleShop } from '../../testing/sample-shop';

test('series print exactly the lines they were given, and leave those of others alone', async () => {
  const { books, database, page } = sampleShop();
  const bill = await page.plainBill('SIN', '2025-09-12', 1);
  const own = bill.draft.document_series;
  const [other = ''] = values<string>(database, 'SELECT id FROM document_series WHERE id <> ?', own);
  const save = (series: string[], ...messages: string[]) =>
    books.write('PUT', 'footer-messages', { series, messages });
  const linesOf = async (series?: string) =>
    ((await books.read('footer-messages')).data as FooterMessage[])
      .filter(line => (series ? line.series.includes(series) : !line.series.length))
      .map(({ message }) => message);

  await save([], 'Kept');
  await save([own, other], 'No returns', '', 'E. & O. E.');
  await save([own], 'Interest at 24%', '', 'No returns');
  expect([await linesOf(own), await linesOf(other), await linesOf()]).toEqual([
    ['Interest at 24%', '', 'No returns'],
    ['No returns', '', 'E. & O. E.'],
    ['Kept'],
  ]);
  const printed: string = await books.read(`invoice/print-view/${await page.save(bill)}`);
  expect(printed).toContain('<div>Interest at 24%</div><div>\u00a0</div><div>No returns</div>');
  expect(printed).not.toContain('E. &');

  await save([own, other]);
  await save([]);
  expect((await books.read('footer-messages')).data).toEqual([]);
  await expect(save(['gone'], 'Lost')).rejects.toThrow();
  expect((await books.read('footer-messages')).data).toEqual([]);
});

test('another series of a book prints what its first one does', async () => {
  const { books, database } = sampleShop();
  const [first] = rows<{ id: string; book: string }>(
    database,
    "SELECT id, transaction_type AS book FROM document_series WHERE transaction_type <> '' ORDER BY rowid",
  );
  await books.write('PUT', 'footer-messages', {
    series: [first?.id],
    messages: ['No returns', 'E. & O. E.'],
  });
  const added = { book: first?.book, series: 'NIGHT-', current_number: 1, multi_key: '' };
  const { data: second } = await books.write('POST', 'document-series', added);
  const both = expect.arrayContaining([first?.id, second]);
  expect((await books.read('footer-messages')).data).toMatchObject([
    { message: 'No returns', series: both },
    { message: 'E. & O. E.', series: both },
  ]);
});
