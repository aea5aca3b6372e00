import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '~/app/page.css';
import { toast } from './toast';
import { ToastHost } from './toast-host';

test('what is told of saves stands above everything else that is told, and covers none of it', async () => {
  await render(
    <>
      <ToastHost name="page" />
      <ToastHost name="saving" />
    </>,
  );
  toast.success('Sale bill F-17 saved', { host: 'saving' });
  const saved = page.getByText('Sale bill F-17 saved');
  await expect.element(saved).toBeVisible();
  const bottom = () => saved.element().closest('[data-toast]')?.getBoundingClientRect().bottom;
  const alone = bottom() ?? 0;
  toast.warning('Office became the main device. '.repeat(9), { durationMs: 0 });
  const warning = page.getByText('Office became the main device.').first();
  await expect.element(warning).toBeVisible();
  const top = () => warning.element().closest('[data-toast]')?.getBoundingClientRect().top;
  expect(bottom()).toBeLessThan(top() ?? 0);
  expect(bottom()).toBeLessThan(alone);
  expect(innerHeight - alone).toBeGreaterThan(100);
});
