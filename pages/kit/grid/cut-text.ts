import type { PointerEvent } from 'react';

/** The pointer over a cell that is too narrow for its text shows the whole of it. */
export function showCutText({ target }: PointerEvent): void {
  const cell = target instanceof Element && target.closest<HTMLElement>('[role=gridcell]');
  if (!cell) return;
  // The title is set anew each time, since rows that scroll in take over the cells of others.
  if (cell.scrollWidth > cell.clientWidth) cell.title = cell.textContent;
  else cell.removeAttribute('title');
}
