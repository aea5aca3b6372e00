import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { openApp } from '~/testing/open-app';

test('companies that can’t be read are told; once they are there, keys alone lead to one and on', async () => {
  let broken = true;
  const { router } = await openApp('/reports/analytical-reports/company-analysis', {
    answer: ({ path }) => {
      if (!path.endsWith('/extra-options')) return undefined;
      if (broken) return { status: 500, body: { message: 'The books are busy.' } };
      return { body: { data: { manufacturers: ['Agro', 'Iffco'] } } };
    },
  });
  await expect.element(page.getByText('The books are busy.')).toBeVisible();
  broken = false;
  await userEvent.click(page.getByRole('button', { name: 'Retry' }));
  await expect.element(page.getByText('The books are busy.')).not.toBeInTheDocument();
  const company = page.getByLabelText('Company', { exact: true });
  company.element().focus();
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByRole('listbox').getByRole('option', { name: 'Iffco' })).toBeVisible();
  await userEvent.keyboard('{ArrowDown}{ArrowDown}{Enter}');
  await expect.poll(() => router.state.location.search).toMatchObject({ mfr: 'Iffco' });
  await expect.element(page.getByLabelText('Tax')).toHaveFocus();
});
