import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { userEvent } from 'vitest/browser';
import './tokens.css';

test('an element draws in the colours of its own theme', async () => {
  const screen = await render(<button type="button" data-theme="light" style={{ color: 'var(--value)' }}>x</button>);
  await userEvent.keyboard('{Tab}');
  expect(getComputedStyle(screen.getByRole('button').element()).color).toBe('rgb(20, 64, 110)');
});
