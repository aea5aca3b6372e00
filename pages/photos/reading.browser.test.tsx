/*
 * Checks the numbers behind the bar and clock directly, then renders `ReadBox` and `ReadingBanner`
 * in a real browser. `started` makes a read that began in the past, so no test has to wait. The
 * clock is real and runs on, so the patterns leave its last digits open.
 */
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import '~/app/page.css';
import { formatElapsed } from './elapsed';
import { ReadBox, readPercent } from './read-box';
import { ReadingBanner } from './reading-banner';

/**
 * Spread first in each render, so the props after it win.
 */
const idle = { reading: null, signedOut: false, blocked: '', photos: '', again: false, onRead: () => {} };
const started = (secondsAgo: number) => ({ key: 'k', photos: '', since: Date.now() - secondsAgo * 1_000 });

// The bar follows 1 - exp(-seconds / 40): 40 seconds give 0.632, so 63. At 200 it would be 99, but
// it is held at 95. The clock has no hours, so 3,600 seconds are 60:00.
test.each([
  [0, 0, '0:00'],
  [40, 63, '0:40'],
  [80, 86, '1:20'],
  [200, 95, '3:20'],
  [3_600, 95, '60:00'],
])('after %i seconds the bar is at %i percent and the clock at %s', (seconds, percent, clock) => {
  expect([readPercent(seconds), formatElapsed(seconds)]).toEqual([percent, clock]);
});

test('a read says how long it has been going, and once it takes longer than usual', async () => {
  const screen = await render(<ReadBox {...idle} reading={started(60)} />);
  const box = screen.getByRole('status');
  await expect.element(box).toHaveTextContent(/Reading the bill….*1:0\d.*Usually under a minute/);
  // 81 is just past the 80 seconds after which the hint changes.
  await screen.rerender(<ReadBox {...idle} reading={started(81)} signedOut />);
  await expect.element(box).toHaveTextContent(/Sign in above to finish.*1:2\d.*Taking longer than usual/);
  // `finding` wins over a read that is still set. The anchors prove that the clock and the hint
  // are gone.
  await screen.rerender(<ReadBox {...idle} reading={started(81)} finding />);
  await expect.element(box).toHaveTextContent(/^Making the lines from your items…$/);
});

test('why nothing can be read is told once there are photos', async () => {
  // Without photos the button is off, but the reason is held back until there is something to
  // read.
  const screen = await render(<ReadBox {...idle} blocked="No." />);
  await expect.element(screen.getByRole('button', { name: 'Read the bill' })).toBeDisabled();
  await expect.element(screen.getByText('No.')).not.toBeInTheDocument();
  await screen.rerender(<ReadBox {...idle} blocked="No." photos="1 photo, 300 KB" again />);
  await expect.element(screen.getByText('No.')).toBeVisible();
  await expect.element(screen.getByRole('button', { name: 'Read the bill again' })).toBeDisabled();
});

test('the banner stands in for the box while that is out of sight', async () => {
  const reading = started(5);
  // The tall gap lets the page scroll far enough for the box to leave the view. Both parts get the
  // same read, as on a page that shows them together.
  const screen = await render(
    <>
      <ReadBox {...idle} reading={reading} />
      <div style={{ height: 3_000 }} />
      <div data-testid="banner">
        <ReadingBanner reading={reading} />
      </div>
    </>,
  );
  const banner = screen.getByTestId('banner');
  // The banner is empty only after the observer has reported the box, so this waits for it.
  await expect.element(banner).toBeEmptyDOMElement();
  window.scrollTo(0, 3_000);
  await expect.element(banner).toHaveTextContent(/^Reading the bill…0:\d\d$/);
  window.scrollTo(0, 0);
  await expect.element(banner).toBeEmptyDOMElement();
});
