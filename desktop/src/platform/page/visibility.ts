/** A tab that isn't shown is hidden to its page too, though its frame only lies invisible in a visible window. */
export function tabVisibility(): (shown: boolean) => void {
  const native = Object.getOwnPropertyDescriptor(Document.prototype, 'visibilityState')?.get;
  let shown = true;
  const state = (): DocumentVisibilityState => (shown ? native?.call(document) : 'hidden');
  Object.defineProperties(document, {
    visibilityState: { get: state },
    hidden: { get: () => state() === 'hidden' },
  });
  return on => {
    if (on === shown) return;
    shown = on;
    document.dispatchEvent(new Event('visibilitychange', { bubbles: true }));
  };
}
