import { isTouchMode } from '~/runtime/appearance/input-mode';
import { focusedElement } from './focus-context';
import { nextFrameDrawn } from './next-frame';

/** An on-screen keyboard takes half of the window away: the field it writes into comes back into sight. */
export function keepFocusInSight(): () => void {
  const show = async () => {
    if (!isTouchMode()) return;
    // Lists and grids take their new height first.
    await nextFrameDrawn();
    focusedElement()?.scrollIntoView({ block: 'nearest', inline: 'nearest' });
  };
  const listener = () => void show();
  window.addEventListener('resize', listener);
  return () => window.removeEventListener('resize', listener);
}
