/*
 * Drives the company analysis in a browser with prepared answers: the list of companies fails,
 * comes after Retry, and a company is then picked with keys.
 */
import { getCompanyAnalysis } from '@zarvo/native-contract/books/reports/analytics/company-analysis';
import { getExtraOptions } from '@zarvo/native-contract/books/reports/analytics/extra-options';
import { Refusal } from '@zarvo/service/refusal';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { answered } from '~/testing/answered';
import { openApp } from '~/testing/open-app';

test('companies that can’t be read are told; once they are there, keys alone lead to one and on', async () => {
  // The answer below is a function that reads this flag when it is asked, so clearing it before
  // the click lets the retry succeed.
  let broken = true;
  const { router } = await openApp('/reports/analytical-reports/company-analysis', {
    answers: [
      answered(getExtraOptions, () =>
        broken ? new Refusal(500, 'The books are busy.') : { data: { manufacturers: ['Agro', 'Iffco'] } },
      ),
      answered(getCompanyAnalysis, { data: { rows: [], notices: [] } }),
    ],
  });
  await expect.element(page.getByText('The books are busy.')).toBeVisible();
  broken = false;
  await userEvent.click(page.getByRole('button', { name: 'Retry' }));
  await expect.element(page.getByText('The books are busy.')).not.toBeInTheDocument();
  const company = page.getByLabelText('Company', { exact: true });
  company.element().focus();
  await userEvent.keyboard('{Enter}');
  // Waits for the list to be open, or the arrow keys could come too early.
  await expect.element(page.getByRole('listbox').getByRole('option', { name: 'Iffco' })).toBeVisible();
  await userEvent.keyboard('{ArrowDown}{ArrowDown}{Enter}');
  // Polled, because the search changes some time after the key press.
  await expect.poll(() => router.state.location.search).toMatchObject({ mfr: 'Iffco' });
  await expect.element(page.getByLabelText('Tax')).toHaveFocus();
});
