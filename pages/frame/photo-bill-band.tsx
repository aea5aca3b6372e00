import { useRouterState } from '@tanstack/react-router';
import { useEffect, useState } from 'react';
import { LaterPart, useLaterPart } from '~/runtime/later-part';
import { usePageVisible } from '~/runtime/page-visible';
import { hasPhotoBill, PHOTO_BILL_PATH } from '~/runtime/photo-bill/photo-bill-database';
import { useActiveSession } from '~/runtime/session/active-session';

const photoBillStatus = new LaterPart(
  async () => (await import('~/photos/photo-bill-status')).PhotoBillStatus,
);

/** Follows a bill from photos on every screen, from the moment that the open year has one. */
export function PhotoBillBand() {
  return usePhotoBillBegun() && <Status />;
}

function Status() {
  const PhotoBillStatus = useLaterPart(photoBillStatus);
  return PhotoBillStatus && <PhotoBillStatus />;
}

function usePhotoBillBegun(): boolean {
  const ledgerId = useActiveSession()?.ledgerId;
  const isThere = useRouterState({ select: state => state.location.pathname === PHOTO_BILL_PATH });
  // When a tab comes to the front it looks for a read again, since one that was closed may have left it one.
  const isVisible = usePageVisible();
  const [hasBegun, setBegun] = useState(false);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each year has a bill of its own
  useEffect(() => {
    if (isThere) setBegun(true);
    else if (isVisible && !hasBegun) {
      void hasPhotoBill().then(isStored => setBegun(begun => begun || isStored));
    }
  }, [ledgerId, isThere, isVisible]);
  return hasBegun;
}
