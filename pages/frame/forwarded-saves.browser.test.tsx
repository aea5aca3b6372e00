import { sampleSavedInvoice } from '@zarvo/bill-model/sample-bill';
import { getInvoice } from '@zarvo/native-contract/books/bills/bills';
import type { ForwardedSave } from '@zarvo/native-contract/bridge';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { answered } from '~/testing/answered';
import { openApp } from '~/testing/open-app';

const SAVE: ForwardedSave = {
  storeId: 's1',
  ledgerId: 'y1',
  kind: 'invoice',
  ids: ['abcdefghijklmno'],
  actor: { name: 'Ravi', email: '', device: 'Office' },
};
/**
 * The names and amounts set here are what the announcement is built from: A12, Rama Traders and
 * 1180 as ₹1,180.00.
 */
const { party_details } = sampleSavedInvoice();
const BILL = sampleSavedInvoice({
  id: 'abcdefghijklmno',
  invoice_type: 'SIN',
  invoice_number: 'A12',
  party_details: { ...party_details, name: 'Rama Traders' },
  net_amount: 1180,
});

test('the main device says what another one has saved, shows it and opens it', async () => {
  const { router, asked, onForwardedSave } = await openApp('/', {
    answers: [answered(getInvoice, BILL)],
  });
  await expect.poll(() => onForwardedSave.mock.calls.length).toBe(1);
  const tell = onForwardedSave.mock.calls[0]?.[0];
  const companyReads = () => asked.filter(({ path }) => path.endsWith('/company_info/records')).length;
  await expect.poll(companyReads).toBeGreaterThan(0);
  // Counted after the first read has come, so that a higher count later can only stem from a read
  // after this point.
  const before = companyReads();
  tell?.({ ...SAVE, ledgerId: 'another year', actor: { name: 'Sita', email: '', device: '' } });
  tell?.(SAVE);
  await expect
    .element(page.getByText('Ravi on Office saved sale bill A12 · Rama Traders · ₹1,180.00'))
    .toBeVisible();
  await expect.poll(companyReads).toBeGreaterThan(before);
  // Looked for only after Ravi's message is visible. Sita's save was told first, so its message
  // would have had its chance by then.
  expect(page.getByText(/^Sita/).elements()).toEqual([]);
  await userEvent.click(page.getByRole('button', { name: 'Open', exact: true }));
  await expect.poll(() => router.state.location.pathname).toBe('/transactions/invoices/abcdefghijklmno');
});
