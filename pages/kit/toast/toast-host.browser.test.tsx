/*
 * These tests run the toast hosts in a real browser, since they measure boxes on the screen and
 * follow the focus, with the app's own stylesheet loaded. Each test mounts the hosts it needs,
 * tells something through the shared `toast` object and then looks at the page. The toast managers
 * are module-wide, so a toast goes to a host by its name and not by the render that mounted it.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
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
  // This is a function because the toast moves: it is measured once alone and again after the
  // warning has come.
  const bottom = () => saved.element().closest('[data-toast]')?.getBoundingClientRect().bottom;
  const alone = bottom() ?? 0;
  // Nine repeats make the warning wrap over several lines, so a fixed offset for one line wouldn't
  // be enough. The duration of 0 keeps it there while it is measured.
  toast.warning('Office became the main device. '.repeat(9), { durationMs: 0 });
  const warning = page.getByText('Office became the main device.').first();
  await expect.element(warning).toBeVisible();
  const top = () => warning.element().closest('[data-toast]')?.getBoundingClientRect().top;
  expect(bottom()).toBeLessThan(top() ?? 0);
  // The toast of the save has moved up from where it stood alone, instead of being covered.
  expect(bottom()).toBeLessThan(alone);
  expect(innerHeight - alone).toBeGreaterThan(100);
});

test('by key or click a toast does what it offers and goes, and the next key is the field’s', async () => {
  const screen = await render(
    <>
      <input aria-label="Units" />
      <ToastHost name="page" />
    </>,
  );
  // This listener stands for the shortcuts of a screen: it hears the keys that bubble up to the
  // window.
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
  // F6 takes the focus into the toasts, and two Tabs bring it to the action, which Enter runs.
  await userEvent.keyboard('{F6}{Tab}{Tab}{Enter}');
  expect(run).toHaveBeenCalledTimes(1);
  await shown().toBe(0);
  await userEvent.keyboard('1');

  show();
  await shown().toBe(1);
  await userEvent.keyboard('{F6}{Tab}');
  // F6 and Tab did reach the window, so their calls are dropped before Escape is judged alone.
  keys.mockClear();
  await userEvent.keyboard('{Escape}');
  await shown().toBe(0);
  expect(keys).not.toHaveBeenCalled();
  await userEvent.keyboard('2');

  show();
  await userEvent.click(screen.getByText('Print here'));
  expect(run).toHaveBeenCalledTimes(2);
  await userEvent.keyboard('3');
  // The digits 1, 2 and 3 were typed after Enter, Escape and a click, without a click into the
  // field between. All three stand here only if the field had the focus each time.
  await expect.element(units).toHaveValue('123');
});

test('the number of a document is not torn at the end of a line', async () => {
  await render(<ToastHost name="page" />);
  // The names grow longer to push the number along the line and over its end. The shared id lets
  // each toast take the place of the one before.
  for (const name of ['Ravi', 'Ravi Kumar', 'Lakshmi Narayana', 'Lakshmi Narayana Rao']) {
    toast.info(`${name} on Office PC saved sale bill F-5095 · Nallamothu Suresh, Guntur`, { id: 'saved' });
    const number = page.getByText('F-5095', { exact: true });
    await expect.element(page.getByText(`${name} on Office PC`)).toBeVisible();
    // An inline element that is broken over two lines has two rectangles, so one means that the
    // number is whole.
    expect(number.element().getClientRects()).toHaveLength(1);
  }
});
