import { useEffect } from 'react';
import { EDITABLE_SELECTOR } from '~/kit/keyboard/page-elements';
import { usePageVisible } from '~/runtime/page-visible';
import type { PhotoBillState } from '~/runtime/photo-bill/photo-bill';
import { updatePhotoBill } from '~/runtime/photo-bill/photo-bill-store';

export const READ_FAILURE_ID = 'read-failure';
export const READ_LINES_ID = 'read-lines';

/** So much of the window's height counts as where the user looks. */
const LOOKED_AT = 0.6;

/** A read takes a minute: whoever is back, or still waits, is brought to what came of it. */
export function useShownResult(bill: PhotoBillState): void {
  const isVisible = usePageVisible();
  useEffect(() => {
    const { unseen, failed, read } = bill;
    const target = document.getElementById(failed ? READ_FAILURE_ID : READ_LINES_ID);
    if (!unseen || !isVisible || !target || !(failed || read)) return;

    const { top } = target.getBoundingClientRect();
    if (top < headerHeight() || top > LOOKED_AT * innerHeight) {
      target.scrollIntoView({ behavior: 'smooth', block: 'start' });
    }
    requestAnimationFrame(() => {
      if (!document.activeElement?.matches(EDITABLE_SELECTOR)) target.focus({ preventScroll: true });
    });
    updatePhotoBill(now => ({ ...now, unseen: false }));
  }, [bill, isVisible]);
}

function headerHeight(): number {
  return Number.parseFloat(document.documentElement.style.getPropertyValue('--app-header-h')) || 0;
}
