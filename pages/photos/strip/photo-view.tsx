import { type KeyboardEvent, type PointerEvent, useRef } from 'react';
import { Button } from '~/kit/fields/button';
import { BackIcon, ForwardIcon } from '~/kit/fields/icons';
import type { BillPhoto } from '~/runtime/photo-bill/photo-bill';
import styles from './strip.module.css';

/** The shortest way of a finger that leads to another photo. A shorter one is a tap, a steeper one scrolls the page. */
const SHORTEST_SWIPE = 40;
const SWIPE_SLOPE = 1.5;

export interface PhotoPlace {
  photos: readonly BillPhoto[];
  position: number;
  what: string;
  /** Goes round the list: +1 for the next photo, -1 for the one before. */
  move: (step: number) => void;
}

/** One photo, whole. The others come by swiping, by arrow keys or by the buttons at its sides. */
export function PhotoView({ photos, position, what, move, open }: PhotoPlace & { open: () => void }) {
  const swipe = useSwipe(move);
  const number = position + 1;
  const name = `Photo ${number} of the ${what}`;
  return (
    <div className={styles.view}>
      {/* biome-ignore lint/a11y/useSemanticElements: a fieldset takes no focus */}
      <div
        role="group"
        aria-roledescription="photos"
        aria-label={`Photos of the ${what}, ${number} of ${photos.length}`}
        // biome-ignore lint/a11y/noNoninteractiveTabindex: the arrow keys leaf through the photos
        tabIndex={0}
        className={styles.photo}
        onKeyDown={event => moveByKey(event, move)}
        onDoubleClick={open}
        {...swipe}
      >
        <img src={photos[position]?.url} alt={name} draggable={false} />
      </div>
      {photos.length > 1 && (
        <>
          <Button
            className={styles.previous}
            tabIndex={-1}
            aria-label="Previous photo"
            onClick={() => move(-1)}
          >
            <BackIcon />
          </Button>
          <Button className={styles.next} tabIndex={-1} aria-label="Next photo" onClick={() => move(1)}>
            <ForwardIcon />
          </Button>
          <span className={styles.counter}>
            {number} / {photos.length}
          </span>
        </>
      )}
    </div>
  );
}

/** Goes to another photo by the arrow keys, which therefore don't lead from field to field here. */
export function moveByKey(event: KeyboardEvent, move: (step: number) => void): void {
  const step = { ArrowRight: 1, ArrowLeft: -1 }[event.key];
  if (!step || event.altKey || event.ctrlKey || event.metaKey) return;
  event.preventDefault();
  event.stopPropagation();
  move(step);
}

function useSwipe(move: (step: number) => void) {
  const start = useRef<{ x: number; y: number }>(null);
  return {
    onPointerDown: ({ clientX: x, clientY: y }: PointerEvent) => {
      start.current = { x, y };
    },
    onPointerUp: ({ clientX, clientY }: PointerEvent) => {
      if (!start.current) return;
      const aside = clientX - start.current.x;
      const down = Math.abs(clientY - start.current.y);
      start.current = null;
      if (Math.abs(aside) > SHORTEST_SWIPE && Math.abs(aside) > SWIPE_SLOPE * down) move(aside < 0 ? 1 : -1);
    },
    onPointerCancel: () => {
      start.current = null;
    },
  };
}
