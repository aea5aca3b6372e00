/*
 * Drives a small form in a real browser to check where keyboard focus lies while a dialog opens
 * and closes. F4 in the Name input opens the dialog, Escape closes it, and each test then looks at
 * which element got the keys or holds the focus.
 */
import { useState } from 'react';
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '../theme/tokens.css';
import { Dialog, DialogContent, DialogTitle } from './dialog';

function Form({ openerGoes = false }) {
  const [open, setOpen] = useState(false);
  const openOnF4 = (event: React.KeyboardEvent) => event.key === 'F4' && setOpen(true);
  return (
    <main id="main-content" tabIndex={-1}>
      {!(openerGoes && open) && <input aria-label="Name" onKeyDown={openOnF4} />}
      <Dialog open={open} onOpenChange={setOpen}>
        <DialogContent>
          <DialogTitle>More</DialogTitle>
          <input aria-label="Place" />
        </DialogContent>
      </Dialog>
    </main>
  );
}

test('no key is lost while a dialog opens or closes', async () => {
  const screen = await render(<Form />);
  const place: string[] = [];
  // The listener sits on the document because the dialog is drawn through a portal, outside the
  // form's own elements; input events bubble up to it from both places.
  screen.container.ownerDocument.addEventListener('input', ({ target }) => {
    if (target instanceof HTMLInputElement) place.push(`${target.ariaLabel} ${target.value}`);
  });
  await userEvent.keyboard('{Tab}a{F4}bc{Escape}d');
  expect(place).toEqual(['Name a', 'Place b', 'Place bc', 'Name ad']);
  await expect.element(screen.getByRole('dialog')).not.toBeInTheDocument();
  await expect.element(screen.getByLabelText('Name')).toHaveFocus();
});

test('a key that comes before the next frame goes to the dialog', async () => {
  const screen = await render(<Form />);
  const name = screen.getByLabelText('Name').element() as HTMLElement;
  name.focus();
  // A posted message comes back as a task of its own, without waiting for an animation frame, so
  // the focus must have moved by then.
  const { port1, port2 } = new MessageChannel();
  const nextTask = new Promise(resolve => {
    port1.onmessage = resolve;
  });
  name.dispatchEvent(new KeyboardEvent('keydown', { key: 'F4', bubbles: true }));
  port2.postMessage(null);
  await nextTask;
  expect(document.activeElement?.ariaLabel).toBe('Place');
});

// The input is unmounted while the dialog is open, and the one that returns after Escape is a new
// element.
test('when the opener has gone, the focus goes to the screen', async () => {
  const screen = await render(<Form openerGoes />);
  await userEvent.keyboard('{Tab}{F4}{Escape}');
  await expect.element(screen.getByRole('main')).toHaveFocus();
});
