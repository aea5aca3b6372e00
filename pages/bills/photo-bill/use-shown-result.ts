import { useEffect } from 'react';
import { EDITABLE_SELECTOR } from '~/kit/keyboard/page-elements';
import { headerHeight } from '~/kit/screen/list-height';
import { usePageVisible } from '~/runtime/page-visible';
import type { PhotoBillState } from '~/runtime/photo-bill/photo-bill';
import { updatePhotoBill } from '~/runtime/photo-bill/photo-bill-store';

export const READ_FAILURE_ID = 'read-failure';
export const READ_LINES_ID = 'read-lines';

/** The part of the window's height, from the top, in which something counts as seen. */
const LOOKED_AT = 0.6;

/** Brings the user to what came of a read. That takes a minute: he may still wait, or come back later. */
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
