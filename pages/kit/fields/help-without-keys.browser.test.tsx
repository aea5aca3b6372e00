/*
 * Checks in a browser that a help opened in touch mode loses its sentences and bracketed remarks
 * about keys, while short forms such as "Mfg." don't cut a sentence in two.
 */
import { expect, onTestFinished, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { Kbd } from '../keyboard/key-hint';
import { ContextHelp } from './context-help';

test('a help names no keys to whoever taps, and what is left of it are whole sentences', async () => {
  document.documentElement.dataset.input = 'touch';
  onTestFinished(() => {
    delete document.documentElement.dataset.input;
  });
  const screen = await render(
    <ContextHelp>
      <p>
        Batch, Mfg. and Exp. follow the item. <Kbd>F4</Kbd> shows <a href="/more">more</a>, Mfg. and Exp. too.
        Prices are in <a href="/items">Items</a> (3 A).
      </p>
      <p>
        <Kbd>Enter</Kbd> goes on.
      </p>
    </ContextHelp>,
  );
  await screen.getByRole('button', { name: 'Help' }).click();
  const help = screen.getByRole('dialog');
  await expect
    .element(help)
    .toHaveTextContent(/^Batch, Mfg\. and Exp\. follow the item\. Prices are in Items\.$/);
  // Of the two links, the one to "more" goes with its F4 sentence; only "Items" is left.
  expect(help.getByRole('link').all()).toHaveLength(1);
});
