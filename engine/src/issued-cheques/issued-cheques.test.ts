import { expect, test } from 'vitest';
import { sampleShop } from '../../testing/sample-shop';
import { Change } from '../change';

test('a cheque is listed as it stood on the asked day', async () => {
  const { books, database, masters } = sampleShop();
  const payee_account = masters.suppliers[0]?.account ?? '';
  const change = new Change(database);
  const issue = (cheque_number: string, issued_date: string, fields: Record<string, string> = {}) =>
    change.insert('issued_cheques', {
      bank_account: masters.bank,
      payee_account,
      amount: 12_345,
      cheque_number,
      issued_date,
      ...fields,
    });
  issue('10', '2025-09-01', { cleared_date: '2025-09-05' });
  issue('9', '2025-09-01', { cancelled_date: '2025-09-03' });
  issue('11', '2025-09-04');

  const listed = async (query: string) => {
    const { data } = await books.read(`issued-cheques?${query}`);
    return data.map(
      (cheque: { cheque_number: string; status: string }) => `${cheque.cheque_number} ${cheque.status}`,
    );
  };
  expect(await listed('')).toEqual(['9 cancelled', '10 cleared', '11 pending']);
  expect(await listed('as_of=2025-09-04')).toEqual(['9 cancelled', '10 pending', '11 pending']);
  expect(await listed('as_of=2025-09-02&status=pending')).toEqual(['9 pending', '10 pending']);
  expect(await listed(`status=pending&bank=${masters.bank}`)).toEqual(['11 pending']);
  expect(await listed(`payee=${masters.bank}`)).toEqual([]);
});
