import { useEffect, useRef } from 'react';
import { focusAndSelect } from '~/kit/keyboard/page-elements';
import { findAutofocusTarget } from '~/kit/keyboard/screen-start';
import { isTouchMode } from '~/runtime/appearance/input-mode';

/** Focuses the first field of a form as soon as it is shown, so that typing begins there. */
export function useFirstField() {
  const region = useRef<HTMLDivElement>(null);
  useEffect(() => {
    const field = region.current && findAutofocusTarget(region.current);
    if (field && !isTouchMode()) focusAndSelect(field);
  }, []);
  return region;
}
