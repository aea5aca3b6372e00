import { afterEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { closeApp, openApp } from '~/testing/open-app';
import { NO_REGISTER } from './section';

const REFUSAL = 'GSTR-1 needs an HSN code for Urea (P-1).';

afterEach(closeApp);

test('only a whole month of sales is filed, and a refusal says what to correct', async () => {
  const { screen, path } = await openApp(
    '/reports/gst-reports/gstr-1?start_date=2026-07-01&end_date=2026-07-31&sel=x',
    {
      answer: ({ path }) =>
        ({
          '/api/zarvo/reports/gst-return-register': { body: { data: NO_REGISTER } },
          '/api/zarvo/reports/gstr-1': { status: 400, body: { message: REFUSAL } },
        })[path],
    },
  );
  await userEvent.click(screen.getByRole('button', { name: 'Filing JSON' }));
  await expect.element(screen.getByText(REFUSAL).first()).toBeVisible();
  const saveFile = vi.fn(async () => undefined);
  Object.assign(window.zarvo ?? {}, { saveFile });
  await userEvent.click(screen.getByRole('button', { name: 'Filing Excel' }));
  await expect.poll(() => saveFile.mock.calls.length).toBe(1);
  await expect.element(screen.getByText(REFUSAL)).not.toBeInTheDocument();

  await userEvent.selectOptions(screen.getByLabelText('View'), 'HSN');
  await expect.poll(path).toMatch(/view=hsn$/);
  screen.getByRole('combobox', { name: 'From' }).element().focus();
  await userEvent.keyboard('15072026{Enter}');
  await expect.poll(path).toContain('start_date=2026-07-15&end_date=2026-08-14');
  await expect.element(screen.getByRole('button', { name: 'Filing JSON' })).not.toBeInTheDocument();
});
