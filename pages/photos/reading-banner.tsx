/*
 * Shows a line of progress while a bill is read or its lines are made, but only when the box with
 * `READ_PROGRESS_ID` is not in view. `ReadingBanner` decides that from `useElementInView`, which
 * finds the box by its id and so needs no ref to it.
 */
import { useEffect, useState } from 'react';
import { Spinner } from '~/kit/progress/spinner';
import type { BillReadRun } from '~/runtime/photo-bill/photo-bill';
import { useElapsedSeconds } from './elapsed';
import { Elapsed, READ_PROGRESS_ID } from './read-box';
import styles from './reading.module.css';

interface ReadingBannerProps {
  reading: BillReadRun | null;
  finding?: boolean;
}

/** The progress in one line, while its box is scrolled out of sight. */
export function ReadingBanner({ reading, finding = false }: ReadingBannerProps) {
  const isUnderWay = finding || reading !== null;
  const isSeen = useElementInView(READ_PROGRESS_ID, isUnderWay);
  // Called before the early return, since hooks must run in the same order at each render. While
  // lines are made there may be no `reading`, hence the `?.`.
  const seconds = useElapsedSeconds(reading?.since);
  if (!isUnderWay || isSeen) return null;
  return (
    <div role="status" className={styles.line}>
      <Spinner />
      <span>{finding ? 'Making the lines…' : 'Reading the bill…'}</span>
      {!finding && <Elapsed seconds={seconds} />}
    </div>
  );
}

/** Whether the element with this id is in view, from the frame in which it appears. */
export function useElementInView(id: string, isWatched: boolean): boolean {
  const [isInView, setInView] = useState(false);
  useEffect(() => {
    if (!isWatched) return;
    // One call may bring several changes; the last is the newest.
    const watch = new IntersectionObserver(entries => setInView(entries.at(-1)?.isIntersecting ?? false));
    let frame = 0;
    // The element may appear later than this effect runs, so it is looked for once a frame. The
    // observer reports its state soon after `observe`, without any scrolling.
    const find = () => {
      const element = document.getElementById(id);
      if (element) watch.observe(element);
      else frame = requestAnimationFrame(find);
    };
    find();
    // Ends a search that still goes on, and resets the state so that the next watch doesn't start
    // with an old answer.
    return () => {
      cancelAnimationFrame(frame);
      watch.disconnect();
      setInView(false);
    };
  }, [id, isWatched]);
  return isInView;
}
