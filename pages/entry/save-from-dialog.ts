import type { KeyboardEvent } from 'react';
import { flushSync } from 'react-dom';
import { savesDialog } from '~/kit/keyboard/dialog-save';
import { mainContent } from '~/kit/keyboard/page-elements';

/** The key handler of a dialog in which a part of an entry is typed: the save key closes it and saves the entry. */
export function saveFromDialog(close: () => void) {
  return (event: KeyboardEvent<HTMLElement>): void => {
    if (!savesDialog(event)) return;
    event.preventDefault();
    flushSync(close);
    // The dialog first gives the focus back to the entry.
    queueMicrotask(() => mainContent()?.querySelector('form')?.requestSubmit());
  };
}
