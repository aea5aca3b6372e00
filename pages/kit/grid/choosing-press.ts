import type { MouseEventHandler } from 'react';
import { useTouchMode } from '~/runtime/appearance/input-mode';

type Press = Partial<Record<'onClick' | 'onDoubleClick', MouseEventHandler>>;

/**
 * How a line is chosen for good: by two clicks of a mouse, since one only moves to it, and by one tap. A finger that
 * moves the list taps nothing.
 */
export function useChoosingPress(): (choose: () => void) => Press {
  const touch = useTouchMode();
  return choose => (touch ? { onClick: choose } : { onDoubleClick: choose });
}
