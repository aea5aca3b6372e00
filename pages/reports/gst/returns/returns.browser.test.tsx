import { getGstReturnRegister } from '@zarvo/native-contract/books/reports/gst/gst-return-register';
import {
  downloadGstr1,
  downloadGstr1Workbook,
  getFilingRemarks,
} from '@zarvo/native-contract/books/reports/gst/gstr-1';
import type { HostBridge } from '@zarvo/native-contract/bridge';
import { Refusal } from '@zarvo/service/refusal';
import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { answered } from '~/testing/answered';
import { openApp } from '~/testing/open-app';
import { NO_REGISTER } from './section';

/**
 * One text for the refused answer and for what the page has to show, so the message must come
 * through word for word.
 */
const REFUSAL = 'GSTR-1 needs an HSN code for Urea (P-1).';

test('only a whole month of sales is filed, and a refusal says what to correct', async () => {
  // The range is exactly July, without which the filing buttons would not be there. The `sel=x` is
  // a mark that the change of view further down has to clear.
  const { screen, path } = await openApp(
    '/reports/gst-reports/gstr-1?start_date=2026-07-01&end_date=2026-07-31&sel=x',
    {
      answers: [
        answered(getGstReturnRegister, { data: NO_REGISTER }),
        answered(downloadGstr1, new Refusal(400, REFUSAL)),
        answered(downloadGstr1Workbook, undefined),
        answered(getFilingRemarks, { data: [] }),
      ],
    },
  );
  await userEvent.click(screen.getByRole('button', { name: 'Filing JSON' }));
  await expect.element(screen.getByText(REFUSAL).first()).toBeVisible();
  const saveFile = vi.fn(async () => undefined);
  Object.assign(window.zarvo ?? {}, { saveFile });
  await userEvent.click(screen.getByRole('button', { name: 'Filing Excel' }));
  await expect.poll(() => saveFile.mock.calls.length).toBe(1);
  // The workbook was saved, so the refusal of the JSON must be gone: each run closes the toast of
  // the one before.
  await expect.element(screen.getByText(REFUSAL)).not.toBeInTheDocument();

  await userEvent.selectOptions(screen.getByLabelText('View'), 'HSN');
  // The pattern is tied to the end of the path, so it also fails if `sel=x` is still there after
  // the view.
  await expect.poll(path).toMatch(/view=hsn$/);
  screen.getByRole('combobox', { name: 'From' }).element().focus();
  // Typed as day, month and year. A start on 15 July moves the end to 14 August, one month on less
  // a day, which is no whole calendar month, so the filing buttons go.
  await userEvent.keyboard('15072026{Enter}');
  await expect.poll(path).toContain('start_date=2026-07-15&end_date=2026-08-14');
  await expect.element(screen.getByRole('button', { name: 'Filing JSON' })).not.toBeInTheDocument();
});

test('a file of the portal waits for the month that was just typed', async () => {
  // Holds, by month, the function that lets a waiting answer go, so the test decides when
  // September arrives.
  const held = new Map<string, () => void>();
  // The month stands in the id, the number and the dates, so a saved line shows which answer it
  // came from: '09' gives bill "09/1" of 2026-09-10.
  const billOf = (month: string) => ({
    ...{ invoice_id: month, gstin: '37ABCDE1234F1Z5', party: 'Ravi', invoice_number: `${month}/1` },
    ...{ date: `2026-${month}-10`, posting_date: `2026-${month}-10`, place_of_supply_name: '37' },
    ...{ rate: 18, taxable: 100, invoice_value: 118 },
  });
  const { screen } = await openApp('/reports/gst-reports/gstr-1?start_date=2026-10-01&end_date=2026-10-31', {
    answers: [
      answered(getGstReturnRegister, async ({ query }) => {
        // Cuts the month out of the start date: '2026-10-01' gives '10'.
        const month = query.start_date.slice(5, 7);
        // October answers at once to fill the table; any other month waits until the test releases
        // it.
        if (month !== '10') await new Promise<void>(resolve => held.set(month, resolve));
        return { data: { ...NO_REGISTER, b2b_export: [billOf(month)] } };
      }),
    ],
  });
  const saveFile = vi.fn<HostBridge['saveFile']>(async () => undefined);
  Object.assign(window.zarvo ?? {}, { saveFile });
  await expect.element(screen.getByText('10/1')).toBeVisible();
  screen.getByRole('combobox', { name: 'From' }).element().focus();
  await userEvent.keyboard('01092026');
  // Clicked without Enter and before September has come, while the lines of October are the last
  // that were answered.
  await userEvent.click(screen.getByRole('button', { name: 'Portal CSV' }));
  await expect.poll(() => held.has('09')).toBe(true);
  // A save at this moment could only have written October's lines. The check comes after September
  // was asked for, so it is not passed merely because nothing had happened yet.
  expect(saveFile).not.toHaveBeenCalled();
  held.get('09')?.();
  await expect.poll(() => saveFile.mock.calls.length).toBe(1);
  const [file] = saveFile.mock.calls[0] ?? [];
  // The name and the content are checked apart, since the name takes its dates from the period and
  // the lines come from the answer. Both must be September's.
  expect(file?.name).toBe('gstr1-b2b-2026-09-01-2026-09-30.csv');
  // The host gets the file's content as base64, so it is decoded before the search.
  expect(atob(String(file?.data))).toContain('"09/1","2026-09-10"');
});

test('what to know of a month that was saved stands beside it, with its bills', async () => {
  const bill = {
    ...{ invoice_id: 'b1', number: 'PEST/2026-27/1000', date: '2026-07-10', party: 'Ravi Agros' },
    ...{ gstin: '37AAAPL1111A1ZP', value: 118_000, taxable: 100_000, tax: 18_000 },
  };
  const { screen, path } = await openApp(
    '/reports/gst-reports/gstr-1?start_date=2026-07-01&end_date=2026-07-31',
    {
      answers: [
        answered(getGstReturnRegister, { data: NO_REGISTER }),
        answered(downloadGstr1, undefined),
        answered(getFilingRemarks, { data: [{ text: 'Not in the file.', documents: [bill] }] }),
      ],
    },
  );
  const saveFile = vi.fn(async () => undefined);
  const printDocument = vi.fn<HostBridge['printDocument']>(async () => undefined);
  Object.assign(window.zarvo ?? {}, { saveFile, printDocument });
  await userEvent.click(screen.getByRole('button', { name: 'Filing JSON' }));
  // The dialog is found by its title, and all that follows is looked up inside it, as the table of
  // the return lies behind.
  const dialog = screen.getByRole('dialog', { name: 'Before you file this month' });
  await expect.element(dialog.getByText('Not in the file.')).toBeVisible();
  // The remarks are set only after the download, so once they are visible the file must have been
  // saved, and just once.
  expect(saveFile).toHaveBeenCalledOnce();
  await expect.element(dialog.getByRole('cell', { name: '18,000.00', exact: true })).toBeVisible();
  // The paper is the dialog's alone, not that of the table under it; only on reports the host prints.
  history.replaceState(null, '', '/reports/gstr-1');
  await dialog.getByRole('button', { name: 'Print' }).click();
  await expect.poll(() => printDocument.mock.calls.length).toBe(1);
  const printed = new DOMParser().parseFromString(printDocument.mock.calls[0]?.[0].html ?? '', 'text/html');
  // Each paper in the printed page carries this attribute, so the list has one text for each
  // paper.
  const papers = [...printed.querySelectorAll('[data-print-orientation]')].map(paper => paper.textContent);
  // A list of exactly one entry proves that the return's own table was not printed along. The
  // pattern also asks for the order: month, then remark, then bill.
  expect(papers).toEqual([expect.stringMatching(/July 2026.*Not in the file\..*PEST\/2026-27\/1000/s)]);
  await dialog.getByRole('button', { name: bill.number }).click();
  await expect.poll(path).toBe('/transactions/invoices/b1');
});
