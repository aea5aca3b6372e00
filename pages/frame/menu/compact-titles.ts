import { type RefObject, useLayoutEffect, useState } from 'react';

/** Whether a line is too narrow for its full titles, which an unseen copy of it holds. */
export function useCompactTitles(
  line: RefObject<HTMLElement | null>,
  copy: RefObject<HTMLElement | null>,
): boolean {
  const [compact, setCompact] = useState(false);
  useLayoutEffect(() => {
    const [real, full] = [line.current, copy.current];
    if (!real || !full) return;
    const measure = () => setCompact(full.offsetWidth > real.clientWidth + 1);
    measure();
    const observer = new ResizeObserver(measure);
    observer.observe(real);
    observer.observe(full);
    return () => observer.disconnect();
  }, [line, copy]);
  return compact;
}
