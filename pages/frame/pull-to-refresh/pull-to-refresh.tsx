import { pause } from '@zarvo/values/pause';
import { useEffect, useState } from 'react';
import { ReloadIcon } from '~/kit/fields/icons';
import { isPopupOpen } from '~/kit/keyboard/page-elements';
import { classNames } from '~/kit/theme/class-names';
import { useTouchMode } from '~/runtime/appearance/input-mode';
import { queryClient } from '~/runtime/books/query-cache';
import { PULL_THRESHOLD, pullDistance } from './pull-distance';
import styles from './pull-to-refresh.module.css';

/** The shortest way of a finger that counts as pulling: after less it may still be a tap. */
const SMALLEST_PULL = 10;
/** How long a refresh is shown at least: a shorter one would look as if nothing had happened. */
const SHORTEST_REFRESH_MS = 600;
const MARK_HEIGHT = 44;
const FULLY_SEEN_AT = PULL_THRESHOLD * 0.6;

interface Pull {
  kind: 'resting' | 'pulling' | 'refreshing';
  distance: number;
}

const RESTING: Pull = { kind: 'resting', distance: 0 };

/**
 * Lets a finger that pulls a screen down ask for what it shows anew, in the phone's application, which has no Reload.
 */
export function PullToRefresh() {
  return useTouchMode() && <PullMark />;
}

function PullMark() {
  const { kind, distance } = usePull();
  const isReady = distance >= PULL_THRESHOLD;
  return (
    <div
      role="img"
      aria-hidden={kind === 'resting'}
      aria-label={kind === 'refreshing' ? 'Refreshing' : isReady ? 'Let go to refresh' : 'Pull to refresh'}
      className={classNames(styles.mark, styles[kind], isReady && styles.ready)}
      style={{
        opacity: Math.min(1, distance / FULLY_SEEN_AT),
        translate: `-50% ${distance - MARK_HEIGHT}px`,
      }}
    >
      <span style={{ rotate: `${distance * 3}deg` }}>
        <ReloadIcon />
      </span>
    </div>
  );
}

function usePull(): Pull {
  const [pull, setPull] = useState(RESTING);
  useEffect(() => {
    const controller = new AbortController();
    const options = { signal: controller.signal, passive: true };
    /**
     * Where the finger came down that may pull. It is kept here and in no state, since fingers are quicker than
     * drawings.
     */
    let start: Touch | null = null;
    let current = RESTING;
    const show = (next: Pull) => {
      current = next;
      setPull(next);
    };

    const touchStart = ({ touches, target }: TouchEvent) => {
      if (current.kind === 'refreshing') return;
      const mayPull = touches.length === 1 && !isPopupOpen() && !isScrolledDown(target);
      start = (mayPull && touches[0]) || null;
      show(RESTING);
    };
    const touchMove = ({ touches: [finger] }: TouchEvent) => {
      if (!start || !finger) return;
      const down = finger.clientY - start.clientY;
      const aside = Math.abs(finger.clientX - start.clientX);
      if (current.kind === 'resting') {
        if (down < 0 || aside > down) start = null;
        if (!start || down < SMALLEST_PULL) return;
      }
      show({ kind: 'pulling', distance: pullDistance(down) });
    };
    const touchEnd = async () => {
      start = null;
      if (current.kind !== 'pulling') return;
      if (current.distance >= PULL_THRESHOLD) {
        show({ kind: 'refreshing', distance: PULL_THRESHOLD });
        await Promise.all([queryClient.refetchQueries({ type: 'active' }), pause(SHORTEST_REFRESH_MS)]);
      }
      show(RESTING);
    };
    window.addEventListener('touchstart', touchStart, options);
    window.addEventListener('touchmove', touchMove, options);
    window.addEventListener('touchend', touchEnd, options);
    window.addEventListener('touchcancel', touchEnd, options);
    return () => controller.abort();
  }, []);
  return pull;
}

/** Whether something under the finger, or the page, is scrolled down: then the finger scrolls it back up. */
function isScrolledDown(target: EventTarget | null): boolean {
  let element = target instanceof Element ? target : null;
  while (element && element.scrollTop <= 0) element = element.parentElement;
  return element !== null;
}
