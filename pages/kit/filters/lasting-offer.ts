import { useEffect } from 'react';
import { type StoredForm, useStoredState } from '../grid/stored-state';

const yesOrNo: StoredForm<boolean> = {
  parse: text => text !== 'no',
  format: isOffered => (isOffered ? 'yes' : 'no'),
};

/**
 * Whether a choice is offered that hangs on the answer, such as one between categories. Until the answer is there, it is
 * as it was the last time: the list below must not jump.
 */
export function useLastingOffer(key: string, isOffered: boolean, isKnown: boolean): boolean {
  const [last, keep] = useStoredState(`zarvo-offered:${key}`, yesOrNo);
  useEffect(() => {
    if (isKnown && isOffered !== last) keep(isOffered);
  });
  return isKnown ? isOffered : isOffered || last;
}
