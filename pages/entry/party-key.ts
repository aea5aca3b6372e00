import { useEffect, useEffectEvent } from 'react';
import { focusWhen } from '~/kit/keyboard/focus-rules';
import { EDITABLE_SELECTOR, focusAndSelect } from '~/kit/keyboard/page-elements';
import { canHandleScreenKey } from '~/kit/keyboard/screen-keys';
import type { LegendKey } from '~/kit/legend/legend-items';

/** The key that leads to the party, as the legend shows it. */
export const PARTY_KEY: LegendKey = { letter: '/', label: 'Party', when: focusWhen.outsideFields };

/** Makes "/" lead to the party, whose field has this id, from anywhere outside a field. */
export function usePartyKey(fieldId: string): void {
  const press = useEffectEvent((event: KeyboardEvent) => {
    const { key, target } = event;
    if (key !== '/' || event.altKey || event.ctrlKey || event.metaKey || !canHandleScreenKey(event)) return;
    if (target instanceof Element && target.closest(EDITABLE_SELECTOR)) return;
    event.preventDefault();
    const party = document.getElementById(fieldId);
    if (party) focusAndSelect(party);
  });
  useEffect(() => {
    const listener = (event: KeyboardEvent) => press(event);
    window.addEventListener('keydown', listener);
    return () => window.removeEventListener('keydown', listener);
  }, []);
}
