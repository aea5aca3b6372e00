import { useRouter } from '@tanstack/react-router';
import { type AddedRecord, type EntryReturn, returnToEntry } from '~/runtime/navigation/entry-return';
import { useNextFirstStep } from './first-steps';
import type { FirstStepKey } from './first-steps/steps';

/**
 * Opens a record that was just added: in the entry that lacked it, or the next first step, or else its own page.
 */
export function useOpenAdded(step: FirstStepKey) {
  const router = useRouter();
  const goToNextStep = useNextFirstStep(step);
  return async (
    entry: EntryReturn | undefined,
    added: AddedRecord,
    page: { href: string; replace?: boolean },
  ): Promise<void> => {
    if (entry) returnToEntry(router, entry, added);
    else if (!(await goToNextStep())) await router.navigate({ ...page, state: { isJustAdded: true } });
  };
}
