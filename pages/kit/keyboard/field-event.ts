import { type RefObject, useEffect, useEffectEvent } from 'react';

/** Acts on what the keyboard tells a field by an event of its own. */
export function useFieldEvent(field: RefObject<HTMLElement | null>, type: string, act: () => void): void {
  const latest = useEffectEvent(act);
  useEffect(() => {
    const element = field.current;
    const listener = () => latest();
    element?.addEventListener(type, listener);
    return () => element?.removeEventListener(type, listener);
  }, [field, type]);
}
