import { useState } from 'react';
import { trackSaveRefused } from '~/runtime/analytics/screen-visit';

interface Refused {
  by: 'check' | 'server';
  problems: readonly string[];
}

const NOT_REFUSED: Refused = { by: 'server', problems: [] };

/**
 * Why an entry wasn't saved. `findNow` gives what its checks find by now: what was mended since is complained about no
 * longer, and what the books said stands until the next save.
 */
export function useRefusal(entry: Parameters<typeof trackSaveRefused>[0], findNow: () => readonly string[]) {
  const [refused, setRefused] = useState(NOT_REFUSED);
  const found = refused.by === 'check' ? findNow() : refused.problems;
  const problems = refused.problems.filter(problem => found.includes(problem));
  return {
    problems,
    /** All that was complained about is mended. */
    isMended: refused.problems.length > 0 && !problems.length,
    refuse: (by: Refused['by'], problems: readonly string[]) => {
      setRefused({ by, problems });
      trackSaveRefused(entry, by, problems);
    },
    /** Shows what was heard of a save that isn't over yet. */
    report: (message: string) => setRefused({ by: 'server', problems: [message] }),
    forget: () => setRefused(NOT_REFUSED),
  };
}
