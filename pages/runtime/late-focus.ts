/**
 * Moves the focus after a menu or sheet has closed. Closing gives the focus back to what opened it, one
 * frame later; a callback that ran at once would lose it again.
 */
export function lateFocus(focus: () => void): void {
  requestAnimationFrame(() => requestAnimationFrame(focus));
}
