import { expect, onTestFinished, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { toast } from './toast';
import { ToastHost } from './toast-host';

test('by key or click a toast does what it offers and goes, and the next key is the field’s', async () => {
  const screen = await render(
    <>
      <input aria-label="Units" />
      <ToastHost name="page" />
    </>,
  );
  const keys = vi.fn();
  window.addEventListener('keydown', keys);
  onTestFinished(() => window.removeEventListener('keydown', keys));
  const units = screen.getByLabelText('Units');
  const run = vi.fn();
  const show = () => toast.error('Not printed.', { durationMs: 0, action: { label: 'Print here', run } });
  const shown = () => expect.poll(() => document.querySelectorAll('[data-toast]').length);

  await userEvent.click(units);
  show();
  await shown().toBe(1);
  await userEvent.keyboard('{F6}{Tab}{Tab}{Enter}');
  expect(run).toHaveBeenCalledTimes(1);
  await shown().toBe(0);
  await userEvent.keyboard('1');

  show();
  await shown().toBe(1);
  await userEvent.keyboard('{F6}{Tab}');
  keys.mockClear();
  await userEvent.keyboard('{Escape}');
  await shown().toBe(0);
  expect(keys).not.toHaveBeenCalled();
  await userEvent.keyboard('2');

  show();
  await userEvent.click(screen.getByText('Print here'));
  expect(run).toHaveBeenCalledTimes(2);
  await userEvent.keyboard('3');
  await expect.element(units).toHaveValue('123');
});
